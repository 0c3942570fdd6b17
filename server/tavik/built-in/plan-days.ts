import { formatMinutesText } from '#contract/rules/minutes-text';
import { dayPlus, daysBetween, dayText, fa, numbered, paragraphs, table, weekdayOf } from './words';

/** A plan that nobody would read to its end helps nobody. */
export const LONGEST_PLAN = 14;

const LEARN = 'یادگیری';
const REVISE = 'مرور سبک';
/** Where the student has no time for study. */
const FREE = 'آزاد، یا مرور کوتاه';

/** By how much of the time until the exam has passed. */
function stepOf(share: number): string {
  if (share < 0.5) return LEARN;
  return share < 0.8 ? 'تست' : 'رفع اشکال';
}

export interface PlannedDay {
  day: string;
  /** The titles of exams held on it. */
  held: string[];
  subjects: string[];
  task: string;
}

export interface PlanFrame {
  today: string;
  /** In days. */
  length: number;
  /** So many subjects a day. */
  atOnce: number;
  /** Weekdays without study, from Sunday on. */
  busy: number[];
}

export interface ExamToPrepare {
  title: string;
  day: string;
  subjects: string[];
}

/**
 * The days of a plan for several exams, the next one first, and for other subjects besides. They take turns: the nearer
 * the exam, the more often. On the eve of an exam there is only its own subject, and after it that subject is done.
 */
export function daysForAll(exams: ExamToPrepare[], others: string[], frame: PlanFrame): PlannedDay[] {
  const { today, length, atOnce, busy } = frame;
  const ofExams = exams.flatMap(({ subjects }) => subjects);
  const turns = new Map([...ofExams, ...others].map(name => [name, 0]));
  return Array.from({ length }, (_, i) => {
    const day = dayPlus(today, i);
    const held = exams.filter(exam => exam.day === day).map(({ title }) => title);
    if (busy.includes(weekdayOf(day))) return { day, held, subjects: [], task: FREE };
    const coming = exams.filter(exam => exam.day > day);
    const eveOf = coming.filter(exam => exam.day === dayPlus(day, 1)).flatMap(({ subjects }) => subjects);
    const weights = [...turns.keys()].flatMap(name => {
      const exam = coming.find(({ subjects }) => subjects.includes(name));
      if (exam) return [{ name, weight: 1 / daysBetween(day, exam.day) }];
      return ofExams.includes(name) ? [] : [{ name, weight: 1 / (2 * LONGEST_PLAN) }];
    });
    const sum = weights.reduce((total, { weight }) => total + weight, 0);
    for (const { name, weight } of weights) {
      turns.set(name, turns.get(name)! + Math.min(1, (atOnce * weight) / sum));
    }
    const next = weights
      .map(({ name }) => name)
      .sort((one, other) => turns.get(other)! - turns.get(one)!)
      .slice(0, atOnce);
    const subjects = eveOf.length ? [...new Set(eveOf)] : next;
    for (const name of subjects) turns.set(name, turns.get(name)! - 1);
    const until = coming[0] ? daysBetween(today, coming[0].day) : length;
    return { day, held, subjects, task: eveOf.length ? REVISE : stepOf(i / until) };
  });
}

/** The days until one exam, the last of which is for revising. */
export function daysForOne(subjects: string[], { today, length, atOnce, busy }: PlanFrame): PlannedDay[] {
  const days = Array.from({ length }, (_, i) => dayPlus(today, i));
  const free = days.filter(day => !busy.includes(weekdayOf(day)));
  const steps = free.slice(1).map((_, i) => stepOf(i / (free.length - 1)));
  const parts = steps.filter(step => step === LEARN).length;
  return days.map(day => {
    const i = free.indexOf(day);
    const step = steps[i];
    if (!step) return { day, held: [], subjects: [], task: i < 0 ? FREE : `${REVISE} خلاصه‌ها و اشتباه‌ها` };
    const isPart = subjects.length === 1 && step === LEARN && parts > 1 && length <= LONGEST_PLAN;
    const inTurn = Array.from(
      { length: Math.min(atOnce, subjects.length) },
      (_, place) => subjects[(i * atOnce + place) % subjects.length]!,
    );
    const task = isPart ? `${step}، بخش ${fa(i + 1)} از ${fa(parts)}` : step;
    return { day, held: [], subjects: [...new Set(inTurn)], task };
  });
}

/** Short enough for the screen of a phone. */
export const planTable = (days: PlannedDay[]) =>
  table(
    ['روز', 'کار'],
    days.map(({ day, held, subjects, task }) => {
      const study = subjects.length ? `${subjects.join(' و ')}: ${task}` : task;
      return [dayText(day), [...held, study].join('، بعد ')];
    }),
  );

/** In steps of five minutes. */
export const timeText = (minutes: number) => formatMinutesText(5 * Math.floor(minutes / 5));

/** One day of a plan, with the time for each subject. */
export function onlyDay({ day, held, subjects, task }: PlannedDay, minutes: number): string {
  const each = timeText(minutes / subjects.length);
  const lines = subjects.map(name => (task === REVISE ? `${name}: ${task}` : `${name}، ${each}: ${task}`));
  return paragraphs(
    held.length > 0 && `${dayText(day)} ${held.join(' و ')} داری. بعدش سبک بخوان.`,
    subjects.length
      ? paragraphs(`${dayText(day)} به این ترتیب پیش برو:`, numbered(lines))
      : `${dayText(day)}: ${task}.`,
  );
}
