import { formatMinutesText } from '#contract/rules/minutes-text';
import { type ComingEvent, FACT_DAYS, type StudyFacts } from '../study-facts';
import { neglectedSubjects, share } from './compared-subjects';
import { findSubjects, isSubject, type Question } from './question';
import {
  daysForAll,
  daysForOne,
  LONGEST_PLAN,
  onlyDay,
  type PlanFrame,
  planTable,
  timeText,
} from './plan-days';
import { fold, holds, nameIn } from './spoken-text';
import {
  dayPlus,
  daysBetween,
  dayText,
  fa,
  isInText,
  numbered,
  paragraphs,
  percentText,
  quote,
  table,
  untilText,
} from './words';

const SUPPOSED_DAYS = 7;
const MAX_SUBJECTS = 4;
/** In minutes: a shorter day is for one subject. */
const ENOUGH_FOR_TWO = 90;

/** The usual minutes of a day with study, in steps of five; null where there is too little to tell. */
export function usualMinutes({ days }: StudyFacts): number | null {
  if (days.length < 3) return null;
  const sum = days.reduce((total, { minutes }) => total + minutes, 0);
  return Math.max(15, 5 * Math.round(sum / days.length / 5));
}

/** Whether it is enough, by the student's own goal. */
export function verdict(facts: StudyFacts): string | null {
  const usual = usualMinutes(facts);
  if (usual === null) return null;
  const goal = formatMinutesText(facts.dailyGoalMinutes);
  return usual >= facts.dailyGoalMinutes
    ? `خوب پیش می‌روی: روزهایی که درس می‌خوانی معمولاً ${formatMinutesText(usual)} می‌خوانی، و هدفت ${goal} است.`
    : `هنوز از هدفت عقبی: روزهایی که درس می‌خوانی معمولاً ${formatMinutesText(usual)} می‌خوانی، و هدفت ${goal} است.`;
}

/** Weak and neglected subjects come first. */
export function subjectsToRevise({ subjects }: StudyFacts): string[] {
  const score = ({ tests, correctTests }: StudyFacts['subjects'][number]) =>
    tests >= 5 ? correctTests / tests : 0.7;
  return subjects
    .filter(({ subjectName }) => isSubject(subjectName))
    .sort((one, other) => score(one) - score(other) || (one.lastDay < other.lastDay ? -1 : 1))
    .map(({ subjectName }) => subjectName);
}

/** The last three, as text: a topic that was written down again and again stands there once. */
export function mistakenTopics({ mistakes }: StudyFacts, subjects: string[]): string {
  const own = mistakes.filter(({ subject }) => subjects.some(name => subject.includes(name)));
  return [...new Set(own.map(({ topic }) => quote(topic)))].slice(0, 3).join('، ');
}

export const isEntranceExam = holds('کنکور');
const namesExam = holds('امتحان', 'آزمون', 'کوییز', 'کنکور');
/** What the entrance exam of each track is mostly about, by its weight there. */
const tracks: [isNamed: ReturnType<typeof nameIn>, weights: Record<string, number>][] = [
  [nameIn('تجربی'), { زیست‌شناسی: 4, شیمی: 3, فیزیک: 2, ریاضی: 2 }],
  [nameIn('انسانی'), { 'علوم و فنون ادبی': 1, عربی: 1, فلسفه: 1, جامعه‌شناسی: 1 }],
  [nameIn('ریاضی'), { ریاضی: 4, فیزیک: 3, شیمی: 2 }],
];

function trackOf({ folded }: Question, { track }: StudyFacts): Record<string, number> | undefined {
  const weightsIn = (text: string) => tracks.find(([isNamed]) => isNamed(text))?.[1];
  return weightsIn(folded) ?? weightsIn(fold(track ?? ''));
}

/** Each subject as often as it weighs, spread evenly. */
function spread(weights: Record<string, number>): string[] {
  const places = Object.entries(weights).flatMap(([subject, weight]) =>
    Array.from({ length: weight }, (_, i) => ({ subject, at: (i + 0.5) / weight })),
  );
  return places.sort((one, other) => one.at - other.at).map(({ subject }) => subject);
}

