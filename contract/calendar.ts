import * as z from 'zod';
import { Instant } from './instant';
import { actTypes, remindOpts } from './rules/calendar-event';
import { DAY_MS } from './rules/tehran-day';

/** A year and a day, and the hour by which clocks may change. */
export const CalendarRange = z
  .object({ from: z.iso.datetime('زمان درست نیست.'), to: z.iso.datetime('زمان درست نیست.') })
  .refine(({ from, to }) => Date.parse(to) - Date.parse(from) <= 367 * DAY_MS, 'بازه خیلی بلند است.');
export type CalendarRange = z.infer<typeof CalendarRange>;

const LONGEST_DAYS = 31;

export const CalendarEventRequest = z
  .object({
    title: z
      .string('عنوان رویداد را بنویس.')
      .trim()
      .min(1, 'عنوان رویداد را بنویس.')
      .max(300, 'عنوان رویداد خیلی بلند است.'),
    subjectName: z.string().trim().max(300, 'نام درس خیلی بلند است.').optional(),
    startAt: Instant,
    endAt: Instant,
    isAllDay: z.boolean(),
    activityType: z.enum(actTypes, 'نوع فعالیت درست نیست.').optional(),
    notes: z.string().trim().max(5000, 'یادداشت خیلی بلند است.').optional(),
    reminderMinutes: z.literal(
      remindOpts.map(({ value }) => value),
      'زمان یادآور درست نیست.',
    ),
    color: z.string().regex(/^#[\da-f]{6}$/i, 'رنگ درست نیست.'),
  })
  .refine(({ startAt, endAt }) => endAt > startAt, {
    path: ['endAt'],
    message: 'پایان باید بعد از شروع باشد.',
  })
  .refine(({ startAt, endAt }) => endAt.getTime() - startAt.getTime() <= LONGEST_DAYS * DAY_MS, {
    path: ['endAt'],
    message: 'رویداد نمی‌تواند بیشتر از یک ماه طول بکشد.',
  });
export type CalendarEventRequest = z.infer<typeof CalendarEventRequest>;

/** Something at a time: an own event, or study that the server places there. */
export interface CalendarEvent {
  id: string;
  title: string;
  subjectName?: string | null;
  startAt: string;
  endAt: string;
  isAllDay: boolean;
  activityType?: string | null;
  notes?: string | null;
  /** 0 for none. */
  reminderMinutes: number;
  color?: string | null;
  /** Only events can be changed. */
  sourceType: 'event' | 'session' | 'activity';
}

export interface CalendarEndpoints {
  /** What begins in the range, the earliest first. */
  'GET /calendar/events': { query: CalendarRange; reply: CalendarEvent[] };
  'POST /calendar/events': { body: CalendarEventRequest; reply: CalendarEvent };
  /** Replaces the event as a whole. */
  'PUT /calendar/events/:id': { body: CalendarEventRequest; reply: CalendarEvent };
  'DELETE /calendar/events/:id': { reply: void };
}
