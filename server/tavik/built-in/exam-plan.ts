import { formatMinutesText } from '#contract/rules/minutes-text';
import type { ComingEvent, StudyFacts } from '../study-facts';
import { neglectedSubjects } from './compared-subjects';
import { findSubjects, isSubject, type Question } from './question';
import { fold, holds, nameIn } from './spoken-text';
import { dayPlus, daysBetween, dayText, fa, numbered, paragraphs, quote, table, isInText } from './words';

/** A plan that nobody would read to its end helps nobody. */
const LONGEST_PLAN = 14;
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

const isEntranceExam = holds('کنکور');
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

/** A plan for whatever comes: the next exam is prepared every day, as long as there is one, and the others take turns. */
function planForAll({ folded, planDays, minutes }: Question, facts: StudyFacts): string {
  const { today } = facts;
  const left = planDays ?? (namesExams.test(folded) ? LONGEST_PLAN : SUPPOSED_DAYS);
  const shown = Math.min(left, LONGEST_PLAN);
  const exams = facts.events.filter(({ isExam, day }) => isExam && daysBetween(today, day) <= shown);
  const [neglected] = neglectedSubjects(facts);
  const inTurn = [...new Set([...(neglected ? [neglected.name] : []), ...subjectsToRevise(facts)])];
  const subjects = inTurn.filter(isSubject).slice(0, MAX_SUBJECTS);
  const atOnce = minutesADay(minutes, facts) >= ENOUGH_FOR_TWO ? 2 : 1;
  let waiting = subjects;
  const rows = Array.from({ length: shown }, (_, i) => {
    const day = dayPlus(today, i);
    const held = exams.filter(exam => exam.day === day);
    const next = exams.find(exam => exam.day > day);
    const prepared = next ? subjectsOfExam(next, facts) : [];
    const isEve = next !== undefined && daysBetween(day, next.day) === 1;
    const done = [...held.flatMap(exam => subjectsOfExam(exam, facts)), ...prepared];
    const others = waiting.filter(name => !done.includes(name)).slice(0, isEve ? 0 : atOnce - (next ? 1 : 0));
    waiting = [...waiting.filter(name => !others.includes(name)), ...others];
    const names = [...(next ? [prepared.join(' و ') || quote(next.title)] : []), ...others].join(' و ');
    const task = isEve ? 'مرور سبک' : stepOf(i / shown);
    const study = names ? `${names}: ${task}` : task;
    return [dayText(day), [...held.map(({ title }) => quote(title)), study].join('، بعد ')];
  });
  return paragraphs(
    `این برنامه‌ی ${fa(left)} روز آینده‌ات است.`,
    exams.length > 0 &&
      `اول برای امتحان‌هایت می‌خوانی: ${exams.map(({ title, day }) => `${quote(title)} (${dayText(day)})`).join('، ')}.`,
    amountLine(minutes, facts),
    table(['روز', 'کار'], rows),
    !subjects.length && unknownSubjects,
    left > shown && restLater(shown),
  );
}

const minutesADay = (said: number | null, facts: StudyFacts) =>
  said ?? usualMinutes(facts) ?? facts.dailyGoalMinutes;

/** For how long a day the plan is. */
function amountLine(minutes: number | null, facts: StudyFacts): string {
  if (minutes !== null) return `برنامه را برای روزی ${formatMinutesText(minutes)} چیدم.`;
  const usual = usualMinutes(facts);
  return usual
    ? `روزهایی که درس می‌خوانی معمولاً ${formatMinutesText(usual)} می‌خوانی؛ برنامه را برای هر روز همین‌قدر چیدم.`
    : `هنوز داده‌ی کمی از تو دارم، پس هدف روزانه‌ات (${formatMinutesText(facts.dailyGoalMinutes)}) را مبنا گذاشتم.`;
}

const unknownSubjects =
  'هنوز نمی‌دانم کدام درس‌ها را داری. نامشان را هم بنویس، مثلاً «برنامه برای ریاضی و فیزیک» یا «برنامه‌ی کنکور تجربی»، تا میان روزها پخششان کنم.';