const namesOfStudied = ({ subjects }: StudyFacts) => subjects.map(({ subjectName }) => subjectName);

export const subjectsOfExam = ({ subjectName, title }: ComingEvent, facts: StudyFacts) =>
  subjectName && isSubject(subjectName) ? [subjectName] : findSubjects(fold(title), namesOfStudied(facts));

/** In the order in which they take turns. */
function subjectsOf(question: Question, exam: ComingEvent | undefined, facts: StudyFacts): string[] {
  const track = trackOf(question, facts);
  if (isEntranceExam(question.folded)) {
    if (track) return spread(track);
  } else if (question.subjects.length) return question.subjects;
  const named = exam ? subjectsOfExam(exam, facts) : [];
  if (named.length) return named;
  const studied = subjectsToRevise(facts).slice(0, MAX_SUBJECTS);
  return studied.length || !track ? studied : spread(track);
}

/** What a title says besides that it is an exam. */
const wordsOf = (title: string) =>
  fold(title)
    .split(' ')
    .filter(word => word.length > 1 && !/^(?:امتحان|ازمون|کوییز|درس|از|های?|و)$/.test(word));
/** Exams that are about more than a subject. */
const kindOfExam =
  /(?:^| )(?:جامع|نهایی|ازمایشی|میان ?ترم|پایان ?ترم|ترم|مستمر|ورودی|المپیاد|تیزهوشان|نمونه دولتی)(?: |$)/;

/** Coming exams that the question may be about: those whose titles it names best, or else those of its subject. */
export function findExams({ folded, subject }: Question, { events }: StudyFacts): ComingEvent[] {
  const exams = events.filter(({ isExam }) => isExam);
  if (isEntranceExam(folded)) return exams.filter(({ title }) => isEntranceExam(fold(title)));
  const fits = exams.map(exam => {
    const words = wordsOf(exam.title);
    const named = words.filter(word => nameIn(word)(folded)).length;
    return { exam, fit: named && named + named / words.length };
  });
  const best = Math.max(0, ...fits.map(({ fit }) => fit));
  if (best) return fits.filter(({ fit }) => fit === best).map(({ exam }) => exam);
  if (kindOfExam.test(folded)) return [];
  return subject ? exams.filter(({ subjectName }) => subjectName === subject) : exams;
}

/** What is recorded of a subject. */
export function recorded(name: string, { subjects }: StudyFacts): string {
  const found = subjects.find(({ subjectName }) => subjectName === name);
  if (!found?.minutes) return `در ${fa(FACT_DAYS)} روز گذشته مطالعه‌ای با نام ${name} ثبت نکرده‌ای.`;
  const tests = found.tests > 0 && `، و ${percentText(share(found))} تست‌هایش را درست زده‌ای`;
  return `در ${fa(FACT_DAYS)} روز گذشته ${formatMinutesText(found.minutes)} ${name} خوانده‌ای${tests || ''}.`;
}

export const asksForLeastReady = holds(
  'کدوم … آماده',
  'کدوم … عقب',
  'کدوم … کمتر',
  'کدوم … ضعیف',
  'کدوم … اول',
);

const ifEnough = (name: string, { subjects }: StudyFacts) =>
  subjects.some(({ subjectName, minutes }) => subjectName === name && minutes > 0)
    ? 'اینکه کافی است یا نه، با یک نمونه‌سؤال پیدا می‌شود.'
    : 'پس هنوز کافی نیست، ولی وقت داری.';

