/*
 * Checks the order, the progress and the threshold of badges through the real catalogue, so a
 * changed goal can break these expectations too. Each case names only the inputs it cares about,
 * and the rest stay at zero.
 */
import { expect, it } from 'vitest';
import { achievementCatalogue } from './achievement-catalogue';
import { evaluateAchievements } from './evaluate-achievements';

const nothing = {
  totalStudyMinutes: 0,
  streak: 0,
  level: 0,
  activeDays: 0,
  milestonesCount: 0,
  followersCount: 0,
  totalXp: 0,
};
const evaluate = (inputs: Partial<typeof nothing>) => evaluateAchievements({ ...nothing, ...inputs });

it('starts with every badge at nothing, in the order of the catalogue', () => {
  const badges = evaluate({});
  expect(badges.map(badge => badge.key)).toEqual(achievementCatalogue.map(badge => badge.key));
  expect(badges.every(badge => !badge.earned && badge.progress === 0)).toBe(true);
  // The fourth badge is the marathon, whose description is made from its target.
  expect(badges[3]!.description).toBe('۵۰۰ ساعت مطالعه');
});

// A streak of 8 passes 3 and 7, both capped at 1, and gives 8 / 30 and 8 / 100 for the next two.
// All others tie at 0, so the first of the catalogue follows.
it('puts earned badges first and the nearest after them', () => {
  expect(
    evaluate({ streak: 8 })
      .slice(0, 5)
      .map(({ key, earned, progress }) => [key, earned, progress]),
  ).toEqual([
    ['streak-3', true, 1],
    ['streak-7', true, 1],
    ['streak-30', false, 8 / 30],
    ['streak-100', false, 0.08],
    ['first-hour', false, 0],
  ]);
});

// The first place holds the same badge both times: at 59 minutes its 59 / 60 is already the
// highest progress.
it('gives a badge at its target, not a minute before', () => {
  const firstHour = (minutes: number) => evaluate({ totalStudyMinutes: minutes })[0]!.earned;
  expect([firstHour(59), firstHour(60)]).toEqual([false, true]);
});
