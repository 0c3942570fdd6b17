/*
 * Counts online and studying people from what the server processes wrote down.
 */
import type { PresenceCounts } from '#contract/presence';
import type { Sql } from '../core/database';

/** At least one is online: whoever hears the counts. */
export async function countPeople(sql: Sql): Promise<PresenceCounts> {
  // `distinct` counts somebody on two servers once. The left join keeps those not studying, whose
  // null `count(studying.user_id)` skips.
  const [counts] = await sql<[PresenceCounts]>`
    with online as (
      select distinct unnest(people) as user_id
      from presence.servers
      where beat_at between now() - interval '10 seconds' and now() + interval '10 seconds'
    )
    select greatest(count(*), 1) as online, count(studying.user_id) as studying
    from online left join study.studying using (user_id)`;
  return counts;
}
