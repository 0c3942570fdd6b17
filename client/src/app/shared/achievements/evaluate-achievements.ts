/*
 * Turns a student's numbers into the state of each badge, ready to show.
 */
import { achievementCatalogue, type AchievementInputs } from './achievement-catalogue';

export interface AchievementStatus {
  key: string;
  name: string;
  description: string;
  icon: string;
  color: string;
  earned: boolean;
  /** From 0 to 1. */
  progress: number;
}

/** All badges: the earned ones first, then those that are nearest. */
export function evaluateAchievements(inputs: AchievementInputs): AchievementStatus[] {
  // Sorting by progress alone puts earned badges first, as only they reach 1. The sort is stable,
  // so ties keep the catalogue's order, and it works on the new array from `map`, leaving the
  // shared catalogue as it was.
  return achievementCatalogue
    .map(({ key, name, icon, color, target, of, describe }) => ({
      key,
      name,
      description: describe(target),
      icon,
      color,
      earned: inputs[of] >= target,
      progress: Math.min(1, inputs[of] / target),
    }))
    .sort((a, b) => b.progress - a.progress);
}
