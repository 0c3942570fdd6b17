import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { MicPermission } from '#app/features/voice/device/mic-permission-service';
import { Icon } from '#app/shared/widgets/icon/icon';
import { VoiceIcon } from '../voice-icon';

/** Before each call: to speak, or only to listen. */
@Component({
  selector: 'voice-mic-permission-gate',
  imports: [Icon, VoiceIcon],
  templateUrl: './voice-mic-permission-gate.html',
  styleUrl: './stage-panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceMicPermissionGate {
  readonly permission = input<MicPermission>('prompt');
  /** How to allow the microphone again. */
  readonly guidance = input('');
  readonly canOpenSettings = input(false);
  readonly allow = output();
  readonly listenOnly = output();
  readonly openSettings = output();
  readonly recheck = output();
  // eslint-disable-next-line @angular-eslint/no-output-native -- nothing in here has such an event
  readonly cancel = output();
  protected readonly isBlocked = computed(() => ['blocked', 'denied'].includes(this.permission()));
}
