import type { LandingStats } from '#contract/app';
import { achievementGoals } from '#contract/rules/achievement-goals';
import { levelStartXp } from '#contract/rules/level';
import { tehranDayKeyPlus } from '#contract/rules/tehran-day';
import { AccountStatus } from '#contract/rules/user';
import type { Sql } from '../core/database';
import type { Context } from '../core/subsystem';

const HOLDS = 10 * 60_000;

/** Counts at most every ten minutes, as everybody who comes to sign in asks. */
export function landingStats({ sql, now }: Context): () => Promise<LandingStats> {
  let counted: Promise<LandingStats>;
  let holdsUntil = 0;
  return () => {
    const time = now();
    if (time.getTime() >= holdsUntil) {
      holdsUntil = time.getTime() + HOLDS;
      counted = count(sql, time);
      counted.catch(() => (holdsUntil = 0));
    }
    return counted;
  };
}

async function count(sql: Sql, now: Date): Promise<LandingStats> {
  const goals = Object.values(achievementGoals).map(({ of, target }) =>
    of === 'level' ? { of: 'totalXp', target: levelStartXp(target) } : { of, target },
  );
  const [stats] = await sql<[LandingStats]>`
    with reached (of, amount) as (
      select 'totalStudyMinutes', minutes from study.totals
      union all select 'totalXp', xp from study.totals
      union all select 'streak', streak from study.totals where last_day >= ${tehranDayKeyPlus(now, -1)}
      union all select 'activeDays', count(*) from study.days
        where minutes > 0 and day > ${tehranDayKeyPlus(now, -365)} group by user_id
      union all select 'milestonesCount', count(*) from profile.milestones group by user_id
      union all select 'followersCount', count(*) from profile.follows where accepted group by followed_id
    )
    select
      (select count(*) from identity.users where status = ${AccountStatus.Active}) as learners,
      (select coalesce(sum(minutes), 0) from study.totals) as study_minutes,
      (select count(*) from reached join jsonb_to_recordset(${sql.json(goals)}) as goal (of text, target int)
         on reached.of = goal.of and amount >= target) as achievements,
      rating
    from app.config`;
  return stats;
}
