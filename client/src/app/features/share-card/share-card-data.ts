/*
 * Merges a user record and the progress figures into the flat data of one card. Achievements are
 * evaluated afresh from the progress, and the earned ones become badges, cut down to icon and
 * name.
 */
import type { GamificationProgress } from '#contract/gamification';
import type { UserRecord } from '#contract/identity';
import { evaluateAchievements } from '#app/shared/achievements/evaluate-achievements';
import { NO_NAME, type ShareCardData } from './share-card-layout';

/** Badges that depend on more than the progress, such as followers, don't appear. */
export function shareCardData(
  user: Partial<UserRecord> | null,
  { level, levelProgress, totalXp, streak, totalStudyMinutes }: GamificationProgress,
  todayMinutes: number,
): ShareCardData {
  const inputs = { totalStudyMinutes, totalXp, level, streak };
  const achievements = evaluateAchievements({
    ...inputs,
    followersCount: 0,
    milestonesCount: 0,
    activeDays: 0,
  });
  // NO_NAME is used only without a user. A user with neither name gives an empty string, and the
  // trim drops the stray space when just one of the two is set.
  return {
    fullName: user ? `${user.firstName ?? ''} ${user.lastName ?? ''}`.trim() : NO_NAME,
    username: user?.username ?? null,
    avatarUrl: user?.avatarUrl ?? null,
    level,
    levelProgress,
    totalXp,
    streak,
    todayMinutes,
    totalStudyMinutes,
    badges: achievements.filter(({ earned }) => earned).map(({ icon, name }) => ({ icon, name })),
  };
}
