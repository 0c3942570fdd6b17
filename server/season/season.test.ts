/*
 * Checks the season calendar, the badge occasions and the theme routes that combine them. The
 * first two tables call plain functions with fixed instants, while the later tests start a server
 * with a clock of their own. One of them moves that clock forward to reach a planned change.
 */
import { expect, test, vi } from 'vitest';
import type { SeasonalTheme } from '#contract/season';
import { startServer } from '../test/server';
import { nextSeasonStart, seasonOf } from './calendar';
import { findOccasions } from './occasions';
import { chooseSeason } from './seasons';

// Midnight in Tehran is 20:30 UTC here. The first two rows lie one second apart around the new
// year: the first is still winter, the second is spring.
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

// The expected end is the next start or end of any occasion. Yalda begins at midnight on 21
// December and lasts 1.25 days, so it ends at 06:00 on the 22nd; the next change is the birthday
// badge on the 26th.
test.each([
  // in Tehran        badges            until
  ['2026-12-21T00:00', ['yalda'], '2026-12-22T06:00'],
  ['2026-12-22T06:00', [], '2026-12-26T00:00'],
  ['2027-03-16T00:00', ['chaharshanbe'], '2027-03-17T06:00'], // the last day is a Saturday
  ['2027-03-20T23:59', [], '2027-03-21T00:00'], // the year had 365 days
  ['2027-04-01T23:59', ['nowruz'], '2027-04-02T00:00'],
  ['2027-04-02T00:00', ['sizdah'], '2027-04-03T00:00'],
  ['2029-03-13T12:00', ['chaharshanbe'], '2029-03-14T06:00'], // the new year begins on a Tuesday
  ['2025-03-20T23:59', [], '2025-03-21T00:00'], // the year had 366 days
])('at %s the start button wears %s until %s', (time, badges, until) => {
  const inTehran = (time: string) => new Date(`${time}+03:30`);
  expect(findOccasions(inTehran(time))).toEqual({ badges, nextChange: inTehran(until) });
});

test('tells visitors what the app wears and when that changes, and only once', async () => {
  let now = new Date('2026-12-26T08:00:00Z');
  const { send, sql } = await startServer(undefined, () => now);
  // A rejected request becomes null, so a test can expect an answer without a body.
  const ask = (tag = '') =>
    send<SeasonalTheme>('GET', '/app/theme', { headers: { 'if-none-match': tag } }).catch(() => null);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', source: 'auto' });
  const log = vi.spyOn(console, 'error');
  expect(await ask(`"${(await ask())?.data?.version}"`)).toBeNull(); // 304 has no body
  expect(log).not.toHaveBeenCalled();

  const change = new Date(now.getTime() + 60_000);
  // A choice for later leaves the theme as it is but becomes the next change, as it comes before
  // any occasion or season.
  await chooseSeason(sql, 'autumn', change);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', nextChangeAtUtc: change.toISOString() });
  // The clock stands exactly at the start of the choice, which already counts because `findTheme`
  // compares with `<=`.
  now = change;
  expect((await ask())?.data).toMatchObject({ theme: 'autumn', source: 'manual' });
  // This has the same start as the choice before, so it overwrites that row; a null theme gives
  // the decision back to the calendar.
  await chooseSeason(sql, null, now);
  expect((await ask())?.data).toMatchObject({ theme: 'winter', source: 'auto' });
});

test('sends the badge of the day as a picture that any page may draw and keep', async () => {
  // This is 16 Azar in the Iranian calendar, one of the two days with the `student-day` badge.
  const { address, send } = await startServer(undefined, () => new Date('2026-12-07T08:00:00Z'));
  const { data } = await send<SeasonalTheme>('GET', '/app/theme');
  const badge = data!.assets['Occasion-StudentDay-StartButton-96x96']!;
  const picture = await fetch(new URL(badge.url, address));
  expect(await picture.text()).toMatch(/^<svg /);
  expect(Object.fromEntries(picture.headers)).toMatchObject({
    'content-type': 'image/svg+xml',
    'cache-control': 'public, max-age=31536000, immutable',
    'access-control-allow-origin': '*',
  });
  expect((await fetch(new URL('unknown.svg', new URL(badge.url, address)))).status).toBe(404);
});