/** Which exam is prepared least, by what is recorded for the subjects of each. */
export function comparedExams(facts: StudyFacts): string {
  const exams = facts.events
    .filter(({ isExam }) => isExam)
    .map(exam => {
      const names = subjectsOfExam(exam, facts);
      const own = facts.subjects.filter(({ subjectName }) => names.includes(subjectName));
      return { exam, minutes: own.reduce((sum, { minutes }) => sum + minutes, 0) };
    });
  // Of those with as little, the next one comes first.
  const [least, ...others] = [...exams].sort((one, other) => one.minutes - other.minutes);
  if (!least) return 'امتحانی در [تقویم](/calendar) ننوشته‌ای.';
  const isLeastOfAll = others.length > 0 && others.every(({ minutes }) => minutes > least.minutes);
  const name = `**${quote(least.exam.title)}**`;
  return paragraphs(
    `${isLeastOfAll ? `برای ${name} از همه کمتر آماده‌ای` : `اول برای ${name} بخوان`}: برایش ${least.minutes ? `فقط ${formatMinutesText(least.minutes)} خوانده‌ای` : 'هنوز چیزی نخوانده‌ای'}.`,
    table(
      ['امتحان', 'مانده', `مطالعه در ${fa(FACT_DAYS)} روز`],
      exams.map(({ exam, minutes }) => [
        quote(exam.title),
        untilText(daysBetween(facts.today, exam.day)),
        formatMinutesText(minutes),
      ]),
    ),
  );
}

const titlesWithDays = (exams: ComingEvent[]) =>
  exams.map(({ title, day }) => `${quote(title)} (${dayText(day)})`).join('، ');

/** A plan for whatever comes: all near exams, and the other subjects besides. */
function planForAll(question: Question, facts: StudyFacts, about?: ComingEvent[]): string {
  const { today } = facts;
  const near = (about ?? facts.events).filter(
    ({ isExam, day }) => isExam && day >= today && daysBetween(today, day) <= LONGEST_PLAN,
  );
  const untilLast = near.length > 0 && (about ?? namesExams.test(question.folded));
  const supposed = untilLast ? daysBetween(today, near.at(-1)!.day) : SUPPOSED_DAYS;
  const left = Math.max(question.planDays ?? supposed, (question.planDay ?? 0) + 1);
  const shown = Math.min(left, LONGEST_PLAN);
  const exams = near.map(exam => {
    const names = subjectsOfExam(exam, facts);
    const title = quote(exam.title);
    return { title, day: exam.day, subjects: names.length ? names : [title] };
  });
  const prepared = exams.flatMap(({ subjects }) => subjects);
  const [neglected] = neglectedSubjects(facts);
  const others = [...new Set([...(neglected ? [neglected.name] : []), ...subjectsToRevise(facts)])]
    .filter(name => isSubject(name) && !prepared.includes(name))
    .slice(0, MAX_SUBJECTS);
  const days = daysForAll(exams, others, frameOf(question, shown, facts));
  if (question.planDay !== null) return onlyDay(days[question.planDay]!, minutesADay(question, facts));
  return paragraphs(
    `این برنامه‌ی ${fa(left)} روز آینده‌ات است.`,
    near.length > 0 && `اول برای امتحان‌هایت می‌خوانی: ${titlesWithDays(near)}.`,
    amountLine(question, facts),
    planTable(days),
    ![...prepared, ...others].length && unknownSubjects,
    left > shown && restLater(shown),
  );
}

/** How long a day of the plan is that a question asks for. */
export function minutesADay({ minutes, pace }: Question, facts: StudyFacts): number {
  const usual = minutes ?? usualMinutes(facts) ?? facts.dailyGoalMinutes;
  return pace === 1 ? usual : Math.max(15, 5 * Math.round((usual * pace) / 5));
}

/** A lighter plan keeps its subjects. */
const subjectsADay = (question: Question, facts: StudyFacts) =>
  minutesADay({ ...question, pace: 1 }, facts) >= ENOUGH_FOR_TWO ? 2 : 1;

const frameOf = (question: Question, length: number, facts: StudyFacts): PlanFrame => {
  return { today: facts.today, length, atOnce: subjectsADay(question, facts), busy: question.busy };
};

