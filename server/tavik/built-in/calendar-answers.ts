// Tasks, events and exams, past and to come.
import type { DayRange } from '#contract/rules/tehran-day';
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { ComingEvent, StudyFacts } from '../study-facts';
import { examPlan, findExams, isEntranceExam } from './exam-plan';
import { subjectsToRevise } from './usual-study';
import type { Question } from './question';
import { daysUntilDate, minutesNamed } from './question-day';
import { LAST_YEAR } from './school-subjects';
import { ALL_TIME } from './spans';
import { fold } from './spoken-text';
import { bullets, dayPlus, daysBetween, dayText, fa, paragraphs, quote, untilText, weekdayOf } from './words';

/** What was done in the days that are named. */
export async function doneTasks({ spans: [span] }: Question, facts: StudyFacts): Promise<string> {
  // Without a named span the answer covers all time. `count` is the full number while `titles` may
  // hold fewer: with 12 done and 5 titles, a last paragraph says that these are the latest 5.
  const { todos, today, history } = facts;
  const days = span ?? ALL_TIME(today);
  const { count, titles } = await history.doneTodos(days);
  const left = todos.length ? `${fa(todos.length)} کار باز` : 'کار بازی';
  return paragraphs(
    `${days.name} ${count ? `**${fa(count)} کار** انجام داده‌ای` : 'کاری را انجام‌شده علامت نزده‌ای'} و ${left} در [برنامه‌ریزی](/planning) ${todos.length ? 'داری' : 'نداری'}.`,
    titles.length > 0 && bullets(titles.map(quote)),
    count > titles.length && `این‌ها ${fa(titles.length)} تای آخرند.`,
  );
}

/**
 * Gives false for an empty list. agenda passes that to paragraphs like its other optional parts,
 * and lateTasks puts its own sentence in its place. Only the first eight tasks are shown, in the
 * order they come.
 */
const openTasks = (todos: StudyFacts['todos'], today: string) =>
  todos.length > 0 &&
  paragraphs(
    '**کارهای باز**',
    bullets(
      todos.slice(0, 8).map(({ title, dueDate }) => {
        if (!dueDate) return quote(title);
        // Negative once the due day has passed: due on the 10th and asked on the 13th gives -3,
        // told as 3 days late. Due today gives 0 and goes to untilText.
        const left = daysBetween(today, dueDate);
        return `${quote(title)}: ${left < 0 ? `${fa(-left)} روز از موعدش گذشته` : untilText(left)}`;
      }),
    ),
  );

export function lateTasks(_: Question, { todos, today }: StudyFacts): string {
  // Days are compared as text, which needs the yyyy-mm-dd form. A task due today is not late yet,
  // and one without a due date is left out.
  const late = todos.filter(({ dueDate }) => dueDate && dueDate < today);
  return openTasks(late, today) || 'کار عقب‌افتاده‌ای نداری.';
}

/** What the student does alone: "بزارش واسه فردا یه ساعت", "اولیشو بنداز فردا" */
export function changeOfTasks({ subject, folded, planDay }: Question): string {
  if (!subject) {
    return 'خودم نمی‌توانم کارهایت را عوض کنم؛ در [برنامه‌ریزی](/planning) تیکش بزن، یا حذفش کن و با تاریخ تازه دوباره بنویس.';
  }
  const minutes = minutesNamed(folded);
  const task = minutes ? `${subject}، ${formatMinutesText(minutes)}` : subject;
  // Compared with null because a planDay of 0 is today and must still be named.
  return `خودم نمی‌توانم در برنامه‌ات چیزی بنویسم؛ ${quote(task)} را${planDay === null ? '' : ` برای ${untilText(planDay)}`} در [برنامه‌ریزی](/planning) اضافه کن.`;
}

export function dateOf({ folded, planDay }: Question, { today }: StudyFacts): string {
  // The planned day goes first, then a date found in the text, then today. `??` lets a planDay of
  // 0 stand, where `||` would go on to look for a date.
  const days = planDay ?? daysUntilDate(folded, today) ?? 0;
  return `${untilText(days)} ${dayText(dayPlus(today, days))} است.`;
}

