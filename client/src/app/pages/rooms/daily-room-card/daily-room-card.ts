/*
 * Shows the daily room's status and emits enter, leaving the joining to the parent. The host
 * carries the class closed whenever the status is not open.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { DailyRoomStatus } from '#contract/rooms';
import { faNumber } from '#app/features/rooms/room-display';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { openingTimeLabel } from './opening-time-label';

/** The one room that opens for everybody at a set hour. */
@Component({
  selector: 'daily-room-card',
  imports: [Icon, UiButton],
  templateUrl: './daily-room-card.html',
  styleUrl: './daily-room-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.closed]': '!status().isOpen' },
})
export class DailyRoomCard {
  readonly status = input.required<DailyRoomStatus>();
  readonly busy = input(false);
  readonly enter = output();

  protected readonly faNumber = faNumber;
  protected readonly opensAt = computed(() => `${openingTimeLabel(this.status().openTime)} باز می‌شود`);
}
