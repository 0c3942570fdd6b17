import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { VoiceError } from '#app/features/voice/voice-error';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Why there is no call, and the one thing to do about it. */
@Component({
  selector: 'voice-error-panel',
  imports: [Icon],
  templateUrl: './voice-error-panel.html',
  styleUrl: './stage-panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceErrorPanel {
  readonly error = input.required<VoiceError>();
  /** Told where no settings can be opened from here, as in a browser. */
  readonly guidance = input('');
  readonly canOpenSettings = input(true);
  readonly retry = output();
  readonly listenOnly = output();
  readonly settings = output();
  readonly update = output();
  readonly dismiss = output();
  protected readonly needsGuidance = computed(
    () => this.error().copy.recovery === 'settings' && !this.canOpenSettings(),
  );
}
