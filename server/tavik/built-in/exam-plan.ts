import { formatMinutesText } from '#contract/rules/minutes-text';
import type { ComingEvent, StudyFacts } from '../study-facts';
import { fold, type Question } from './question';
import { dayPlus, daysBetween, dayText, fa, paragraphs, quote, table, untilText } from './words';

/** A plan that nobody would read to its end helps nobody. */
const LONGEST_PLAN = 14;
const SUPPOSED_DAYS = 7;

/** The usual minutes of a day with study, in steps of five; null where there is too little to tell. */
export function usualMinutes({ days }: StudyFacts): number | null {
  if (days.length < 3) return null;
  const sum = days.reduce((total, { minutes }) => total + minutes, 0);
  return Math.max(15, 5 * Math.round(sum / days.length / 5));
}

function findExam({ subject }: Question, { events }: StudyFacts): ComingEvent | undefined {
  const exams = events.filter(({ isExam }) => isExam);
  if (!subject) return exams[0];
  return exams.find(({ title, subjectName }) => fold(`${subjectName ?? ''}${title}`).includes(fold(subject)));
}

/** Weak and neglected subjects come first. */
export function subjectsToRevise({ subjects }: StudyFacts): string[] {
  const score = ({ tests, correctTests }: StudyFacts['subjects'][number]) =>
    tests >= 5 ? correctTests / tests : 0.7;
  return [...subjects]
    .sort((one, other) => score(one) - score(other) || (one.lastDay < other.lastDay ? -1 : 1))
    .map(({ subjectName }) => subjectName);
}

export function examPlan(question: Question, facts: StudyFacts): string {
  const exam = findExam(question, facts);
  const left = exam ? daysBetween(facts.today, exam.day) : SUPPOSED_DAYS;
  const opening = exam
    ? `${quote(exam.title)} ${untilText(left)} است${left > 0 ? ` (${dayText(exam.day)})` : ''}.`
    : `در تقویمت امتحان${question.subject ? ` ${question.subject}` : 'ی'} پیدا نکردم، پس فرض کردم ${fa(SUPPOSED_DAYS)} روز وقت داری. تاریخش را در [تقویم](/calendar) بنویس تا برنامه دقیق شود.`;
  if (left <= 0) {
    return paragraphs(
      opening,
      'امروز درس تازه شروع نکن: خلاصه‌ها و اشتباه‌های قبلی‌ات را مرور کن و زود بخواب.',
    );
  }

  const usual = usualMinutes(facts);
  const minutes = usual ?? facts.dailyGoalMinutes;
  const basis = usual
    ? `روزهایی که درس می‌خوانی معمولاً ${formatMinutesText(usual)} می‌خوانی؛ برنامه را روی همین چیدم.`
    : `هنوز داده‌ی کمی از تو دارم، پس هدف روزانه‌ات (${formatMinutesText(minutes)}) را مبنا گذاشتم.`;
  const subject = exam?.subjectName ?? question.subject;
  const subjects = subject ? [subject] : subjectsToRevise(facts).slice(0, 4);
  const shown = Math.min(left, LONGEST_PLAN);
  const rows = Array.from({ length: shown }, (_, i) => {
    const name = subjects.length > 1 ? `${subjects[i % subjects.length]}: ` : '';
    const isLast = i === left - 1;
    const task = isLast ? 'مرور خلاصه‌ها و اشتباه‌ها' : name + stepOf(i / Math.max(1, left - 1));
    const time = isLast ? Math.max(15, 5 * Math.round(minutes / 10)) : minutes;
    return [dayText(dayPlus(facts.today, i)), task, formatMinutesText(time)];
  });
  return paragraphs(
    opening,
    basis,
    table(['روز', 'کار', 'زمان'], rows),
    left > shown &&
      `این برنامه‌ی ${fa(shown)} روز اول است. بعدش دوباره بپرس تا ادامه‌اش را از روی پیشرفتت بچینم.`,
  );
}

/** By how much of the time until the exam has passed. */
function stepOf(share: number): string {
  if (share < 0.5) return 'یادگیری و خلاصه';
  return share < 0.8 ? 'تست زمان‌دار' : 'رفع اشکال تست‌ها';
}
