/*
 * Draws the buttons of a voice call and holds no state: the parent passes in what is true and acts
 * on the outputs. Until told otherwise, the user counts as muted.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { VoiceIcon } from '../voice-icon';

@Component({
  selector: 'voice-call-controls',
  imports: [Icon, VoiceIcon],
  templateUrl: './voice-call-controls.html',
  styleUrl: './voice-call-controls.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceCallControls {
  readonly muted = input(true);
  readonly canSpeak = input(true);
  readonly speakerphone = input(false);
  readonly speakerphoneAvailable = input(false);
  readonly toggleMute = output();
  readonly toggleSpeakerphone = output();
  readonly leave = output();
}
