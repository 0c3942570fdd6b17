import type { Query } from '../core/database';

/**
 * The XP that a student has earned by timed study between two moments. Of what goes over one of them, the share of
 * its time in between counts.
 */
export async function sumTimedXp(
  sql: Query,
  userId: string,
  { from, until }: { from: Date; until: Date },
): Promise<number> {
  const [{ xp }] = await sql<[{ xp: number }]>`
    select floor(coalesce(sum(
      (seconds - unearned) * extract(epoch from least(ended_at, ${until}) - greatest(started_at, ${from}))
              / extract(epoch from ended_at - started_at)
    ), 0) / 60)::int as xp
    from study.ledger
    where user_id = ${userId} and timed and started_at < ${until} and ended_at > ${from}
      and day between (${from}::timestamptz at time zone 'Asia/Tehran')::date
                  and (${until}::timestamptz at time zone 'Asia/Tehran')::date`;
  return xp;
}
