/*
 * Offers a moderator the actions on a whole call and reports each choice as an event, without
 * touching the call itself. Ending the call has a confirming state that is kept here, and finish()
 * closes the question before it emits.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { VoiceIcon } from '../voice-icon';

/** What a moderator can do with the whole call. */
@Component({
  selector: 'voice-host-tools',
  imports: [Icon, VoiceIcon],
  templateUrl: './voice-host-tools.html',
  styleUrl: './voice-host-tools.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.compact]': 'compact()' },
})
export class VoiceHostTools {
  readonly compact = input(false);
  /** Of the others. */
  readonly unmutedCount = input(0);
  readonly muteAll = output();
  readonly manage = output();
  readonly endCall = output();
  protected readonly confirming = signal(false);
  /**
   * Undefined while no element marked firstAnswer is rendered; the effect below runs again when it
   * appears and moves the focus there.
   */
  private readonly firstAnswer = viewChild<ElementRef<HTMLElement>>('firstAnswer');

  constructor() {
    // The question may come up below the edge.
    afterRenderEffect(() => this.firstAnswer()?.nativeElement.focus());
  }

  protected finish() {
    this.confirming.set(false);
    this.endCall.emit();
  }
}