/** For how long a day the plan is, and why. */
function amountLine(question: Question, facts: StudyFacts): string {
  const line = `برنامه برای روزی **${formatMinutesText(minutesADay(question, facts))}** است`;
  if (question.minutes !== null || question.pace !== 1) return `${line}.`;
  return usualMinutes(facts)
    ? `${line}، همان‌قدر که روزهای درس‌خواندنت معمولاً می‌خوانی.`
    : `${line}: هنوز داده‌ی کمی از تو دارم، پس هدف روزانه‌ات را مبنا گذاشتم.`;
}
export const asksForTime = holds('روزی چند ساعت', 'روزی چقدر', 'چند ساعت میش', 'چقدر میش', 'چند ساعته');

/** How long to study a subject that is one of several. */
export function timeForSubject(question: Question, facts: StudyFacts): string {
  const each = timeText(minutesADay(question, facts) / subjectsADay(question, facts));
  const exam = findExams(question, facts).find(({ day }) => daysBetween(facts.today, day) <= LONGEST_PLAN);
  return paragraphs(
    exam
      ? `تا ${quote(exam.title)}، که ${isInText(daysBetween(facts.today, exam.day))}، روزی **${each}** برای ${question.subject} بگذار.`
      : `هفته‌ای دو یا سه روز، هر بار **${each}** برای ${question.subject} خوب است.`,
    recorded(question.subject!, facts),
  );
}

const unknownSubjects =
  'هنوز نمی‌دانم کدام درس‌ها را داری. نامشان را هم بنویس، مثلاً «برنامه برای ریاضی و فیزیک» یا «برنامه‌ی کنکور تجربی»، تا میان روزها پخششان کنم.';
const restLater = (shown: number) =>
  `این برنامه‌ی ${fa(shown)} روز اول است. بعدش دوباره بپرس تا ادامه‌اش را از روی پیشرفتت بچینم.`;

const namesExams = /(?:^| )(?:(?:امتحان|ازمون)(?:ا| ?ها)|(?:دو|سه|چهار|چند|\d) ?تا (?:امتحان|ازمون))/;
export const asksIfEnough = holds('کافی', 'میرسم', 'میرسونم', 'آماده ام', 'آمادم');
const isForFinalsToo = holds('نهایی … کنکور', 'کنکور … نهایی');

export function examPlan(question: Question, facts: StudyFacts): string {
  const { folded, subjects: asked, inDays } = question;
  if (question.isTimeOnly) return amountLine(question, facts);
  const isForOne = asked.length > 0 || inDays !== null || isEntranceExam(folded) || kindOfExam.test(folded);
  const isForAll = question.planDays !== null || !namesExam(folded) || namesExams.test(folded);
  if (!isForOne && isForAll) return planForAll(question, facts);
  const isOfLength = question.planDays !== null && !namesExam(folded);
  const fitting = isOfLength ? [] : findExams(question, facts);
  const areAllHeld = asked.every(name => fitting.some(exam => subjectsOfExam(exam, facts).includes(name)));
  if (asked.length > 1 && areAllHeld && inDays === null) return planForAll(question, facts, fitting);
  const [found] = fitting;
  const foundIn = found && daysBetween(facts.today, found.day);
  const exam = question.inDays === null || question.inDays === foundIn ? found : undefined;
  const untilExam = question.inDays ?? foundIn ?? Infinity;
  const left = Math.min(question.planDays ?? (untilExam === Infinity ? SUPPOSED_DAYS : untilExam), untilExam);
  const subjects = subjectsOf(question, exam, facts);
  const minutes = minutesADay(question, facts);
  const opening = paragraphs(
    question.planDays !== null && `این برنامه‌ی ${fa(left)} روز آینده‌ات است.`,
    (question.planDays === null || exam) &&
      openingOf(question, facts.today, { exam, found, left: untilExam }),
  );
  if (left <= 0) {
    return paragraphs(
      opening,
      'امروز درس تازه شروع نکن: خلاصه‌ها و اشتباه‌های قبلی‌ات را مرور کن و زود بخواب.',
    );
  }
  if (left === 1) return paragraphs(opening, lastDay(minutes));

  const topics = mistakenTopics(facts, subjects);
  const soon = Math.max(left, SUPPOSED_DAYS);
  const others = facts.events.filter(
    each => exam && each.isExam && each !== exam && daysBetween(facts.today, each.day) <= soon,
  );
  const shown = Math.min(left, LONGEST_PLAN);
  const days = daysForOne(subjects, frameOf(question, left, facts));
  const isNamed = opening.includes(subjects.join());
  const day = question.planDay === null ? undefined : days[question.planDay];
  if (day) return onlyDay(day, minutes);
  return paragraphs(
    opening,
    subjects.length === 1 &&
      [recorded(subjects[0]!, facts), ...(asksIfEnough(folded) ? [ifEnough(subjects[0]!, facts)] : [])].join(
        ' ',
      ),
    isForFinalsToo(folded) &&
      '**توصیه‌ی کلی:** هر مبحث مشترک را یک بار برای هر دو بخوان: اول تشریحی، برای نهایی، و همان روز تستش را بزن، برای کنکور.',
    amountLine(question, facts),
    planTable(days.slice(0, shown).map(each => (isNamed ? { ...each, subjects: [] } : each))),
    new Set(subjects).size < subjects.length &&
      `${subjects[0]} در این کنکور بیشترین ضریب را دارد، پس بیشتر تکرار می‌شود.`,
    !subjects.length && unknownSubjects,
    others.length > 0 &&
      `در همین روزها این امتحان‌ها را هم داری: ${titlesWithDays(others)}. اگر برنامه‌ی همه را با هم می‌خواهی، بنویس «برای امتحان‌هایم برنامه بریز».`,
    topics && `برای رفع اشکال از این‌ها شروع کن که خودت ثبت کرده‌ای: ${topics}.`,
    left > shown && restLater(shown),
  );
}

