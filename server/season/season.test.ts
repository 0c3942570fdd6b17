import { expect, test } from 'vitest';
import type { SeasonalTheme } from '#contract/season';
import { startServer } from '../test/server';
import { nextSeasonStart, seasonOf } from './calendar';
import { chooseSeason } from './seasons';

test.each([
  ['2026-03-20T20:29:59Z', 'winter', '2026-03-20T20:30:00.000Z'],
  ['2026-03-20T20:30:00Z', 'spring', '2026-06-21T20:30:00.000Z'],
  ['2026-12-26T08:00:00Z', 'winter', '2027-03-20T20:30:00.000Z'],
])('at %s it is %s until %s', (instant, season, until) => {
  expect([seasonOf(new Date(instant)), nextSeasonStart(new Date(instant)).toISOString()]).toEqual([
    season,
    until,
  ]);
});

test('tells visitors what the app wears and when that changes, and only once', async () => {
  let now = new Date('2026-12-26T08:00:00Z');
  const { send, sql } = await startServer(undefined, () => now);
  const ask = (tag = '') =>
    send<SeasonalTheme>('GET', '/app/theme', { headers: { 'if-none-match': tag } }).catch(() => null);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', source: 'auto' });
  expect(await ask(`"${(await ask())?.data?.version}"`)).toBeNull(); // 304 has no body

  const change = new Date(now.getTime() + 60_000);
  await chooseSeason(sql, 'autumn', change);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', nextChangeAtUtc: change.toISOString() });
  now = change;
  expect((await ask())?.data).toMatchObject({ theme: 'autumn', source: 'manual', nextChangeAtUtc: null });
  await chooseSeason(sql, null, now);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', source: 'auto' });
});
