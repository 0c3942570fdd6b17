/*
 * Pins down how splitBlockByDay cuts a timed block at Tehran's midnights and shares its minutes
 * among the days. The table holds worked cases, written as Tehran clock times and compared as
 * short strings. The property below it builds random runs and checks only what has to hold for any
 * of them: the sum, the day, the order and the absence of empty pieces.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { splitBlockByDay, type TimerRun } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';

/** An instant on the clocks of Tehran; days count from 1 March 2026. */
const at = (day: number, clock: string) => new Date(`2026-03-0${day}T${clock}+03:30`);
/**
 * The unary plus turns each date into epoch milliseconds, the unit in which runs are given, while
 * a block's own start and end are dates.
 */
const run = (day: number, from: string, to: string): TimerRun => ({
  start: +at(day, from),
  end: +at(day, to),
});

// Each expected string reads day, start, end, minutes. A piece that reaches midnight ends at
// 23:59:59.999, so its end still belongs to its own day. With an empty list of runs the block
// counts as having run from start to end.
test.each([
  ['inside a day', at(1, '10:00'), at(1, '10:55'), 25, [], ['1 10:00:00.000 10:55:00.000 25']],
  ['up to midnight', at(1, '23:35'), at(2, '00:00'), 25, [], ['1 23:35:00.000 23:59:59.999 25']],
  [
    'over midnight',
    at(1, '23:50'),
    at(2, '00:15'),
    25,
    [],
    ['1 23:50:00.000 23:59:59.999 10', '2 00:00:00.000 00:15:00.000 15'],
  ],
  [
    'with a tie, which the earlier day wins',
    at(1, '23:52:30'),
    at(2, '00:17:30'),
    25,
    [],
    ['1 23:52:30.000 23:59:59.999 8', '2 00:00:00.000 00:17:30.000 17'],
  ],
  [
    'with less than a minute on a day',
    at(1, '23:59:40'),
    at(2, '00:24:40'),
    25,
    [],
    ['2 00:00:00.000 00:24:40.000 25'],
  ],
  [
    'with exactly a minute on a day, which floating points would call less',
    at(1, '23:59'),
    at(2, '00:48'),
    49,
    [],
    ['1 23:59:00.000 23:59:59.999 1', '2 00:00:00.000 00:48:00.000 48'],
  ],
  [
    'paused before midnight and stopped after it',
    at(1, '23:30'),
    at(2, '00:10'),
    20,
    [run(1, '23:30', '23:50')],
    ['1 23:30:00.000 23:59:59.999 20'],
  ],
  [
    'paused over midnight',
    at(1, '22:00'),
    at(2, '09:30'),
    90,
    [run(1, '22:00', '23:00'), run(2, '09:00', '09:30')],
    ['1 22:00:00.000 23:00:00.000 60', '2 09:00:00.000 09:30:00.000 30'],
  ],
  [
    'started on one day, but run on the next only',
    at(1, '23:58'),
    at(2, '00:35'),
    25,
    [run(2, '00:10', '00:35')],
    ['2 00:10:00.000 00:35:00.000 25'],
  ],
  [
    'over two midnights',
    at(1, '23:00'),
    at(3, '01:00'),
    1560,
    [],
    ['1 23:00:00.000 23:59:59.999 60', '2 00:00:00.000 23:59:59.999 1440', '3 00:00:00.000 01:00:00.000 60'],
  ],
])('cuts a block %s', (_, start, end, minutes, runs, pieces) => {
  // 12,600,000 ms are the three and a half hours of Tehran's offset. Shifted by them, the UTC text
  // shows Tehran's clock, and the slice keeps HH:mm:ss.mmm.
  const clock = (date: Date) => new Date(+date + 12_600_000).toISOString().slice(11, 23);
  expect(
    splitBlockByDay({ start, end, minutes, runs }).map(
      piece => `${Number(piece.date.slice(8))} ${clock(piece.start)} ${clock(piece.end)} ${piece.minutes}`,
    ),
  ).toEqual(pieces);
});

test('whatever ran, the pieces add up and each lies within its day', () => {
  // Pairs of a pause and the run after it. A pause may be 0, but a run lasts at least 1 ms, and
  // both reach about eleven hours, so a block can cross several midnights.
  const lengths = fc.array(fc.tuple(fc.nat(40_000_000), fc.integer({ min: 1, max: 40_000_000 })), {
    minLength: 1,
    maxLength: 6,
  });
  fc.assert(
    fc.property(fc.nat(86_400_000), lengths, (offset, stretches) => {
      let now = +at(1, '00:00') + offset;
      const runs = stretches.map(([pause, length]) => {
        const start = now + pause;
        now = start + length;
        return { start, end: now };
      });
      // Only the runs count, not the pauses. Runs of 20 seconds in total would round to 0, so they
      // are raised to 1 minute.
      const minutes = Math.max(1, Math.round(stretches.reduce((ms, [, length]) => ms + length, 0) / 60_000));
      const pieces = splitBlockByDay({ start: new Date(runs[0]!.start), end: new Date(now), minutes, runs });
      expect(pieces.reduce((all, piece) => all + piece.minutes, 0)).toBe(minutes);
      for (const [index, piece] of pieces.entries()) {
        expect([tehranDayKey(piece.start), tehranDayKey(piece.end)]).toEqual([piece.date, piece.date]);
        expect(piece.minutes).toBeGreaterThan(0);
        expect(+piece.start).toBeLessThan(+piece.end);
        // Strictly later, as one piece ends at .999 and the next starts at .000 at the earliest.
        // The first piece has none before it and is compared with 0.
        expect(+piece.start).toBeGreaterThan(+(pieces[index - 1]?.end ?? 0));
      }
    }),
  );
});
