/*
 * Checks the analytics screen's pure helper functions without rendering a component. The year
 * cases pin the grid's alignment to Saturday-based weeks, the month columns and the shading
 * limits. The remaining cases pin bar heights, the split between measured and manual time, and the
 * wording of figures, mostly at values on either side of a limit.
 */
import { describe, expect, it } from 'vitest';
import type { AnalyticsStats } from '#contract/analytics';
import { splitRows, streakMessage, todayDisplay, totalStudyHours } from './figures';
import { weeklyBars } from './trend-card/weekly-bars';
import { buildMonthLabels, heatmapCells } from './year-heatmap/year-grid';

describe('the year', () => {
  it.each([
    // year, days of the year before, days in all
    [1403, 4, 370],
    [1404, 6, 371],
    [1405, 0, 365],
    [1416, 6, 372],
  ])('%i has %i days before its first and %i in all', (year, leadIn, length) => {
    // No entries are needed: the grid is built from the calendar, and a day without an entry
    // counts as 0 minutes.
    const cells = heatmapCells(year, []);
    expect(cells.filter(({ level }) => level === -1)).toHaveLength(leadIn);
    expect(cells).toHaveLength(length);
    expect(new Set(cells.map(({ date }) => date)).size).toBe(length);
  });

  it('puts each month into the column of its first day', () => {
    const columns = buildMonthLabels(1404).map(({ col }) => col);
    // 1404 has 6 lead-in days, so its second month starts after 6 + 31 = 37 cells: floor(37 / 7) +
    // 1 = 6.
    expect(columns).toEqual([1, 6, 10, 15, 19, 24, 28, 32, 37, 41, 45, 49]);
  });

  it('shades a day by its minutes', () => {
    const minutes = [0, 1, 29, 30, 59, 60, 119, 120];
    const entries = minutes.map((minutes, i) => ({ date: `2026-04-0${i + 1}`, minutes }));
    // The grid covers the whole year, so the eight days under test are picked out, in date order.
    const cells = heatmapCells(1405, entries).filter(({ date }) =>
      entries.some(entry => entry.date === date),
    );
    expect(cells.map(({ level }) => level)).toEqual([0, 1, 1, 2, 2, 3, 3, 4]);
  });
});

it('draws the weeks against the longest one', () => {
  const bars = weeklyBars([
    { weekLabel: 'هفته 39', minutes: 0, sessions: 0 },
    { weekLabel: 'هفته 40', minutes: 30, sessions: 1 },
    { minutes: 60, sessions: 2, systemMinutes: 45, manualMinutes: 15 },
  ]);
  // The peak is 60 minutes, so 30 minutes give 30 / 60 * 90 = 45. Without a split the system share
  // is 100; 45 of 60 gives 75.
  expect(bars.map(({ label, pct, systemShare, isLatest }) => [label, pct, systemShare, isLatest])).toEqual([
    ['هـ39', 0, 100, false],
    ['هـ40', 45, 100, false],
    ['3', 90, 75, true],
  ]);
  expect(weeklyBars([{ minutes: 0, sessions: 0 }])[0]!.pct).toBe(0);
});

it('words the figures', () => {
  expect([59, 60, 90].map(todayDisplay)).toEqual(['59م', '1.0h', '1.5h']);
  expect([59, 150].map(totalStudyHours)).toEqual(['59م', '2h']);
  expect([0, 2, 3, 7].map(days => streakMessage(days).icon)).toEqual([
    undefined,
    'strength',
    'streak',
    'trophy',
  ]);
  const stats = { systemHours: 12.5, manualHours: 0, totalSessions: 8, manualEntries: 3, systemXp: 1234 };
  const rows = splitRows({ ...stats, manualXp: 0 } as AnalyticsStats);
  expect(rows[0]).toEqual({ label: 'ساعت مطالعه', system: '۱۲.۵ ساعت', manual: '۰.۰ ساعت' });
  expect(rows[3]).toEqual({ label: 'تعداد', system: '۸ جلسه', manual: '۳ ثبت' });
  expect(rows[4]!.system).toContain('۱٬۲۳۴XP');
});
