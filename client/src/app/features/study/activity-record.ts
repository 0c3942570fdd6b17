import type { ActivityRequest } from '#contract/study';
import type { ActivitySource } from '#contract/rules/activity';
import type { TimedStretch } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { isPaused } from '#contract/rules/timer-runs';

/** What the student tells about a piece. */
export type ActivityFields = Pick<
  ActivityRequest,
  'subjectName' | 'activityType' | 'notes' | 'totalTests' | 'correctTests'
>;

/** The note and the tests belong to a whole stretch, and go with its first part. */
export const withoutDetails = ({ subjectName, activityType }: ActivityFields): ActivityFields => ({
  ...(subjectName && { subjectName }),
  activityType,
});

export function buildActivityRecord(
  { start, end, minutes, runs = [] }: TimedStretch,
  fields: ActivityFields,
  source?: ActivitySource,
): ActivityRequest {
  return {
    ...fields,
    durationMinutes: minutes,
    date: tehranDayKey(start),
    startedAt: start.toISOString(),
    endedAt: end.toISOString(),
    ...(source !== undefined && { source }),
    ...(runs.length && isPaused({ start: +start, end: +end, runs }) && { runs: [...runs] }),
  };
}