/** Until when the plan goes, and where that comes from. */
function openingOf(
  { subjects, inDays, folded }: Question,
  today: string,
  { exam, found, left }: { exam: ComingEvent | undefined; found: ComingEvent | undefined; left: number },
): string {
  if (exam) {
    return `${quote(exam.title)} ${isInText(left)}${left > 0 ? ` (${dayText(exam.day)})` : ''}.`;
  }
  const name = isEntranceExam(folded)
    ? 'کنکور'
    : `امتحان${subjects.length ? ` ${subjects.join(' و ')}` : ''}`;
  if (inDays !== null) {
    const day = dayText(dayPlus(today, left));
    const other =
      found &&
      `در تقویمت ${quote(found.title)} ${dayText(found.day)} است؛ من همان روزی را که گفتی حساب کردم.`;
    return paragraphs(`${name} ${isInText(left)}${left > 0 ? ` (${day})` : ''}.`, other);
  }
  if (isEntranceExam(folded)) {
    return 'تاریخ کنکور را در تقویمت پیدا نکردم، پس یک برنامه‌ی هفتگی چیدم که می‌توانی هر هفته تکرارش کنی. تاریخش را در [تقویم](/calendar) بنویس تا برنامه تا همان روز برود.';
  }
  return `در تقویمت ${subjects.length ? name : 'چنین امتحانی'} پیدا نکردم، پس فرض کردم ${fa(SUPPOSED_DAYS)} روز وقت داری. تاریخش را بگو یا در [تقویم](/calendar) بنویس تا برنامه دقیق شود.`;
}

const lastDay = (minutes: number) =>
  paragraphs(
    'با یک روز نمی‌شود همه‌چیز را خواند، پس مهم‌ترین‌ها را بخوان:',
    numbered([
      '**۱۰ دقیقه:** مبحث‌ها را بنویس و پرتکرارترین‌ها را علامت بزن.',
      `**${formatMinutesText(Math.max(30, 5 * Math.round(minutes / 10)))}:** خلاصه و مثال‌های حل‌شده‌ی همان‌ها را مرور کن.`,
      `**${formatMinutesText(Math.max(20, 5 * Math.round(minutes / 15)))}:** یک نمونه‌سؤال را با زمان حل کن و اشتباه‌هایت را ببین.`,
      'شب زود بخواب؛ بی‌خوابی بیشتر از یک مبحثِ نخوانده نمره کم می‌کند.',
    ]),
  );
