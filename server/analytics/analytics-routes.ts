/*
 * Binds each analytics address to the function that works out its figures, and hands that function
 * the database, the student and the present time. The charts also take their range from the query,
 * which has to fit its schema first. Students read their own figures under the plain address.
 * Heatmap and rhythm have a second address that names another student, and there a check of
 * visibility comes first.
 */
import { HeatmapQuery, PeriodQuery, TrendQuery, type AnalyticsEndpoints } from '#contract/analytics';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { requireVisible } from '../profile/visibility';
import { listHeatmap, listRhythm, listSubjectBreakdown, listWeeklyTrend } from './charts';
import { findStats } from './stats';

export function analyticsRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<AnalyticsEndpoints>(api);
  serve('GET /analytics/stats', {}, ({ userId }) => findStats(sql, userId, now()));
  serve('GET /analytics/heatmap', { query: HeatmapQuery }, ({ userId, query }) =>
    listHeatmap(sql, userId, query, now()),
  );
  serve('GET /analytics/heatmap/:userId', { query: HeatmapQuery }, async ({ userId, params, query }) => {
    // Has to be awaited before the list is read: a refusal throws and ends the request, with 403
    // for a hidden student and 404 for an unknown one.
    await requireVisible(sql, { viewerId: userId, userId: params.userId }, 'activity');
    return listHeatmap(sql, params.userId, query, now());
  });
  serve('GET /analytics/weekly-trend', { query: TrendQuery }, ({ userId, query }) =>
    listWeeklyTrend(sql, userId, query.weeks, now()),
  );
  serve('GET /analytics/rhythm', { query: PeriodQuery }, ({ userId, query }) =>
    listRhythm(sql, userId, query.days, now()),
  );
  serve('GET /analytics/rhythm/:userId', { query: PeriodQuery }, async ({ userId, params, query }) => {
    await requireVisible(sql, { viewerId: userId, userId: params.userId }, 'activity');
    return listRhythm(sql, params.userId, query.days, now());
  });
  serve('GET /analytics/subject-breakdown', { query: PeriodQuery }, ({ userId, query }) =>
    listSubjectBreakdown(sql, userId, query.days, now()),
  );
}
