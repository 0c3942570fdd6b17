import { Injectable } from '@angular/core';
import type { AnalyticsEndpoints } from '#contract/analytics';
import { jalaliYearRange } from '#contract/rules/jalali';
import { serverApi } from '#app/core/api/server-api';

/** Figures about logged study: the student's own, and those of others who show theirs. */
@Injectable({ providedIn: 'root' })
export class AnalyticsApi {
  private readonly ask = serverApi<AnalyticsEndpoints>();

  getOverallStats() {
    return this.ask('GET /analytics/stats');
  }

  /** A year of the Iranian calendar; without one, or with 0, the current year. */
  getHeatmap(year?: number) {
    return this.ask('GET /analytics/heatmap', { query: year ? { year } : {} });
  }

  /** Both days, given as yyyy-mm-dd, are included. */
  getHeatmapRange(from: string, to: string) {
    return this.ask('GET /analytics/heatmap', { query: { from, to } });
  }

  getJalaliHeatmap(year: number) {
    return this.ask('GET /analytics/heatmap', { query: jalaliYearRange(year) });
  }

  getUserJalaliHeatmap(userId: string, year: number) {
    return this.ask('GET /analytics/heatmap/:userId', { path: { userId }, query: jalaliYearRange(year) });
  }

  getUserHeatmapRange(userId: string, from: string, to: string) {
    return this.ask('GET /analytics/heatmap/:userId', { path: { userId }, query: { from, to } });
  }

  getWeeklyTrend(weeks = 8) {
    return this.ask('GET /analytics/weekly-trend', { query: { weeks } });
  }

  getActivityRhythm(days = 30) {
    return this.ask('GET /analytics/rhythm', { query: { days } });
  }

  getUserActivityRhythm(userId: string, days = 30) {
    return this.ask('GET /analytics/rhythm/:userId', { path: { userId }, query: { days } });
  }

  getSubjectBreakdown(days = 30) {
    return this.ask('GET /analytics/subject-breakdown', { query: { days } });
  }
}