/** The coming days that a question is about; null where it names none. */
function daysAhead({ folded, planDay }: Question, today: string): DayRange | null {
  const day = planDay === null ? null : dayPlus(today, planDay);
  if (day) return { from: day, to: day };
  // Days left until Friday, which closes the week: 0 when weekdayOf gives 5, and 6 when it gives
  // 6, the day after.
  const friday = dayPlus(today, (12 - weekdayOf(today)) % 7);
  // Days of this week that are already over stay out. Next week is the seven days after this
  // Friday, so on a Friday it begins tomorrow.
  if (/(?:^| )(?:این|همین) هفته/.test(folded)) return { from: today, to: friday };
  return /(?:^| )هفته (?:ی )?(?:بعد|دیگه|اینده)/.test(folded)
    ? { from: dayPlus(friday, 1), to: dayPlus(friday, 7) }
    : null;
}
const nameOf = ({ from, to }: DayRange, today: string) =>
  from < to ? 'آن هفته' : untilText(daysBetween(today, from));
/**
 * Without a range every day is in, even a missing one. With a range a missing day becomes '',
 * which sorts before any day and so falls outside.
 */
const isIn = (day: string | null | undefined, range: DayRange | null) =>
  !range || ((day ?? '') >= range.from && (day ?? '') <= range.to);

const eventText = ({ title, day, time }: ComingEvent, today: string) =>
  `${quote(title)}: ${untilText(daysBetween(today, day))}${time ? `، ساعت ${fa(time)}` : ''}`;

/** What is to be done, and what the calendar holds. Of days without anything it says so, and tells the rest. */
export function agenda(question: Question, facts: StudyFacts): string {
  const { todos, events, today } = facts;
  const range = daysAhead(question, today);
  // Without a range isIn accepts everything, so this is true only when there are no tasks and no
  // events at all.
  const isFree = ![...todos.map(({ dueDate }) => dueDate), ...events.map(({ day }) => day)].some(day =>
    isIn(day, range),
  );
  // Dropping the range when nothing lies in it makes the two filters below let everything through.
  // Asked about tomorrow with a single task due in five days, the student reads that tomorrow is
  // empty and then sees that task.
  const shown = isFree ? null : range;
  // Overdue tasks are listed whatever days were asked about. Tasks without a due date appear only
  // when no range is applied.
  const tasks = todos.filter(({ dueDate }) => isIn(dueDate, shown) || (dueDate && dueDate < today));
  const coming = events.filter(({ day }) => isIn(day, shown)).slice(0, 8);
  if (!todos.length && !events.length) {
    // A plan is made in place of the empty answer only if the student asked for one and has
    // subjects to revise; without a named day it is for today.
    const wantsPlan = /(?:^| )برنامه/.test(question.folded) && subjectsToRevise(facts).length > 0;
    return paragraphs(
      'کار بازی در [برنامه‌ریزی](/planning) و رویداد نزدیکی در [تقویم](/calendar) نداری.',
      wantsPlan
        ? examPlan({ ...question, planDay: question.planDay ?? 0 }, facts)
        : 'اگر بخواهی، برایت می‌چینم: بنویس «برای فردا برنامه بده».',
    );
  }
  return paragraphs(
    range && isFree && `برای ${nameOf(range, today)} چیزی ننوشته‌ای. بقیه این‌هاست:`,
    openTasks(tasks, today),
    coming.length > 0 && '**در تقویمت**',
    coming.length > 0 && bullets(coming.map(event => eventText(event, today))),
  );
}

/** Until the month in which it mostly is, of the student's last year at school. */
const untilEntranceExam = ({ today, schoolYear }: StudyFacts) =>
  daysUntilDate('تیر', today)! + 365 * (LAST_YEAR - (schoolYear ?? LAST_YEAR));

/**
 * With isAskedOn the entrance exam gets just the number of days, without the explanation. That
 * number grows by 365 for each school year the student is below LAST_YEAR; an unknown year counts
 * as the last one.
 */
