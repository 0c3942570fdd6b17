import type { PresenceCounts } from '#contract/presence';
import type { Sql } from '../core/database';

export async function countPeople(sql: Sql): Promise<PresenceCounts> {
  const [counts] = await sql<[PresenceCounts]>`
    with online as (
      select distinct unnest(people) as user_id
      from presence.servers
      where beat_at between now() - interval '10 seconds' and now() + interval '10 seconds'
    )
    select count(*) as online, count(studying.user_id) as studying
    from online left join study.studying using (user_id)`;
  return counts;
}
