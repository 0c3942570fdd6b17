import { expect, test } from 'vitest';
import { Turns } from './slots';

test('whoever comes new has the next turn, however many others wait', async () => {
  const turns = new Turns(1);
  const order: string[] = [];
  const run = (who: string) => turns.run(who, () => void order.push(who));
  await Promise.all(['sara', 'sara', 'sara', 'reza', 'sara', 'omid', 'reza'].map(run));
  expect(order).toEqual(['sara', 'reza', 'omid', 'sara', 'reza', 'sara', 'sara']);
});
