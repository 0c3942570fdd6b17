import * as z from 'zod';
import { Instant } from './instant';
import { MAX_NOTE_LENGTH, MAX_SUBJECT_LENGTH, MAX_TEST_COUNT } from './rules/activity';

const text = (length: number, message: string) => z.string().trim().max(length, message);
const subjectName = text(MAX_SUBJECT_LENGTH, 'نام درس خیلی بلند است.');
const notes = text(MAX_NOTE_LENGTH, 'یادداشت خیلی بلند است.');
const testCount = z
  .int('عدد کامل و مثبت وارد کنید.')
  .min(0, 'عدد کامل و مثبت وارد کنید.')
  .max(MAX_TEST_COUNT, 'تعداد تست‌ها خیلی زیاد است.');

/** A stretch of study within one Tehran day. */
export const ActivityRequest = z
  .object({
    subjectName: subjectName.optional(),
    activityType: z.enum(['learning', 'test', 'review', 'summary', 'exam'], 'نوع فعالیت درست نیست.'),
    notes: notes.optional(),
    totalTests: testCount.optional(),
    correctTests: testCount.optional(),
    durationMinutes: z.int('مدت درست نیست.').min(1, 'مدت دست‌کم یک دقیقه است.'),
    /** The Tehran day of the start. */
    date: z.iso.date('تاریخ درست نیست.'),
    startedAt: Instant,
    endedAt: Instant,
    /** Absent for an entry by hand. */
    source: z.union([z.literal(0), z.literal(1)]).optional(),
    /** When the timer ran, in epoch milliseconds, if it was paused in between. */
    runs: z
      .array(z.object({ start: z.number(), end: z.number() }))
      .max(1000)
      .optional(),
  })
  .refine(({ totalTests = 0, correctTests = 0 }) => correctTests <= totalTests, {
    path: ['correctTests'],
    message: 'تعداد درست نمی‌تواند از کل تست‌ها بیشتر باشد.',
  });
export type ActivityRequest = z.input<typeof ActivityRequest>;
export type NewActivity = z.output<typeof ActivityRequest>;

export interface Activity extends Omit<ActivityRequest, 'startedAt' | 'endedAt' | 'runs'> {
  id: string;
  startedAt?: string;
  endedAt?: string;
}

export interface StoredActivity {
  id: string;
  /** Less than was sent where a timer ran beside study that is logged already: only the rest is stored. */
  durationMinutes: number;
}

export const ActivityQuery = z.object({ date: z.iso.date() });

/** A session that the server times from its first second. */
export interface StudySession {
  id: string;
  subjectName?: string;
  startedAt: string;
  durationSeconds: number;
  xpEarned: number;
}

export interface OpenSession extends StudySession {
  /** It belongs to a stay in a study room, which ends it. */
  isInRoom: boolean;
}

export const SessionStart = z
  .object({
    subjectId: z.string().max(64).optional(),
    subjectName: subjectName.optional(),
    /** The study room in which it takes place. */
    roomId: z.uuid().optional(),
    /** Studied already, while the server could not be reached. */
    secondsBefore: z.number().min(0).optional(),
  })
  .default({});
export type SessionStart = z.infer<typeof SessionStart>;

export const SessionEnd = z
  .object({
    notes: notes.optional(),
    /** Without the pauses. Where it is absent the server's clock decides. */
    activeSeconds: z.number().min(0).optional(),
  })
  .default({});
export type SessionEnd = z.infer<typeof SessionEnd>;

export const SessionQuery = z.object({
  page: z.coerce.number().int().min(1).max(10_000).default(1),
  pageSize: z.coerce.number().int().min(1).max(100).default(20),
});

export interface StudySessionPage {
  items: StudySession[];
}

export interface TodayStats {
  /** Without the open session. */
  todaySeconds: number;
  /** Since Saturday. */
  weekSeconds: number;
  todayXp: number;
  streak: number;
  /** Of today, by timer and by hand. */
  totalSessions: number;
  activeSession: OpenSession | null;
}

/** By the Gregorian calendar. */
export const CalendarQuery = z.object({
  year: z.coerce.number().int().min(1900).max(2200),
  month: z.coerce.number().int().min(1).max(12),
});

export interface StudyCalendarMonth {
  /** From the first of the month to its last day, or to today. */
  days: { day: number; totalMinutes: number }[];
  todayDay: number;
}

export interface FocusTrack {
  id: string;
  title: string;
  streamUrl: string;
  artist?: string;
}

export interface StudyEndpoints {
  /** Those of one Tehran day. */
  'GET /study/activities': { query: { date: string }; reply: Activity[] };
  'POST /study/activities': { body: ActivityRequest; reply: StoredActivity };
  'PUT /study/activities/:id': { body: ActivityRequest; reply: void };
  'DELETE /study/activities/:id': { reply: void };

  /** The newest first. */
  'GET /study/sessions': { query: { page?: number; pageSize?: number }; reply: StudySessionPage };
  'POST /study/sessions/start': { body: SessionStart; reply: StudySession };
  'PUT /study/sessions/:id/end': { body: SessionEnd; reply: StudySession };

  'GET /study/stats/today': { reply: TodayStats };
  'GET /study/calendar': { query: { year: number; month: number }; reply: StudyCalendarMonth };
  'GET /study/focus-tracks': { reply: FocusTrack[] };
}
