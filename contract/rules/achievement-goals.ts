/** What badges are earned by. Who doesn't know a count passes 0. */
export interface AchievementInputs {
  /**
   * Goals on this field are reckoned in minutes, so ten hours is a target of 600 and 6000 stands
   * for 100 hours.
   */
  totalStudyMinutes: number;
  streak: number;
  level: number;
  /** In the year shown. */
  activeDays: number;
  milestonesCount: number;
  followersCount: number;
  totalXp: number;
}

interface Goal {
  of: keyof AchievementInputs;
  /**
   * Counted in the unit of the field that `of` names, so the two must be changed together.
   */
  target: number;
}

/**
 * `satisfies` checks each entry against Goal but keeps the exact keys, so a misspelt `of` fails to
 * compile while the badge ids remain known to the type system.
 */
export const achievementGoals = {
  'first-hour': { of: 'totalStudyMinutes', target: 60 },
  'ten-hours': { of: 'totalStudyMinutes', target: 600 },
  century: { of: 'totalStudyMinutes', target: 6000 },
  marathon: { of: 'totalStudyMinutes', target: 30_000 },
  'streak-3': { of: 'streak', target: 3 },
  'streak-7': { of: 'streak', target: 7 },
  'streak-30': { of: 'streak', target: 30 },
  'streak-100': { of: 'streak', target: 100 },
  'level-5': { of: 'level', target: 5 },
  'level-10': { of: 'level', target: 10 },
  'level-25': { of: 'level', target: 25 },
  'days-30': { of: 'activeDays', target: 30 },
  'days-100': { of: 'activeDays', target: 100 },
  'roadmap-1': { of: 'milestonesCount', target: 1 },
  'roadmap-10': { of: 'milestonesCount', target: 10 },
  'social-10': { of: 'followersCount', target: 10 },
  'social-100': { of: 'followersCount', target: 100 },
} satisfies Record<string, Goal>;
