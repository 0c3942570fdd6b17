import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Switch } from '#app/shared/forms/switch';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Push-to-talk: its switch and the button to hold. */
@Component({
  selector: 'voice-ptt-toggle',
  imports: [Icon, Switch],
  templateUrl: './voice-ptt-toggle.html',
  styleUrl: './voice-ptt-toggle.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoicePttToggle {
  readonly available = input(true);
  readonly enabled = input(false);
  readonly held = input(false);
  readonly canSpeak = input(true);
  /** The connection is weak. */
  readonly suggested = input(false);
  // eslint-disable-next-line @angular-eslint/no-output-native -- nothing in here has such an event
  readonly toggle = output<boolean>();
  readonly hold = output<boolean>();
  readonly explain = output();
  /** Sooner known than `held`, which a short press may not live to see. */
  private isPressed = false;

  /** Without the focus, selection or scrolling that a press would bring. */
  protected press(event: Event) {
    event.preventDefault();
    // A touch belongs to the button that it began on, also where the finger has slid off it.
    if (event instanceof PointerEvent) (event.target as Element).releasePointerCapture(event.pointerId);
    const isRepeated = event instanceof KeyboardEvent && event.repeat;
    if (!this.canSpeak() || isRepeated) return;
    this.isPressed = true;
    this.hold.emit(true);
  }

  protected release() {
    if (this.isPressed || this.held()) this.hold.emit(false);
    this.isPressed = false;
  }
}