const restLater = (shown: number) =>
  `این برنامه‌ی ${fa(shown)} روز اول است. بعدش دوباره بپرس تا ادامه‌اش را از روی پیشرفتت بچینم.`;

const namesExams = /(?:^| )(?:امتحان|ازمون)(?:ا| ?ها)/;
const isForFinalsToo = holds('نهایی … کنکور', 'کنکور … نهایی');

export function examPlan(question: Question, facts: StudyFacts): string {
  const { folded, subjects: asked, inDays } = question;
  const isForOne = asked.length > 0 || inDays !== null || isEntranceExam(folded) || kindOfExam.test(folded);
  const isForAll = question.planDays !== null || !namesExam(folded) || namesExams.test(folded);
  if (!isForOne && isForAll) return planForAll(question, facts);
  const isOfLength = question.planDays !== null && !namesExam(folded);
  const found = isOfLength ? undefined : findExams(question, facts)[0];
  const foundIn = found && daysBetween(facts.today, found.day);
  const exam = question.inDays === null || question.inDays === foundIn ? found : undefined;
  const untilExam = question.inDays ?? foundIn ?? Infinity;
  const left = Math.min(question.planDays ?? (untilExam === Infinity ? SUPPOSED_DAYS : untilExam), untilExam);
  const subjects = subjectsOf(question, exam, facts);
  const minutes = minutesADay(question.minutes, facts);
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
  return paragraphs(
    opening,
    isForFinalsToo(folded) &&
      '**توصیه‌ی کلی:** هر مبحث مشترک را یک بار برای هر دو بخوان: اول تشریحی، برای نهایی، و همان روز تستش را بزن، برای کنکور.',
    amountLine(question.minutes, facts),
    table(
      ['روز', 'کار'],
      planRows(facts.today, { left, shown, minutes, subjects, isNamed: opening.includes(subjects.join()) }),
    ),
    new Set(subjects).size < subjects.length &&
      `${subjects[0]} در این کنکور بیشترین ضریب را دارد، پس بیشتر تکرار می‌شود.`,
    !subjects.length && unknownSubjects,
    others.length > 0 &&
      `در همین روزها این امتحان‌ها را هم داری: ${others.map(({ title, day }) => `${quote(title)} (${dayText(day)})`).join('، ')}. برای هر کدام جدا برنامه بخواه.`,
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

interface Plan {
  left: number;
  shown: number;
  minutes: number;
  subjects: string[];
  /** Whether the text above has named the only subject. */
  isNamed: boolean;
}

/** Short enough for the screen of a phone. */
function planRows(today: string, { left, shown, minutes, subjects, isNamed }: Plan): string[][] {
  const atOnce = subjects.length > 1 && minutes >= ENOUGH_FOR_TWO ? 2 : 1;
  const steps = Array.from({ length: left - 1 }, (_, i) => stepOf(i / (left - 1)));
  const parts = steps.filter(step => step === LEARN).length;
  return Array.from({ length: shown }, (_, i) => {
    const day = dayText(dayPlus(today, i));
    const step = steps[i];
    if (!step) return [day, 'مرور سبک خلاصه‌ها و اشتباه‌ها'];
    const isPart = subjects.length === 1 && step === LEARN && parts > 1 && left <= LONGEST_PLAN;
    const task = isPart ? `${step}، بخش ${fa(i + 1)} از ${fa(parts)}` : step;
    if (isNamed) return [day, task];
    const names = new Set(
      Array.from({ length: atOnce }, (_, place) => subjects[(i * atOnce + place) % subjects.length]),
    );
    return [day, `${[...names].join(' و ')}: ${task}`];
  });
}

const LEARN = 'یادگیری';

/** By how much of the time until the exam has passed. */
function stepOf(share: number): string {
  if (share < 0.5) return LEARN;
  return share < 0.8 ? 'تست' : 'رفع اشکال';
}
