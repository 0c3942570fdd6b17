import { computed, inject, Injectable } from '@angular/core';
import { loading } from '#app/core/api/loading';
import { StudyChanges } from '#app/features/study/study-changes';
import { StudyService } from '#app/features/study/study-service';

/** What was studied today, as the header shows it. */
@Injectable()
export class TodayTotals {
  private readonly study = inject(StudyService);
  private readonly stats = loading({
    ask: () => this.study.getTodayStats(),
    lazy: true,
    reloadOn: inject(StudyChanges).changes,
  });
  readonly today = computed(() => {
    const stats = this.stats.data();
    return stats && { minutes: Math.floor(stats.todaySeconds / 60), sessions: stats.totalSessions };
  });

  /** Without an answer the last numbers stay. */
  loadTodayStats() {
    this.stats.reload();
  }
}
