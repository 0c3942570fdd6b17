/*
 * Presents the top bar of a call from its inputs alone: title, number of participants, connection
 * label and an encryption state that is turned into Persian text. The wish to minimize goes out as
 * an event, and the page acts on it.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { ConnectionLabel } from '#app/features/voice/path/connection-label';
import { Fa } from '#app/shared/persian/fa';
import { BackButton } from '#app/shared/widgets/back-button/back-button';
import { Icon } from '#app/shared/widgets/icon/icon';

const encryptionLabels: Partial<Record<string, string>> = {
  on: 'رمزنگاری سرتاسری',
  pending: 'در حال رمزنگاری',
};

@Component({
  selector: 'voice-room-header',
  imports: [BackButton, Fa, Icon],
  templateUrl: './voice-room-header.html',
  styleUrl: './voice-room-header.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoiceRoomHeader {
  readonly roomTitle = input('ویس چت اتاق');
  /** 0 hides it. */
  readonly participantCount = input(0);
  readonly connection = input.required<ConnectionLabel | null>();
  readonly e2ee = input('off');
  readonly backFallback = input('/rooms');
  readonly minimize = output();
  /**
   * A state that isn't in the table, such as the default 'off', gives undefined, so there is no
   * label to show.
   */
  protected readonly encryption = computed(() => encryptionLabels[this.e2ee()]);
}
