/*
 * Shows one room of the ranking, or a placeholder while the room is null. Tint and letter come
 * from the title, while the time label and the share come from the study minutes, the share being
 * measured against the best value the board hands in. These fall back to defaults without a room;
 * the spoken description does not.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { RoomRankEntry } from '#contract/arena';
import { toPersianDigits } from '#contract/rules/digits';
import { Fa } from '#app/shared/persian/fa';
import { firstLetter } from '#app/shared/persian/first-letter';
import { hoursMinutesLabel, roomTint, shareOf } from '../arena-rules';
import { ArenaGlyph } from '../widgets/glyph';

const LAST_STEP = 6;

/** One room of the ranking, or its placeholder. */
@Component({
  selector: 'lb-room-card',
  imports: [Fa, ArenaGlyph, RouterLink],
  templateUrl: './room-rank-card.html',
  styleUrl: './room-rank-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomRankCard {
  readonly room = input<RoomRankEntry | null>(null);
  /** The minutes of the first room. */
  readonly best = input(0);
  readonly position = input(0);

  /**
   * Position 0 gives step 1 and position 6 gives step 7, where all later rows stay, so a long list
   * does not raise it further.
   */
  protected readonly step = computed(() => Math.min(this.position(), LAST_STEP) + 1);
  protected readonly tint = computed(() => roomTint(this.room()?.title ?? ''));
  protected readonly letter = computed(() => firstLetter(this.room()?.title));
  protected readonly time = computed(() => hoursMinutesLabel(this.room()?.totalStudyMinutes));
  /** Its name alone would hide these from those who listen. */
  protected readonly description = computed(() => {
    // The assertion holds only with a room. A computed value runs when it is first read, so the
    // template must not read this one for a placeholder.
    const { rank, memberCount } = this.room()!;
    return `رتبه ${toPersianDigits(rank)}، ${toPersianDigits(memberCount)} عضو، ${this.time()} ساعت`;
  });
  protected readonly share = computed(() => shareOf(this.room()?.totalStudyMinutes ?? 0, this.best()));
}
