/*
 * Lets two students read the same announcements from a server whose clock stands still, so that
 * the dates of a row alone decide whether it is listed.
 */
import { expect, test } from 'vitest';
import type { Magnet } from '#contract/content';
import { startServer } from '../test/server';

test('shows the announcements of the moment in their order, each marked for who has seen it', async () => {
  const { signUp, sql } = await startServer(undefined, () => new Date('2026-11-10T10:00Z'));
  const [sara, reza] = [await signUp(), await signUp()];
  // An end equal to the clock's time is already over, as the query wants `shown_until > now`, and
  // a start one second ahead is not yet listed.
  const rows = [
    { title: 'دوم', position: 2, shownFrom: '2026-11-01', shownUntil: null },
    { title: 'اول', position: 1, shownFrom: '2026-11-01', shownUntil: '2026-11-11' },
    { title: 'گذشته', position: 0, shownFrom: '2026-10-01', shownUntil: '2026-11-10T10:00Z' },
    { title: 'آینده', position: 0, shownFrom: '2026-11-10T10:00:01Z', shownUntil: null },
  ];
  await sql`insert into content.magnets ${sql(rows)}`;

  const { data } = await sara.get<Magnet[]>('/content/magnets');
  expect(data).toMatchObject([
    { title: 'اول', isSeen: false },
    { title: 'دوم', isSeen: false },
  ]);
  // The second mark meets `on conflict do nothing`, and the unknown id selects no row to insert,
  // so both succeed without a change.
  for (const id of [data![0]!.id, data![0]!.id, crypto.randomUUID()]) {
    expect(await sara.post(`/content/magnets/${id}/seen`, {})).toMatchObject({ success: true });
  }
  expect(await sara.get('/content/magnets')).toMatchObject({ data: [{ isSeen: true }, { isSeen: false }] });
  expect(await reza.get('/content/magnets')).toMatchObject({ data: [{ isSeen: false }, { isSeen: false }] });
});
