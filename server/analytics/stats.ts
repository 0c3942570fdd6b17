import type { AnalyticsStats } from '#contract/analytics';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { Query } from '../core/database';
import { currentStreak, findProgress } from '../study/totals';

interface Sums {
  minutes: number;
  systemMinutes: number;
  todayMinutes: number;
  systemTodayMinutes: number;
  totalStudyDays: number;
  totalSessions: number;
  manualEntries: number;
}

export async function findStats(sql: Query, userId: string, now: Date): Promise<AnalyticsStats> {
  const today = tehranDayKey(now);
  const [[sums], { totalXp, level, streak }, { systemStreak, manualStreak }] = await Promise.all([
    sql<[Sums]>`
      select coalesce(sum(minutes), 0) as minutes,
             coalesce(sum(timed_seconds / 60), 0) as system_minutes,
             coalesce(sum(minutes) filter (where day = ${today}), 0) as today_minutes,
             coalesce(sum(timed_seconds / 60) filter (where day = ${today}), 0) as system_today_minutes,
             count(*) filter (where minutes > 0) as total_study_days,
             coalesce(sum(timed_entries), 0) as total_sessions,
             coalesce(sum(manual_entries), 0) as manual_entries
      from study.days where user_id = ${userId}`,
    findProgress(sql, userId, now),
    findStreaks(sql, userId, now),
  ]);
  const { minutes, systemMinutes, todayMinutes, systemTodayMinutes, ...counts } = sums;
  return {
    totalStudyMinutes: minutes,
    totalHours: minutes / 60,
    systemHours: systemMinutes / 60,
    manualHours: (minutes - systemMinutes) / 60,
    todayMinutes,
    systemTodayMinutes,
    manualTodayMinutes: todayMinutes - systemTodayMinutes,
    currentStreak: streak,
    systemStreak,
    manualStreak,
    totalXp,
    systemXp: totalXp,
    manualXp: 0, // what is entered by hand earns none
    level,
    ...counts,
  };
}

/** Days in a row with study of one kind. They hold as long as the streak of all study does. */
async function findStreaks(sql: Query, userId: string, now: Date) {
  const rows = await sql<{ timed: boolean; streak: number; lastDay: string }[]>`
    with studied as (
      select timed, day,
             day + row_number() over (partition by timed order by day desc)::int as run -- the same for days in a row
      from study.days, (values (true), (false)) kind (timed)
      where user_id = ${userId}
        and case when timed then timed_seconds >= 60 else minutes > timed_seconds / 60 end
    ), latest as (
      select timed, max(day) as last_day from studied group by timed
    )
    select timed, last_day, count(*) as streak from studied join latest using (timed)
    where run = last_day + 1 group by timed, last_day`;
  const streakOf = (kind: boolean) => {
    const row = rows.find(({ timed }) => timed === kind);
    return row ? currentStreak(row, now) : 0;
  };
  return { systemStreak: streakOf(true), manualStreak: streakOf(false) };
}
