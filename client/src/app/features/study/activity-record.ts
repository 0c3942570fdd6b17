import type { ActivityRequest } from '#contract/study';
import type { ActivitySource } from '#contract/rules/activity';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { isPaused } from '#contract/rules/timer-runs';

/** What the student tells about a piece. */
export type ActivityFields = Pick<
  ActivityRequest,
  'subjectName' | 'activityType' | 'notes' | 'totalTests' | 'correctTests'
>;

export function buildActivityRecord(
  { start, end, minutes, date, runs = [] }: ActivityPiece,
  fields: ActivityFields,
  source?: ActivitySource,
): ActivityRequest {
  return {
    ...fields,
    durationMinutes: minutes,
    date,
    startedAt: start.toISOString(),
    endedAt: end.toISOString(),
    ...(source !== undefined && { source }),
    ...(runs.length && isPaused({ start: +start, end: +end, runs }) && { runs }),
  };
}
