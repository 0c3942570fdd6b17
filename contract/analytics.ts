import * as z from 'zod';
import { DAY_MS } from './rules/tehran-day';

/** Two days, both included, at most a year and a day apart. */
export const HeatmapQuery = z
  .object({ from: z.iso.date(), to: z.iso.date() })
  .refine(({ from, to }) => Date.parse(to) - Date.parse(from) <= 366 * DAY_MS, 'بازه خیلی بلند است.');

/** The study of one day. */
export interface HeatmapEntry {
  /** Begins with yyyy-mm-dd. */
  date: string;
  minutes: number;
  systemMinutes?: number;
  manualMinutes?: number;
}
