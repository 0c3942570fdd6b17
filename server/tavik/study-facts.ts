/*
 * Gathers one student's figures into a single object from which the coach's answers, exams and
 * suggestions are made. collectFacts runs its reads side by side and then reshapes the rows:
 * seconds become minutes, long lists are cut, and events are placed on the Tehran calendar. The
 * object also carries history functions that query the database when called, so older periods are
 * read just when a question needs them. Callers pass the current time in, which keeps the day keys
 * and the periods tied to one moment.
 */
import { foldPersianText } from '#contract/rules/persian-text';
import { gradeNames } from '#contract/rules/school';
import { type DayRange, tehranClock, tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { Todo } from '#contract/planning';
import type { TavikExamSummary } from '#contract/tavik';
import { listComingEvents } from '../calendar/events';
import type { Query } from '../core/database';
import { SlotsWithRest } from '../core/slots';
import { findUser } from '../identity/users';
import {
  countCardAnswers,
  findCardMemory,
  listDueDecks,
  type CardAnswers,
  type CardMemory,
  type DueDeck,
} from '../knowledge/decks';
import { listMistakes } from '../knowledge/mistakes';
import { type DoneTodos, findDoneTodos, listTodos } from '../planning/todos';
import { studyPreferencesOf } from '../profile/study-preferences';
import { listSubjectDays, listSubjectHours, type SubjectDay, type SubjectHour } from '../study/history';
import { findSittingLengths, listSubjectProgress, type SittingLengths } from '../study/progress';
import type { SubjectProgress } from '../study/progress';
import { findProgress, findTodayStats, listStudyDays } from '../study/totals';
import { listExams } from './exams';

/** The figures of a period are those of the last so many days. */
export const FACT_DAYS = 30;
const COMING_DAYS = 120;
const MAX_ENTRIES = 30;
/**
 * The size of the single page that history.exams asks for; there is no second page, so a look back
 * covers at most 200 exams.
 */
const MAX_EXAMS = 200;

/**
 * Shared by the whole module and keyed by user id, so that look-backs from separate requests of
 * one student go through the same slots.
 */
const histories = new SlotsWithRest();

export interface ComingEvent {
  title: string;
  subjectName: string | null;
  /** As yyyy-mm-dd; today for what has begun already. */
  day: string;
  /** When it begins, as 09:05; null for what lasts all day or has begun already. */
  time: string | null;
  /**
   * Judged by the words of the title alone.
   */
  isExam: boolean;
}

/** What the coach knows of a student: their own study, and neither name nor phone number. */
export interface StudyFacts {
  /** The Tehran day, as yyyy-mm-dd. */
  today: string;
  /** What the student's school years lead to, such as "تجربی". */
  track: string | null;
  /** From 1 to 12; null after school, and where the student gave none. */
  schoolYear: number | null;
  dailyGoalMinutes: number;
  todayMinutes: number;
  /** Since Saturday. */
  weekMinutes: number;
  /** Of all time. */
  totalMinutes: number;
  streak: number;
  level: number;
  xp: number;
  /** Days with study, the latest last. */
  days: { day: string; minutes: number }[];
  subjects: SubjectProgress[];
  sittings: SittingLengths;
  /** Open ones: what is overdue or due soonest comes first. */
  todos: Pick<Todo, 'title' | 'dueDate' | 'priority'>[];
  events: ComingEvent[];
  decks: DueDeck[];
  mistakes: { subject: string; topic: string; note: string | null }[];
  /** Looks further back. */
  history: {
    days(range: DayRange): Promise<readonly SubjectDay[]>;
    hours(range: DayRange): Promise<readonly SubjectHour[]>;
    doneTodos(range: DayRange): Promise<DoneTodos>;
    cards(): Promise<CardMemory>;
    cardAnswers(range: DayRange): Promise<CardAnswers>;
    /** The coach's own, the latest first. */
    exams(): Promise<readonly Pick<TavikExamSummary, 'title' | 'questionCount' | 'bestScore'>[]>;
  };
}

/** What the first suggestions are made of. */
export type StarterFacts = Pick<StudyFacts, 'today' | 'subjects' | 'decks'>;

/**
 * Relies on gradeNames being in school order: the third name has index 2 and gives year 3. A
 * missing or unknown grade gives -1 + 1 = 0, which becomes null, as does any name after the
 * twelfth.
 */
function schoolYearOf(grade?: string | null): number | null {
  const year = gradeNames.findIndex(name => name === grade) + 1;
  return year >= 1 && year <= 12 ? year : null;
}

/**
 * Makes the same two calls as collectFacts, with the same arguments, so suggestions agree with the
 * full facts without the cost of the other reads.
 */
export async function collectStarterFacts(sql: Query, userId: string, now: Date): Promise<StarterFacts> {
  const [subjects, decks] = await Promise.all([
    listSubjectProgress(sql, userId, FACT_DAYS, now),
    listDueDecks(sql, userId, MAX_ENTRIES, now),
  ]);
  return { today: tehranDayKey(now), subjects, decks };
}

export async function collectFacts(sql: Query, userId: string, now: Date): Promise<StudyFacts> {
  const today = tehranDayKey(now);
  // Names and promises are matched by position, so a read must be added at the same place in both
  // lists. If one read fails the whole call rejects; there are no partial facts. The study days
  // start at 1 - 30 = -29 days from now: on 2026-03-11 that is 2026-02-10, which makes 30 days
  // with both ends counted.
  const [progress, stats, preferences, days, subjects, sittings, todos, events, decks, mistakes, user] =
    await Promise.all([
      findProgress(sql, userId, now),
      findTodayStats(sql, userId, now),
      studyPreferencesOf(sql, userId),
      listStudyDays(sql, userId, { from: tehranDayKeyPlus(now, 1 - FACT_DAYS), to: today }),
      listSubjectProgress(sql, userId, FACT_DAYS, now),
      findSittingLengths(sql, userId, FACT_DAYS, now),
      listTodos(sql, userId, { completed: false }),
      listComingEvents(sql, userId, { days: COMING_DAYS, limit: MAX_ENTRIES }, now),
      listDueDecks(sql, userId, MAX_ENTRIES, now),
      listMistakes(sql, userId),
      findUser(sql, userId),
    ]);
  return {
    today,
    track: user.field ?? null,
    schoolYear: schoolYearOf(user.grade),
    dailyGoalMinutes: preferences.dailyGoalMinutes,
    todayMinutes: Math.floor(stats.todaySeconds / 60),
    weekMinutes: Math.floor(stats.weekSeconds / 60),
    totalMinutes: progress.totalStudyMinutes,
    streak: progress.streak,
    level: progress.level,
    xp: progress.totalXp,
    days: days.filter(({ minutes }) => minutes > 0).map(({ day, minutes }) => ({ day, minutes })),
    subjects: [...subjects],
    sittings,
    todos: todos
      .map(({ title, dueDate, priority }) => ({ title, dueDate, priority }))
      .sort((one, other) => ((one.dueDate ?? '9') < (other.dueDate ?? '9') ? -1 : 1))
      .slice(0, MAX_ENTRIES),
    events: events.map(({ title, subjectName, startAt, isAllDay }) => {
      // Day keys compare correctly as text because the year comes first. With today at 2026-03-11,
      // an event begun on 2026-03-10 gets today's key and no time; one begun earlier today keeps
      // its day and loses only the time. The exam words are sought in the folded title, so a word
      // added to the pattern must be spelled as foldPersianText leaves it.
      const start = new Date(startAt);
      const day = tehranDayKey(start);
      return {
        title,
        subjectName: subjectName ?? null,
        day: day < today ? today : day,
        time: isAllDay || start < now ? null : tehranClock(start),
        isExam: /امتحان|آزمون|کنکور|کوییز|کوئیز/.test(foldPersianText(title)),
      };
    }),
    decks: [...decks],
    mistakes: mistakes
      .slice(0, MAX_ENTRIES)
      .map(({ subject, topic, note }) => ({ subject, topic, note: note?.slice(0, 300) ?? null })),
    history: {
      // These functions keep the sql and userId given to collectFacts, so a caller chooses the
      // range but not the student, and sql must still be usable when they are called. Subject
      // days, hours and card memory wait for a slot; the other look-backs go straight to the
      // database.
      days: range => histories.run(userId, () => listSubjectDays(sql, userId, range)),
      hours: range => histories.run(userId, () => listSubjectHours(sql, userId, range)),
      doneTodos: range => findDoneTodos(sql, userId, range),
      cards: () => histories.run(userId, () => findCardMemory(sql, userId)),
      cardAnswers: range => countCardAnswers(sql, userId, range),
      exams: async () => (await listExams(sql, userId, { page: 1, pageSize: MAX_EXAMS })).items,
    },
  };
}
