import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { existingScreens } from '#app/layout/navigation/destinations';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { initialOf, shareOf, subjectTint } from './row-look';
import { TodaySessionsStore } from './today-sessions-store';

const ROWS_SHOWN = 5;

/** The day's study on a thread, or an invitation to begin. */
@Component({
  selector: 'app-today-sessions-card',
  imports: [Fa, Icon, RouterLink],
  providers: [TodaySessionsStore],
  templateUrl: './today-sessions-card.html',
  styleUrls: ['./today-sessions-card.css', './empty-day.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.aria-busy]': 'loading()' },
})
export class TodaySessionsCard {
  private readonly store = inject(TodaySessionsStore);
  protected readonly tone = inject(MoodToneStore);
  protected readonly hasCalendar = existingScreens()('/calendar');

  protected readonly placeholders = [0, 1, 2];
  protected readonly loading = computed(() => !this.store.ready());
  protected readonly more = computed(() => Math.max(0, this.store.sessions().length - ROWS_SHOWN));
  protected readonly rows = computed(() => {
    const sessions = this.store.sessions();
    const longest = Math.max(...sessions.map(({ minutes }) => minutes));
    return sessions.slice(0, ROWS_SHOWN).map(row => ({
      ...row,
      tint: subjectTint(row.title),
      initial: initialOf(row.title),
      share: shareOf(row.minutes, longest),
    }));
  });

  constructor() {
    this.store.load();
  }
}
