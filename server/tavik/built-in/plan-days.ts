import { formatMinutesText } from '#contract/rules/minutes-text';
import { dayPlus, daysBetween, dayText, fa, numbered, paragraphs, table, weekdayOf } from './words';

/** A plan that nobody would read to its end helps nobody. */
export const LONGEST_PLAN = 14;

const LEARN = 'یادگیری';
const REVISE = 'مرور سبک';
const steps = [LEARN, 'تست', 'رفع اشکال', REVISE];
/** Where the student has no time for study. */
const FREE = 'آزاد، یا مرور کوتاه';

/** By how much of the time until the exam has passed. */
function stepOf(share: number): string {
  if (share < 0.5) return steps[0]!;
  return steps[share < 0.8 ? 1 : 2]!;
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
 * The days of a plan for exams, the next one first, and for other subjects besides. They take turns: the nearer the
 * exam, the more often. On the eve of an exam there is only its own subject, and after it that subject is done.
 */
export function plannedDays(exams: ExamToPrepare[], others: string[], frame: PlanFrame): PlannedDay[] {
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
      const times = exam?.subjects.filter(each => each === name).length;
      if (exam) return [{ name, weight: times! / daysBetween(day, exam.day) }];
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
    return { day, held, subjects, task: eveOf.length ? REVISE : stepOf(i / Math.max(1, until - 1)) };
  });
}

/** Short enough for the screen of a phone. */
export function planTable(days: PlannedDay[]): string {
  const isForOne = new Set(days.flatMap(({ subjects }) => subjects)).size === 1;
  const parts = isForOne ? days.filter(({ task }) => task === LEARN) : [];
  const rows = days.map(each => {
    const { day, held, subjects, task } = each;
    const part = parts.indexOf(each) + 1;
    const isPart = part > 0 && parts.length > 1;
    const study = `${task}${isPart ? `، بخش ${fa(part)} از ${fa(parts.length)}` : ''}`;
    return [
      dayText(day),
      [...held, subjects.length ? `${subjects.join(' و ')}: ${study}` : study].join('، بعد '),
    ];
  });
  return table(['روز', 'کار'], rows);
}

/** In steps of five minutes. */
export const timeText = (minutes: number) => formatMinutesText(5 * Math.floor(minutes / 5));

/** In minutes: who studies longer at a time gets tired. */
const SITTING = 60;

/** One day of a plan, with the time for each subject. A long day has several steps of it. */
export function onlyDay(
  { day, held, subjects, task }: PlannedDay,
  minutes: number,
  timeOfDay: string | null,
): string {
  const count = Math.min(steps.length, Math.max(1, Math.round(minutes / subjects.length / SITTING)));
  const first = Math.min(steps.indexOf(task), steps.length - count);
  const each = timeText(minutes / subjects.length / count);
  const sittings = steps
    .slice(first, first + count)
    .flatMap(step => subjects.map(name => `${name}، ${each}: ${step}`));
  return paragraphs(
    held.length > 0 && `${dayText(day)} ${held.join(' و ')} داری. بعدش سبک بخوان.`,
    subjects.length
      ? paragraphs(`${dayText(day)} به این ترتیب پیش برو:`, numbered(sittings))
      : `${dayText(day)}: ${task}.`,
    timeOfDay
      ? `${timeOfDay} شروع کن و بین آن‌ها ده دقیقه استراحت کن.`
      : sittings.length > 2 && 'بین آن‌ها ده دقیقه استراحت کن و وسط روز یک ساعت.',
  );
}
