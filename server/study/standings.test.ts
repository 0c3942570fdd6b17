import { expect, test } from 'vitest';
import { startServer } from '../test/server';
import { findRank, findStanding, listAround, listTop, type Period } from './standings';

/** The second day of a Jalali month, in the middle of a week. */
const now = new Date('2026-04-22T20:00:00+03:30');
const firstDays: Record<Period, string> = { week: '2026-04-18', month: '2026-04-21', all: '2000-01-01' };

/** The same numbers, between 0 and 1, in every run. */
function* numbers(seed = 7): Generator<number, never> {
  for (;;) yield (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647;
}

test('ranks agree with a recount after study, edits and deletes across the borders of week and month', async () => {
  const { signUp, sql } = await startServer(undefined, () => now);
  const students = [await signUp(), await signUp(), await signUp(), await signUp(), await signUp()];
  const random = numbers();
  const pick = (count: number) => Math.floor(random.next().value * count);
  const entries: { student: (typeof students)[0]; id: string }[] = [];
  for (let step = 0; step < 120; step++) {
    const date = `2026-04-${15 + pick(8)}`;
    const startedAt = new Date(`${date}T${String(6 + pick(12)).padStart(2, '0')}:00:00+03:30`);
    const durationMinutes = 10 * (1 + pick(5));
    const endedAt = new Date(startedAt.getTime() + durationMinutes * 60_000);
    const body = {
      activityType: 'learning',
      date,
      startedAt,
      endedAt,
      durationMinutes,
      source: pick(4) ? 1 : 0,
    };
    const [edited] = pick(3) ? [] : entries.splice(pick(entries.length), 1);
    if (!edited) {
      const student = students[pick(students.length)]!;
      const { data } = await student.post<{ id: string }>('/study/activities', body);
      if (data) entries.push({ student, id: data.id });
    } else if (pick(2)) {
      await edited.student.put(`/study/activities/${edited.id}`, body);
      entries.push(edited);
    } else {
      await edited.student.delete(`/study/activities/${edited.id}`);
    }
  }

  const closed = students[0]!.id;
  await sql`update identity.users set status = 2 where id = ${closed}`;
  for (const [period, firstDay] of Object.entries(firstDays) as [Period, string][]) {
    const recounted = await sql<{ userId: string; xp: number; minutes: number }[]>`
      select user_id, sum(timed / 60) as xp, sum(studied / 60) as minutes from (
        select user_id, coalesce(sum(seconds) filter (where timed), 0) as timed, sum(seconds) as studied
        from study.ledger where day >= ${firstDay} and user_id <> ${closed} group by user_id, day
      ) day group by user_id having sum(timed / 60) > 0 order by xp desc, user_id desc`;
    expect(recounted.length).toBeGreaterThan(2);
    const ranked = recounted.map((row, i) => ({ ...row, rank: i + 1 }));
    expect(await listTop(sql, ranked[0]!.userId, period, 10, now)).toEqual(ranked);
    for (const own of ranked) expect(await findStanding(sql, own.userId, period, now)).toEqual(own);
    expect(await listAround(sql, ranked[1]!, period, { above: 3, below: 1 }, now)).toEqual(
      ranked.slice(0, 3),
    );
  }
  await sql`update identity.users set status = 1 where id = ${closed}`;
  const reopened = await listTop(sql, students[1]!.id, 'all', 10, now);
  expect(reopened.map(({ userId }) => userId)).toContain(closed);
});

test('students with the same XP have ranks one after the other', async () => {
  const { signUp, sql } = await startServer(undefined, () => now);
  const students = [await signUp(), await signUp(), await signUp()];
  for (const { id } of students) await sql`insert into study.totals (user_id, xp) values (${id}, 40)`;
  const ranks = await Promise.all(students.map(({ id }) => findRank(sql, id, 'all', now)));
  expect(ranks.sort()).toEqual([1, 2, 3]);
});
