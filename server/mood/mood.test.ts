/*
 * Checks the mood routes through a running server, with a clock the test can move: one entry per
 * student and day, and refusal of values out of range.
 */
import { expect, test } from 'vitest';
import { startServer } from '../test/server';

test('keeps one mood for each student and Tehran day, the one told last', async () => {
  let now = new Date('2026-03-10T20:00Z'); // 23:30 in Tehran
  const { signUp } = await startServer(undefined, () => now);
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];

  expect(await sara.get('/mood/today')).toMatchObject({ success: true, data: null });
  await sara.post('/mood', { moodLevel: 2, energyLevel: 5, notes: ' امتحان داشتم ' });
  expect((await sara.get('/mood/today')).data).toEqual({
    moodLevel: 2,
    energyLevel: 5,
    notes: 'امتحان داشتم',
  });
  // Notes left out the second time become null; the earlier note does not survive.
  const later = { moodLevel: 4, energyLevel: 3, notes: null };
  expect((await sara.post('/mood', { moodLevel: 4, energyLevel: 3 })).data).toEqual(later);
  expect((await sara.get('/mood/today')).data).toEqual(later);
  expect((await omid.get('/mood/today')).data).toBeNull();

  // Midnight in Tehran, 00:00 on 11 March, while UTC still has the 10th: days counted in UTC would
  // fail here.
  now = new Date('2026-03-10T20:30Z');
  expect((await sara.get('/mood/today')).data).toBeNull();
});

test.each([
  [{ moodLevel: 0 }, 'moodLevel'],
  [{ moodLevel: 2.5 }, 'moodLevel'],
  [{ energyLevel: 6 }, 'energyLevel'],
  [{ notes: 'ن'.repeat(201) }, 'notes'],
])('refuses %o', async (wrong, field) => {
  const { signUp } = await startServer();
  const sara = await signUp();
  // `wrong` is spread last and replaces one valid value, so exactly one error is expected.
  const reply = await sara.post('/mood', { moodLevel: 3, energyLevel: 3, ...wrong });
  expect(reply).toMatchObject({ status: 400, errors: [{ field }] });
  expect((await sara.get('/mood/today')).data).toBeNull();
});
