/*
 * Shows one member to a moderator and turns each choice into a MemberModeration event. The page
 * sends the request and feeds busy and error back through the inputs, so nothing here waits for an
 * outcome. Speech is a toggle, while a removal arrives as a request whose mode decides between
 * three actions.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { VoiceModerationAction } from '#contract/rules/voice';
import type { RoomModerationRequest } from '#contract/rooms';
import { RemovalDialog } from '#app/features/rooms/removal-dialog/removal-dialog';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { Modal } from '#app/shared/modals/modal';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { VoiceIcon } from '../voice-icon';
import { roleLabel } from './role-label';

export interface MemberModeration {
  action: VoiceModerationAction;
  /**
   * Sent along only with a timeout.
   */
  durationMinutes?: number;
}

const { Mute, Unmute, Kick, Timeout, Ban } = VoiceModerationAction;

/** What a moderator can do with one member. */
@Component({
  selector: 'voice-member-actions',
  imports: [Icon, Modal, ProfileAvatar, RemovalDialog, UiButton, VoiceIcon],
  templateUrl: './voice-member-actions.html',
  styleUrls: ['../../../shared/widgets/confirm-dialog/confirm-dialog.css', './member-sheet.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceMemberActions {
  readonly member = input.required<VoiceRosterEntry>();
  readonly busy = input(false);
  readonly error = input<string | null>(null);
  readonly moderate = output<MemberModeration>();
  readonly closed = output();
  protected readonly removing = signal(false);
  protected readonly roleLabel = roleLabel;

  protected toggleSpeech() {
    // Decides by isForceMuted, not by isMuted: a member who is muted but not by force still gets
    // Mute.
    this.moderate.emit({ action: this.member().isForceMuted ? Unmute : Mute });
  }

  protected remove(request: RoomModerationRequest) {
    // Mode 0 becomes a kick, 1 a timeout with its minutes, and any other mode a ban.
    if (request.mode === 1) {
      this.moderate.emit({ action: Timeout, durationMinutes: request.durationMinutes });
    } else this.moderate.emit({ action: request.mode === 0 ? Kick : Ban });
  }
}
