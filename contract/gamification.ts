import type { LevelProgress } from './rules/level';

/** What a student has reached, all in all. */
export interface GamificationProgress extends LevelProgress {
  userId: string;
  totalXp: number;
  /** Study days in a row; it holds until the end of the day after the last one. */
  streak: number;
  totalStudyMinutes: number;
}

export interface GamificationEndpoints {
  'GET /gamification/progress': { reply: GamificationProgress };
}
