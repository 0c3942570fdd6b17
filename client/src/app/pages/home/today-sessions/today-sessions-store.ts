/*
 * Loads the study sessions and today's activities side by side, merges them into one list, and
 * asks again when the study changes.
 */
import { inject, Injectable } from '@angular/core';
import { forkJoin, map } from 'rxjs';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { loading } from '#app/core/api/loading';
import { StudyChanges } from '#app/features/study/study-changes';
import { StudyService } from '#app/features/study/study-service';
import { mergeToday } from './today-rows';

/** What was studied today, kept up to date as long as the card is there. */
@Injectable()
export class TodaySessionsStore {
  private readonly study = inject(StudyService);
  readonly sessions = loading({
    // The day key is worked out on each ask, so a reload after midnight gets the new day.
    // `forkJoin` fails if either request does, so half a day is never passed on.
    ask: () =>
      forkJoin([this.study.getSessions(1, 20), this.study.getDayActivities(tehranDayKey(new Date()))]).pipe(
        map(([{ items }, activities]) => mergeToday(items, activities)),
      ),
    reloadOn: inject(StudyChanges).changes,
  });
}
