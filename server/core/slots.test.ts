/*
 * Checks the order in which FairSlots serves three users who share one place.
 */
import { expect, test } from 'vitest';
import { FairSlots } from './slots';

test('whoever comes new has the next turn, however many others wait', async () => {
  const slots = new FairSlots(1);
  const order: string[] = [];
  const run = (who: string) => slots.run(who, () => void order.push(who));
  await Promise.all(['sara', 'sara', 'sara', 'reza', 'sara', 'omid', 'reza'].map(run));
  // Sara's first task holds turn 1; reza and omid, still at 0, precede her, and later the oldest
  // turn wins.
  expect(order).toEqual(['sara', 'reza', 'omid', 'sara', 'reza', 'sara', 'sara']);
});
