/*
 * Checks that XP and levels agree on both sides of each level's start.
 */
import { expect, test } from 'vitest';
import { levelOf, levelStartXp } from '#contract/rules/level';

test('a level begins at its XP and not one before, however high', () => {
  // Level 12 goes from 40 * (1 + ... + 11) = 2640 XP to 3119.
  expect([0, 39, 40, 2840].map(xp => levelOf(xp).level)).toEqual([1, 1, 2, 12]);
  for (let level = 2; level < 3000; level++) {
    const start = levelStartXp(level);
    expect(levelOf(start)).toEqual({ level, levelProgress: 0, xpToNextLevel: 40 * level });
    expect(levelOf(start - 1)).toMatchObject({ level: level - 1, xpToNextLevel: 1 });
  }
});