const notInCalendar = ({ folded, isAskedOn }: Question, facts: StudyFacts) =>
  isEntranceExam(folded) && isAskedOn
    ? `حدود **${fa(untilEntranceExam(facts))} روز** تا اول تیر مانده.`
    : paragraphs(
        isEntranceExam(folded) &&
          `کنکور بیشتر سال‌ها در تیر است، پس حدود **${fa(untilEntranceExam(facts))} روز** دیگر؛ گاهی نوبتی هم زودتر دارد. تاریخ دقیقش را سازمان سنجش اعلام می‌کند.`,
        `${facts.events.some(({ isExam }) => isExam) ? 'این امتحان را' : 'هنوز امتحانی'} در [تقویم](/calendar) ننوشته‌ای. تاریخش را آنجا بنویس تا بگویم چند روز مانده، یا همین‌جا بگو چه درس‌هایی و کی تا برایش برنامه بچینم.`,
        !isEntranceExam(folded) &&
          'امتحان‌های مدرسه بیشتر در دی و خردادند و نهایی‌ها در خرداد؛ روز دقیقشان را از مدرسه‌ات بپرس.',
      );

const examList = (exams: ComingEvent[], today: string) =>
  bullets(
    exams.slice(0, 8).map(({ title, day, time }) => {
      const at = time ? `، ساعت ${fa(time)}` : '';
      return `${quote(title)}: **${untilText(daysBetween(today, day))}**، ${dayText(day)}${at}`;
    }),
  );

export function examDays(question: Question, facts: StudyFacts): string {
  const { today } = facts;
  const exams = findExams(question, facts);
  const range = daysAhead(question, today);
  const found = exams.filter(({ day }) => isIn(day, range));
  if (found.length) return examList(found, today);
  // `range` cannot be null here: without one isIn keeps every exam, so `found` would not have been
  // empty while `exams` is not.
  return exams.length
    ? paragraphs(
        `برای ${nameOf(range!, today)} امتحانی در [تقویم](/calendar) ننوشته‌ای. بعدی‌ها این‌هاست:`,
        examList(exams, today),
      )
    : notInCalendar(question, facts);
}

export function examsAfter(question: Question, facts: StudyFacts): string {
  const [named] = findExams(question, facts);
  if (!named) return notInCalendar(question, facts);
  // Looks through all exams in the calendar, not just those that match the question. Another exam
  // on the same day does not count as later.
  const later = facts.events.filter(({ isExam, day }) => isExam && day > named.day);
  return later.length ? examList(later, facts.today) : 'بعد از آن امتحانی در [تقویم](/calendar) ننوشته‌ای.';
}

/** How many days lie between exams: those of the subjects that are named, or else the next two. */
export function examGap(question: Question, facts: StudyFacts): string {
  const { subjects } = question;
  // Each subject is looked up as if the question had named it alone, and gives at most one exam. A
  // subject without an exam adds nothing.
  const ofSubjects = subjects.flatMap(subject =>
    findExams({ ...question, folded: fold(subject), subject }, facts).slice(0, 1),
  );
  // Sorted by day before two are taken, so of three named subjects the earliest two exams are
  // compared, and `days` below is not negative. filter and flatMap return new arrays, so the sort
  // leaves the facts untouched.
  const [one, other] = (subjects.length > 1 ? ofSubjects : facts.events.filter(({ isExam }) => isExam)).sort(
    (first, next) => (first.day < next.day ? -1 : 1),
  );
  if (!one || !other) return examDays(question, facts);
  // The days between exclude both exam days: exams on the 10th and the 13th are 3 apart, with 2
  // days between them. 1 means consecutive days, 0 the same day.
  const days = daysBetween(one.day, other.day);
  return `میان ${quote(one.title)} (${dayText(one.day)}) و ${quote(other.title)} (${dayText(other.day)}) ${
    days > 1
      ? `**${fa(days - 1)} روز** فاصله است`
      : days
        ? 'هیچ روزی فاصله نیست'
        : 'فاصله‌ای نیست: هر دو در یک روزند'
  }.`;
}
