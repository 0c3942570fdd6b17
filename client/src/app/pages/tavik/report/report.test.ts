import { expect, test, vi } from 'vitest';
import type { TavikSnapshot } from '#contract/tavik';
import { verdict } from '../exam/exam-result';
import { printSheet } from '../export/print-sheet';
import { writingPercent } from '../writing-progress/writing-progress';
import { chartGeometry } from './chart/chart-geometry';
import { buildSnapshotTimeline, changeText, formatMetricNumber, plotPath } from './timeline';

const series = (...values: number[]) => values.map((value, i) => ({ label: String(i), value }));

test('draws a ring whose arcs follow one another, and a line that keeps within its box', () => {
  const { arcs, total, linePath, areaPath } = chartGeometry(series(1, 1, 2));
  expect(total).toBe(4);
  expect(arcs.map(({ percent }) => percent)).toEqual([25, 25, 50]);
  expect(Number(arcs[2]!.offset)).toBeCloseTo(-Math.PI * 46, 1); // half way round
  expect(linePath).toBe('M0.0 60.0 L150.0 60.0 L300.0 2.0');
  expect(areaPath).toBe(`${linePath} L300 120 L0 120 Z`);
  expect(chartGeometry(series(1, 1, 1, 1, 1, 1, 1)).arcs.at(-1)!.color).toBe(arcs[0]!.color);
  expect(chartGeometry(series(0.2, 0.5)).points.map(({ share }) => share)).toEqual([0.2, 0.5]);
  expect([series(), series(0, 0)].map(each => chartGeometry(each).hasData)).toEqual([false, false]);
});

const snapshot = (day: number, values: Record<string, number>): TavikSnapshot => ({
  id: String(day),
  days: 30,
  generatedAtUtc: `2026-03-${day}T08:00:00Z`,
  report: {
    headline: `گزارش ${day}`,
    summary: '',
    metrics: Object.entries(values).map(([key, value]) => ({
      key,
      label: key,
      value,
      unit: '',
      delta: null,
    })),
    charts: [],
    sections: [],
    suggestions: [],
    generatedAtUtc: `2026-03-${day}T08:00:00Z`,
  },
});

test.each([
  [[40, 50], 25],
  [[50, 40], -20],
  [[40, null, 44], 10],
  [[-10, -5], 50],
  [[0, 50], null],
  [[null, 50], null],
])('lines up reports from the oldest on: %j changes by %s per cent', (values, change) => {
  const snapshots = values.map((value, i) => snapshot(10 + i, value === null ? {} : { minutes: value }));
  const { periods, metrics } = buildSnapshotTimeline(snapshots.reverse());
  expect(periods.map(({ id }) => id)).toEqual(values.map((_, i) => String(10 + i)));
  expect(metrics).toMatchObject([{ key: 'minutes', values, change }]);
});

test('plots from the right, with zero in sight and a gap where a value is missing', () => {
  expect(plotPath([5], 300, 120, 16)).toMatchObject({
    points: [{ x: 150, y: 16 }],
    line: 'M150.0 16.0',
    area: '',
  });
  const { line, area } = plotPath([10, null, 20], 120, 100, 10);
  expect(line).toBe('M110.0 50.0 M10.0 10.0');
  expect(area).toBe('M110.0 90 L110.0 50.0 L10.0 10.0 L10.0 90 Z');
  expect(plotPath([-5, -10], 120, 100).points.map(({ y }) => y)).toEqual([50, 90]);
});

test('writes numbers for people', () => {
  expect([3.25, 3, 12.5, -12.5].map(formatMetricNumber)).toEqual(['۳.۳', '۳', '۱۳', '-۱۲']);
  expect([-12.5, 20, 0, null].map(changeText)).toEqual(['−٪۱۳', '+٪۲۰', '٪۰', '—']);
});

test('never claims to be done while a text is being written', () => {
  expect(writingPercent(20, 20)).toBeCloseTo(79.3, 1);
  expect(writingPercent(1e6, 20)).toBeLessThanOrEqual(95);
  expect(writingPercent(3, 0)).toBeGreaterThan(94);
});

test.each([
  [10, 10, 'همه را'],
  [7, 10, 'خوب بود'],
  [4, 10, 'نصفه‌نیمه'],
  [3, 10, 'این درس هنوز'],
  [0, 0, 'این درس هنوز'],
])('says of %i right out of %i: %s…', (score, total, words) => {
  expect(verdict({ score, total })).toContain(words);
});

test('prints one sheet at a time, and puts it back when that is over or has failed', () => {
  document.body.innerHTML = '<main><p></p><div></div><i></i><b></b></main>';
  const before = document.body.innerHTML;
  const [sheet, other] = [document.querySelector('div')!, document.querySelector('b')!];
  const isRestored = () => document.body.innerHTML === before && !document.body.className;
  const onPage = () => [...document.body.children].slice(1);
  const print = vi.spyOn(window, 'print').mockImplementation(() => undefined);
  printSheet(sheet); // as on a phone, where nothing is printed yet
  expect([onPage(), document.body.className]).toEqual([[sheet], 'is-printing']);
  printSheet(other);
  expect(onPage()).toEqual([other]);
  window.dispatchEvent(new Event('afterprint'));
  expect(isRestored()).toBe(true);

  print.mockImplementation(() => {
    throw new Error('refused');
  });
  expect(() => printSheet(sheet)).toThrow('refused');
  expect(isRestored()).toBe(true);
});
