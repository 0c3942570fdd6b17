import { formatMinutesText } from '#contract/rules/minutes-text';
import { counts, numberOf } from './question-day';
import { dayPlus, daysBetween, dayText, fa, numbered, paragraphs, table, weekdayOf } from './words';

/** A plan that nobody would read to its end helps nobody. */
export const LONGEST_PLAN = 14;

const LEARN = 'یادگیری';
const REVISE = 'مرور سبک';
const steps = [LEARN, 'تست', 'رفع اشکال', REVISE];
/** Where the student has no time for study. */
const FREE = 'آزاد، یا مرور کوتاه';

/** By how much of the time until the exam has passed. */
const stepOf = (share: number) => steps[share < 0.5 ? 0 : share < 0.8 ? 1 : 2]!;

interface PlannedDay {
  day: string;
  /** The titles of exams held on it. */
  held: string[];
  subjects: string[];
  task: string;
}

interface PlanFrame {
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
  // Of those that have waited as long, the first comes first.
  const due = (name: string) => Math.round(100 * turns.get(name)!);
  const before: string[] = [];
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
      .sort((one, other) => due(other) - due(one))
      .slice(0, atOnce);
    const subjects = eveOf.length ? [...new Set(eveOf)] : next;
    for (const name of subjects) turns.set(name, turns.get(name)! - 1);
    const timesBefore = before.filter(name => name === subjects[0]).length;
    before.push(...subjects);
    const step = coming[0]
      ? stepOf(i / Math.max(1, daysBetween(today, coming[0].day) - 1))
      : steps[Math.min(timesBefore, 2)]!;
    return { day, held, subjects, task: eveOf.length ? REVISE : step };
  });
}

const ordinals: Record<string, number> = { اول: 1, دوم: 2, سوم: 3, چهارم: 4, پنجم: 5 };
const number = `(?:\\d{1,2}|${Object.keys({ ...ordinals, ...counts }).join('|')})`;
const several = `${number}(?: (?:و|تا)(?: فصل| درس)? ${number})*`;
const known = '(?: رو?| را)? (?:بلدم|خوند|تموم)';
/** "فصل ۱ و ۲", "تا آخر درس ۴", or "۳ درس اولشه" */
const chapters = new RegExp(
  `(?:^| )(?:(تا (?:\\S+ )?)?(فصل|درس) (${several})[هم]?|(${number}) ?(?:تا ?)?(فصل|درس)[هش]*(?! دار| اخر))(?= |$)(?! (?:ساعت|دقیقه|روز))(${known})?`,
  'g',
);
export const namesChapters = (folded: string) => folded.search(chapters) >= 0;
/** Those that an exam is about, but for those that are known already. */
export function chaptersIn(folded: string): string[] {
  const found = [...folded.matchAll(chapters)].map(([, until, name, list, count, counted, isKnown]) => {
    const named = (list ?? count)!.split(' ').map(word => ordinals[word] ?? numberOf(word));
    const numbers = named.filter(each => each > 0);
    const first = until || count ? 1 : numbers[0]!;
    const isRange = until || count || / تا /.test(list!);
    const all = isRange ? Array.from({ length: numbers.at(-1)! - first + 1 }, (_, i) => first + i) : numbers;
    return { names: all.map(each => `${name ?? counted} ${fa(each)}`), isKnown };
  });
  const done = found.flatMap(({ names, isKnown }) => (isKnown ? names : []));
  return [...new Set(found.flatMap(({ names }) => names))].filter(name => !done.includes(name));
}

/** Nobody reads more of them in a row of the table. */
export const MOST_NAMED = 3;

/** Short enough for the screen of a phone. */
export function planTable(days: PlannedDay[], named: string[]): string {
  const isForOne = new Set(days.flatMap(({ subjects }) => subjects)).size === 1;
  const learning = isForOne ? days.filter(({ task }) => task === LEARN) : [];
  const parts = learning.map((_, i) => {
    const [from, to] = [i, i + 1].map(part => Math.floor((part * named.length) / learning.length));
    const own = named.slice(from, Math.max(to!, from! + 1));
    if (own.length) return own.length > 2 ? `از ${own[0]} تا ${own.at(-1)}` : own.join(' و ');
    return learning.length > 1 && `بخش ${fa(i + 1)} از ${fa(learning.length)}`;
  });
  const rows = days.map(each => {
    const { day, held, subjects, task } = each;
    const study = [task, parts[learning.indexOf(each)]].filter(Boolean).join('، ');
    const names = subjects.length > MOST_NAMED ? 'همه‌ی درس‌ها' : subjects.join(' و ');
    return [dayText(day), [...held, names ? `${names}: ${study}` : study].join('، بعد ')];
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
