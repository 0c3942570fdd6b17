import { activityLabels, NO_SUBJECT } from '#contract/rules/activity';
import type { ActivityRequest } from '#contract/study';
import type { Query } from '../core/database';
import { subjectColor } from './subjects';

export interface Studied {
  id: string;
  source: 'session' | 'activity';
  title: string;
  subjectName: string | null;
  color: string;
  startedAt: Date;
  endedAt: Date;
}

interface Row extends Pick<Studied, 'id' | 'subjectName' | 'startedAt' | 'endedAt'> {
  /** Null for a session. */
  activityType: ActivityRequest['activityType'] | null;
}

/** The activities and the ended sessions that began between two instants; the latest, if there are more. */
export async function listStudied(
  sql: Query,
  userId: string,
  { from, to }: { from: string; to: string },
  limit: number,
): Promise<Studied[]> {
  const rows = await sql<Row[]>`
    (select id, subject_name, activity_type, started_at, ended_at from study.activities
     where user_id = ${userId} and started_at between ${from} and ${to}
       and date between ${from}::timestamptz::date - 1 and ${to}::timestamptz::date + 1 -- for the index
     order by started_at desc limit ${limit})
    union all
    (select id, subject_name, null, started_at, studied_until from study.sessions
     where user_id = ${userId} and started_at between ${from} and ${to} and duration_seconds > 0
     order by started_at desc limit ${limit})`;
  return rows.map(({ activityType, ...row }) => {
    const name = row.subjectName ?? NO_SUBJECT;
    return {
      source: activityType ? 'activity' : 'session',
      title: row.subjectName ?? (activityType ? activityLabels[activityType] : NO_SUBJECT),
      color: subjectColor(name),
      ...row,
    };
  });
}
