import type { ActivityRequest } from '#contract/study';
import type { ActivitySource } from '#contract/rules/activity';

/** The part of a finished stretch that lies in one Tehran day. */
export interface ActivityPiece {
  start: Date;
  end: Date;
  minutes: number;
  /** The Tehran day as yyyy-mm-dd. */
  date: string;
}

/** What the student tells about a piece. */
export type ActivityFields = Pick<
  ActivityRequest,
  'subjectName' | 'activityType' | 'notes' | 'totalTests' | 'correctTests'
>;

export function buildActivityRecord(
  { start, end, minutes, date }: ActivityPiece,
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
  };
}
