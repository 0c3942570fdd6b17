import { expect, test } from 'vitest';
import type { GamificationProgress } from '#contract/gamification';
import { fill } from './fill';
import { startServer } from '../test/server';

test('a copied student has the same figures everywhere, and study of their own to change', async () => {
  const now = new Date('2026-12-26T12:00:00Z');
  const { sql, on } = await startServer(undefined, () => now);
  const students = await fill(sql, 8, now, 6);
  const copy = on({ id: students.at(-1)! });
  const progress = await copy.get<GamificationProgress>('/gamification/progress');
  expect(progress.data?.totalXp).toBeGreaterThan(0);
  const [{ id }] = await sql<[{ id: string }]>`select id from study.activities where user_id = ${copy.id}`;
  // Its day is counted anew, and must come to what was copied.
  expect((await copy.delete(`/study/activities/${id}`)).success).toBe(true);
  const [{ off }] = await sql<[{ off: number }]>`
    select count(*) as off from study.days
    where user_id = ${copy.id} and minutes <> (
      select coalesce(sum(seconds), 0) / 60 from study.ledger where (user_id, day) = (days.user_id, days.day)
    )`;
  expect(off).toBe(0);
});
