import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, forkJoin, map, type Observable, of } from 'rxjs';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { Activity, StudySessionPage } from '#contract/study';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { StudyNews } from '#app/features/study/study-news';
import { StudyService } from '#app/features/study/study-service';
import { mergeToday, type TodayRow } from './today-rows';

/** Null where the server gave none. */
type Answers = [StudySessionPage | null, Activity[] | null];

/** What was studied today, kept up to date as long as the card is there. */
@Injectable()
export class TodaySessionsStore {
  private readonly study = inject(StudyService);
  private readonly news = inject(StudyNews);
  private readonly untilDestroyed = takeUntilDestroyed<Answers>();
  private readonly _sessions = signal<TodayRow[]>([]);
  private readonly _ready = signal(false);
  readonly sessions = this._sessions.asReadonly();
  readonly ready = this._ready.asReadonly();

  load() {
    this.news
      .follow(() => this.ask())
      .pipe(this.untilDestroyed)
      .subscribe(([page, activities]) => {
        if (this.ready() && !(page && activities)) return; // better what is shown than half of it
        this._sessions.set(mergeToday(page?.items ?? [], activities ?? []));
        this._ready.set(true);
      });
  }

  private ask(): Observable<Answers> {
    return forkJoin([
      dataOf(this.study.getSessions(1, 20)),
      dataOf(this.study.getDayActivities(tehranDayKey(new Date()))),
    ]);
  }
}

function dataOf<T>(reply: Observable<ResponseEnvelope<T>>): Observable<T | null> {
  return reply.pipe(
    map(({ success, data }) => (success ? data : null)),
    catchError(() => of(null)),
  );
}
