/*
 * Turns the merged sessions of today into at most five rows for the template, and counts the ones
 * left over. The store is provided by the card itself, so it lives and ends with it. The rows are
 * derived from its loaded data and recomputed when that changes.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { initialOf, shareOf, subjectTint } from './row-look';
import { TodaySessionsStore } from './today-sessions-store';

const ROWS_SHOWN = 5;

/** The day's study on a thread, or an invitation to begin. */
@Component({
  selector: 'app-today-sessions-card',
  imports: [Fa, Icon, RouterLink, SectionState],
  providers: [TodaySessionsStore],
  templateUrl: './today-sessions-card.html',
  styleUrls: ['./today-sessions-card.css', './empty-day.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TodaySessionsCard {
  protected readonly sessions = inject(TodaySessionsStore).sessions;
  protected readonly moodTone = inject(MoodToneStore);

  protected readonly placeholders = [0, 1, 2];
  private readonly all = computed(() => this.sessions.data() ?? []);
  /**
   * With seven sessions this is 2; with five or fewer it stays at 0.
   */
  protected readonly more = computed(() => Math.max(0, this.all().length - ROWS_SHOWN));
  protected readonly rows = computed(() => {
    // Taken over the whole day, not only the rows shown, so a long session further down still sets
    // the scale. Without sessions it is -Infinity, which no row ever uses.
    const longest = Math.max(...this.all().map(({ minutes }) => minutes));
    return this.all()
      .slice(0, ROWS_SHOWN)
      .map(row => ({
        ...row,
        tint: subjectTint(row.title),
        initial: initialOf(row.title),
        share: shareOf(row.minutes, longest),
      }));
  });
}
