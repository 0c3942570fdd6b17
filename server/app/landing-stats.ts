/*
 * Keeps the figures of the landing page in a stored row, which a job recounts every ten minutes. A
 * reader takes them from there and never waits for the count, so what they see can be as old as
 * the last run.
 */
import type { LandingStats } from '#contract/app';
import { achievementGoals } from '#contract/rules/achievement-goals';
import { levelStartXp } from '#contract/rules/level';
import { tehranDayKeyPlus } from '#contract/rules/tehran-day';
import { AccountStatus } from '#contract/rules/user';
import type { Query } from '../core/database';
import type { JobHandler } from '../core/jobs';
import type { Context } from '../subsystem';

export async function findLandingStats(sql: Query): Promise<LandingStats> {
  // Joined without a condition: this gives a single row as long as each table holds one.
  const [stats] = await sql<[LandingStats]>`
    select learners, studying, study_minutes, achievements, rating from app.landing_stats, app.config`;
  return stats;
}

/** Everybody who comes to sign in asks for these figures, and they take long to count. */
export const countLandingStats = ({ now }: Context): JobHandler => ({
  every: 600_000,
  run: tx => count(tx, now()),
});

async function count(tx: Query, now: Date) {
  // The totals hold XP and no level, so a goal for a level becomes the XP at which that level
  // starts.
  const goals = Object.values(achievementGoals).map(({ of, target }) =>
    of === 'level' ? { of: 'totalXp', target: levelStartXp(target) } : { of, target },
  );
  // Each goal that a student has reached counts: 40 active days against goals of 7, 30 and 100
  // would add two. A streak whose last day was yesterday still stands, as today may yet continue
  // it.
  await tx`
    with reached (of, amount) as (
      select 'totalStudyMinutes', minutes from study.totals
      union all select 'totalXp', xp from study.totals
      union all select 'streak', streak from study.totals where last_day >= ${tehranDayKeyPlus(now, -1)}
      union all select 'activeDays', count(*) from study.days
        where minutes > 0 and day > ${tehranDayKeyPlus(now, -365)} group by user_id
      union all select 'milestonesCount', count(*) from profile.milestones group by user_id
      union all select 'followersCount', count(*) from profile.follows where accepted group by followed_id
    )
    update app.landing_stats set
      learners = (select count(*) from identity.users where status = ${AccountStatus.Active}),
      studying = (select count(*) from study.studying),
      study_minutes = (select coalesce(sum(minutes), 0) from study.totals),
      achievements = (select count(*) from reached join jsonb_to_recordset(${tx.json(goals)}) as goal (of text, target int)
         on reached.of = goal.of and amount >= target)`;
}
