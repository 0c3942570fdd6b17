/*
 * Lists the members it is given and hands back the one that was picked, or word that it was
 * closed. It keeps no state of its own: the page opens it as a lazy sheet and, on a pick, replaces
 * it with the actions for that member.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { Modal } from '#app/shared/modals/modal';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { VoiceIcon } from '../voice-icon';
import { roleLabel } from './role-label';

@Component({
  selector: 'voice-manage-members',
  imports: [Fa, Modal, ProfileAvatar, UiButton, VoiceIcon],
  templateUrl: './voice-manage-members.html',
  styleUrls: ['../../../shared/widgets/confirm-dialog/confirm-dialog.css', './member-sheet.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceManageMembers {
  readonly members = input.required<VoiceRosterEntry[]>();
  readonly pick = output<VoiceRosterEntry>();
  readonly closed = output();
  /**
   * A template reaches only what its class holds, so the imported function is also a field.
   */
  protected readonly roleLabel = roleLabel;
}
