/** Each level takes this much more XP than the one before it: 40 for the second, 80 for the third. */
const STEP_XP = 40;

/** The total XP at which the level begins. */
export function levelStartXp(level: number): number {
  return (STEP_XP * level * (level - 1)) / 2;
}

export interface LevelProgress {
  level: number;
  /** The done part of the level, from 0 to 1. */
  levelProgress: number;
  /** The XP still missing. */
  xpToNextLevel: number;
}

/** Where a student with this much XP stands. Levels begin at 1 and never end. */
export function levelOf(totalXp: number): LevelProgress {
  const xp = Math.max(0, Math.floor(totalXp));
  const level = Math.floor((1 + Math.sqrt(1 + (8 * xp) / STEP_XP)) / 2);
  const start = levelStartXp(level);
  const end = levelStartXp(level + 1);
  return { level, levelProgress: (xp - start) / (end - start), xpToNextLevel: end - xp };
}
