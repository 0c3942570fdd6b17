import * as z from 'zod';
import { DAY_MS } from './rules/tehran-day';

/**
 * Two days, both included, at most a year and a day apart, or a year of the Iranian calendar. Without either it is
 * the current year.
 */
export const HeatmapQuery = z
  .object({
    from: z.iso.date('تاریخ درست نیست.').optional(),
    to: z.iso.date('تاریخ درست نیست.').optional(),
    year: z.coerce.number('سال درست نیست.').int().min(1300).max(1500).optional(),
  })
  .refine(({ from, to }) => !from === !to, 'آغاز و پایان بازه را با هم بدهید.')
  .refine(
    ({ from = '', to = '' }) => !from || Date.parse(to) - Date.parse(from) <= 366 * DAY_MS,
    'بازه خیلی بلند است.',
  );
export type HeatmapQuery = z.infer<typeof HeatmapQuery>;

const upTo = (most: number) => z.coerce.number().int().min(1).max(most);
/** More weeks than that would repeat the number of a week. */
export const TrendQuery = z.object({ weeks: upTo(52).default(8) });
/** So many days, the last one is today. */
export const PeriodQuery = z.object({ days: upTo(366).default(30) });

/**
 * All study of a student. System is what the app's timers measured, manual what was entered by hand; the two make
 * the total.
 */
export interface AnalyticsStats {
  totalHours: number;
  totalStudyMinutes: number;
  todayMinutes: number;
  /** Of the system. */
  totalSessions: number;
  /** Days with any study. */
  totalStudyDays: number;
  currentStreak: number;
  totalXp: number;
  level: number;
  systemHours: number;
  manualHours: number;
  systemTodayMinutes: number;
  manualTodayMinutes: number;
  systemStreak: number;
  manualStreak: number;
  manualEntries: number;
  systemXp: number;
  manualXp: number;
}

/** The study of one day. */
export interface HeatmapEntry {
  /** As yyyy-mm-dd. */
  date: string;
  minutes: number;
  systemMinutes?: number;
  manualMinutes?: number;
}

/** From Saturday to Friday. */
export interface WeeklyTrendEntry {
  weekLabel?: string;
  minutes: number;
  sessions: number;
  systemMinutes?: number;
  manualMinutes?: number;
}

export interface RhythmBucket {
  /** A part of the day, in Persian. */
  bucket: string;
  systemMinutes: number;
  manualMinutes: number;
}

export interface SubjectBreakdownEntry {
  subjectName: string;
  minutes: number;
  /** Of the period's study, from 0 to 100. */
  percentage: number;
  color: string;
}

export interface AnalyticsEndpoints {
  'GET /analytics/stats': { reply: AnalyticsStats };
  /** Days without study are absent. */
  'GET /analytics/heatmap': { query: HeatmapQuery; reply: HeatmapEntry[] };
  'GET /analytics/heatmap/:userId': { query: HeatmapQuery; reply: HeatmapEntry[] };
  /** The current week is the last. */
  'GET /analytics/weekly-trend': { query: { weeks?: number }; reply: WeeklyTrendEntry[] };
  'GET /analytics/rhythm': { query: { days?: number }; reply: RhythmBucket[] };
  'GET /analytics/rhythm/:userId': { query: { days?: number }; reply: RhythmBucket[] };
  /** The subject studied most is the first. */
  'GET /analytics/subject-breakdown': { query: { days?: number }; reply: SubjectBreakdownEntry[] };
}
