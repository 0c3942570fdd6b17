import { inject, Injectable, signal } from '@angular/core';
import type { Subscription } from 'rxjs';
import { StudyService } from '#app/features/study/study-service';

/** What was studied today, as the header shows it. */
@Injectable()
export class TodayTotals {
  private readonly study = inject(StudyService);
  private readonly _minutes = signal(0);
  private readonly _sessions = signal(0);
  readonly minutes = this._minutes.asReadonly();
  readonly sessions = this._sessions.asReadonly();
  private request?: Subscription;

  /** Without an answer the last numbers stay. */
  loadTodayStats() {
    this.request?.unsubscribe();
    this.request = this.study.getTodayStats().subscribe({
      next: ({ todaySeconds, totalSessions }) => {
        this._minutes.set(Math.floor(todaySeconds / 60));
        this._sessions.set(totalSessions);
      },
      error: () => undefined,
    });
  }
}
