/*
 * Turns a question about studying for exams, together with what is known of the student, into a
 * Persian answer, mostly a day-by-day plan. The exams meant are first sought among the calendar
 * events and, where none fit, made up from the question. Their subjects, the days left and the
 * minutes a day then go to plannedDays, and the result is shown as a table or as one day alone.
 * The smaller answers, on which exam is least prepared, on time for one subject or on a lesson
 * soon due, share the same helpers. Nothing is kept between calls: a follow-up carries its earlier
 * question in `before`.
 */
import { formatMinutesText } from '#contract/rules/minutes-text';
import { type ComingEvent, FACT_DAYS, type StudyFacts } from '../study-facts';
import { neglectedSubjects } from './compared-subjects';
import { findSubjects, isSubject, type Question } from './question';
import {
  chaptersIn,
  type ExamToPrepare,
  LONGEST_PLAN,
  onlyDay,
  MOST_NAMED,
  plannedDays,
  planTable,
  timeText,
} from './plan-days';
import { subjectsOfEntranceExam } from './school-subjects';
import { daysOfExams } from './question-day';
import { fold, holds, nameIn } from './spoken-text';
import { mistakenTopics, recorded, subjectsToRevise, usualMinutes, verdict } from './usual-study';
import {
  dayPlus,
  daysBetween,
  dayText,
  fa,
  isInText,
  numbered,
  paragraphs,
  quote,
  table,
  untilText,
  weekdayOf,
} from './words';

/**
 * Stands in both for the unknown date of an exam and for the length of a general plan when the
 * question gives neither.
 */
const SUPPOSED_DAYS = 7;
const MOST_A_DAY = 4;
/** In a plan, where none are named. */
const MAX_SUBJECTS = 8;
/** In minutes: a shorter day is for one subject, and a long one for several. */
const ENOUGH_FOR_TWO = 90;
/**
 * Minutes of a day per subject once a day is long enough for two. The quotient is rounded down and
 * kept between 2 and MOST_A_DAY: 90 to 359 minutes give two subjects, 360 give three, and 480 or
 * more give four.
 */
const FOR_EACH = 120;

export const isEntranceExam = holds('کنکور');
export const namesExam = holds('امتحان', 'آزمون', 'کوییز', 'کنکور');
const namesOfStudied = ({ subjects }: StudyFacts) => subjects.map(({ subjectName }) => subjectName);

/**
 * A subject set on the event itself wins. Only without a recognised one is the title searched,
 * with the names of the studied subjects passed along. The result can be empty.
 */
export const subjectsOfExam = ({ subjectName, title }: ComingEvent, facts: StudyFacts) =>
  subjectName && isSubject(subjectName) ? [subjectName] : findSubjects(fold(title), namesOfStudied(facts));

/** In the order in which they take turns. */
function subjectsOf(question: Question, exam: ComingEvent | undefined, facts: StudyFacts): string[] {
  // For the entrance exam a track named in the question goes before the one in the facts, and
  // subjects named in the question are passed over even when no track is found.
  if (isEntranceExam(question.folded)) {
    const ofTrack =
      subjectsOfEntranceExam(question.folded) ?? subjectsOfEntranceExam(fold(facts.track ?? ''));
    if (ofTrack) return ofTrack;
  } else if (question.subjects.length) return question.subjects;
  const named = exam ? subjectsOfExam(exam, facts) : [];
  // The last resort is what the student should revise, so an exam of unknown content still gets
  // subjects if anything is recorded.
  return named.length ? named : subjectsToRevise(facts).slice(0, MAX_SUBJECTS);
}

/** What a title says besides that it is an exam. */
const wordsOf = (title: string) =>
  fold(title)
    .split(' ')
    .filter(word => word.length > 1 && !/^(?:امتحان|ازمون|کوییز|درس|از|های?|و)$/.test(word));
/** Exams that are about more than a subject. */
const kindOfExam = /(?:^| )(?:جامع|نهایی|ازمایشی|ورودی|المپیاد|تیزهوشان|نمونه دولتی)(?: |$)/;

/** Coming exams that the question may be about: those whose titles it names best, or else those of its subject. */
export function findExams({ folded, subject }: Question, facts: StudyFacts): ComingEvent[] {
  const exams = facts.events.filter(({ isExam }) => isExam);
  // Stops here even with no match, so that a question about the entrance exam never falls back on
  // a school exam.
  if (isEntranceExam(folded)) return exams.filter(({ title }) => isEntranceExam(fold(title)));
  const fits = exams.map(exam => {
    const words = wordsOf(exam.title);
    const named = words.filter(word => nameIn(word)(folded)).length;
    // Whole matches count first and the share of the title breaks ties: one word of one gives 2,
    // one of two gives 1.5, two of three give about 2.67. The `named &&` keeps a title without any
    // words at 0; dividing 0 by 0 would give NaN and spoil the maximum below.
    return { exam, fit: named && named + named / words.length };
  });
  const best = Math.max(0, ...fits.map(({ fit }) => fit));
  if (best) return fits.filter(({ fit }) => fit === best).map(({ exam }) => exam);
  // A comprehensive or mock exam that no title matches is reported as not found, instead of being
  // taken for an ordinary exam of the subject.
  if (kindOfExam.test(folded)) return [];
  return subject ? exams.filter(exam => subjectsOfExam(exam, facts).includes(subject)) : exams;
}

/** Which exam is prepared least, by what is recorded for the subjects of each. */
export function comparedExams(facts: StudyFacts): string {
  const exams = facts.events
    .filter(({ isExam }) => isExam)
    .map(exam => {
      const names = subjectsOfExam(exam, facts);
      const own = facts.subjects.filter(({ subjectName }) => names.includes(subjectName));
      // An exam whose subjects are unknown or have nothing recorded gets 0 and so ranks as least
      // prepared.
      return { exam, minutes: own.reduce((sum, { minutes }) => sum + minutes, 0) };
    });
  // Of those with as little, the next one comes first.
  const [least, ...others] = [...exams].sort((one, other) => one.minutes - other.minutes);
  if (!least) {
    return 'از امتحانی که زودتر است شروع کن؛ اگر همه یک روزند، اول آن که کمتر بلدی، و آخرش یک مرور کوتاه از بقیه. در [تقویم](/calendar) هنوز امتحانی ننوشته‌ای.';
  }
  // Needs a strictly smaller total than every other exam. With 0, 0 and 60 minutes, or with a
  // single exam, the text only advises where to begin.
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

/** How long a day of the plan is that a question asks for. */
export function minutesADay({ minutes, pace }: Question, facts: StudyFacts): number {
  // The time named in the question goes first, then the usual time, then the daily goal. A changed
  // pace is rounded to five minutes with a floor of 15: 45 minutes at half pace become 25, and 20
  // become 15.
  const usual = minutes ?? usualMinutes(facts) ?? facts.dailyGoalMinutes;
  return pace === 1 ? usual : Math.max(15, 5 * Math.round((usual * pace) / 5));
}

/** A lighter plan keeps its subjects. */
function subjectsADay(question: Question, facts: StudyFacts): number {
  // Pace is reset to 1 so that "lighter" or "heavier" changes the minutes of each subject and not
  // how many subjects share a day.
  const minutes = minutesADay({ ...question, pace: 1 }, facts);
  if (minutes < ENOUGH_FOR_TWO) return 1;
  return Math.max(2, Math.min(MOST_A_DAY, Math.floor(minutes / FOR_EACH)));
}

/** For how long a day the plan is, and why. */
function amountLine(question: Question, facts: StudyFacts): string {
  const line = `برنامه برای روزی **${formatMinutesText(minutesADay(question, facts))}** است`;
  // The reason for the length is left out when the student chose the time or the pace, or has an
  // earlier question before this one.
  if (question.minutes !== null || question.pace !== 1 || question.before) return `${line}.`;
  return usualMinutes(facts)
    ? `${line}، همان‌قدر که روزهای درس‌خواندنت معمولاً می‌خوانی.`
    : `${line}: هنوز داده‌ی کمی از تو دارم، پس هدف روزانه‌ات را مبنا گذاشتم.`;
}
export const asksForTime = holds('چند ساعت', 'چقدر');

/** How long to study a subject that is one of several. */
export function timeForSubject(question: Question, facts: StudyFacts): string {
  // The caller must pass a question with a subject. The time is that of one subject's share of a
  // day: 120 minutes make two subjects, so 60 each.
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
  'هنوز نمی‌دانم کدام درس‌ها را داری. نامشان را هم بنویس، مثلاً «برنامه برای ریاضی و فیزیک» یا «برنامه‌ی کنکور تجربی»، یا پایه و رشته‌ات را در [پروفایل](/profile) انتخاب کن تا میان روزها پخششان کنم.';

/**
 * Matches plurals, exams of a term, and counts such as "سه تا امتحان". It is tested on folded
 * text, hence "ازمون" without the madda.
 */
const namesExams =
  /(?:^| )(?:امتحان|ازمون)(?:ا| ?ها|\S* (?:ترم|نوبت))|(?:^| )(?:دو|سه|چهار|چند|\d) ?تا (?:امتحان|ازمون)/;
const asksIfEnough = holds('کافی', 'میرسم', 'میرسونم', 'آماده ام', 'آمادم');

export const isNear = ({ day }: ComingEvent, today: string) => daysBetween(today, day) <= LONGEST_PLAN;

/** The exams of the calendar that a question wants to prepare for. */
function examsMeant(question: Question, facts: StudyFacts): ComingEvent[] {
  const { folded, subjects, inDays, planDays } = question;
  // A length without a word for an exam asks for a plan of that many days, so no calendar exam is
  // attached to it.
  if (planDays !== null && !namesExam(folded)) return [];
  const fitting = findExams(question, facts);
  // Only exams on exactly the day asked for. If there are none, examsToPrepare makes one up for
  // that day and the opening mentions the date in the calendar.
  if (inDays !== null) return fitting.filter(({ day }) => daysBetween(facts.today, day) === inDays);
  const isHeld = (name: string) => fitting.some(exam => subjectsOfExam(exam, facts).includes(name));
  // Several exams are meant when two or more subjects are named and each has a fitting exam, or
  // when no subject is named but the wording is plural.
  const areSeveral = subjects.length
    ? subjects.length > 1 && subjects.every(isHeld)
    : namesExams.test(folded);
  // The first fitting exam stays however far off it is; further ones join only if several are
  // meant and they are near.
  return fitting.filter((exam, i) => !i || (areSeveral && isNear(exam, facts.today)));
}

/** What a question wants to prepare for: the exams that it speaks of, also where the calendar doesn't hold them. */
function examsToPrepare(question: Question, facts: StudyFacts, events: ComingEvent[]): ExamToPrepare[] {
  const { folded, subjects, inDays, planDays } = question;
  if (events.length) {
    // With several exams the named subjects are cleared, so that each exam gets its own instead of
    // all of them.
    const asked = events.length > 1 ? { ...question, subjects: [] } : question;
    return events.map(event => {
      return { title: quote(event.title), day: event.day, subjects: subjectsOf(asked, event, facts) };
    });
  }
  const days = daysOfExams(folded, facts.today);
  // Days and subjects are paired by position, so their counts must agree. Two subjects with days 3
  // and 1 become two exams, sorted so that the one in a day comes first; examPlan reads the last
  // entry as the end of the plan.
  if (inDays !== null && subjects.length > 1 && days.length === subjects.length) {
    return subjects
      .map((subject, i) => {
        return { title: `امتحان ${subject}`, day: dayPlus(facts.today, days[i]!), subjects: [subject] };
      })
      .sort((one, other) => (one.day < other.day ? -1 : 1));
  }
  const ofSubjects = subjects.length ? `امتحان ${subjects.join(' و ')}` : 'امتحانت';
  const title = isEntranceExam(folded) ? 'کنکور' : ofSubjects;
  const day = dayPlus(facts.today, inDays ?? planDays ?? SUPPOSED_DAYS);
  return [{ title, day, subjects: subjectsOf(question, undefined, facts) }];
}

/**
 * Follows the chain of earlier questions back until one asked for no single day, which means that
 * a whole plan was given. A first question has no `before` and yields false.
 */
const wereDaysShown = ({ before }: Question): boolean =>
  before !== undefined && (before.planDay === null || wereDaysShown(before));

/** A plan for exams, or for whatever comes and the other subjects besides. */
export function examPlan(question: Question, facts: StudyFacts): string {
  if (question.isTimeOnly) {
    return `${amountLine(question, facts)} اگر برایت زیاد است، بنویس «سبک‌ترش کن».`;
  }
  const { today } = facts;
  const { folded, inDays, planDays, planDay, onlyOn } = question;
  const isForAll =
    !question.subjects.length && inDays === null && !namesExam(folded) && !kindOfExam.test(folded);
  const near = facts.events.filter(event => event.isExam && isNear(event, today));
  const events = isForAll ? near : examsMeant(question, facts);
  const isWanted = (name: string) => !question.without?.includes(name);
  // With no near exam a general plan gets an empty list, because examsToPrepare would otherwise
  // invent an exam. Unwanted subjects are filtered out, but repeats stay, as they carry weight.
  const exams = (isForAll && !near.length ? [] : examsToPrepare(question, facts, events)).map(exam => {
    return { ...exam, subjects: exam.subjects.filter(isWanted) };
  });
  const untilLast = exams.length ? daysBetween(today, exams.at(-1)!.day) : SUPPOSED_DAYS;
  // planDay counts from 0 for today, so a general plan must be one day longer to hold it: day 9
  // needs 10 days. A plan for exams never runs past the last one: 10 days asked with 4 left give
  // 4.
  const left = isForAll
    ? Math.max(planDays ?? SUPPOSED_DAYS, (planDay ?? 0) + 1)
    : Math.min(planDays ?? untilLast, untilLast);
  const isDated = events.length > 0 || inDays !== null;
  const opening = paragraphs(
    (planDays !== null || isForAll) && !onlyOn && `این برنامه‌ی ${fa(left)} روز آینده‌ات است.`,
    isDated && exams.map(exam => untilExam(exam, today)).join(' '),
    !isDated && !isForAll && planDays === null && dateUnknown(exams[0]!, folded),
    !events.length && inDays !== null && otherDate(findExams(question, facts)[0]),
  );
  const minutes = minutesADay(question, facts);
  // With a day or less there is nothing to spread. One day left gets a schedule for that day, none
  // left gets advice for today, and a follow-up gets the shortest advice instead of the same text
  // again.
  if (!isForAll && left <= 1) {
    if (question.suggestion || (question.before && planDay === 0)) return leastOfAll;
    return paragraphs(opening, left === 1 ? lastDay(question, minutes) : examToday);
  }

  const prepared = [...new Set(exams.flatMap(({ subjects }) => subjects))];
  const [neglected] = neglectedSubjects(facts);
  const usual = isForAll ? [...(neglected ? [neglected.name] : []), ...subjectsToRevise(facts)] : [];
  const others = [...new Set(usual.length ? usual : question.besides)]
    .filter(name => isSubject(name) && isWanted(name) && !prepared.includes(name))
    .slice(0, MAX_SUBJECTS);
  if (isForAll && !prepared.length && !others.length) return unknownSubjects;
  // Who wants the plan of one day alone gets there what matters most.
  const first = exams.length || wereDaysShown(question) ? 0 : (planDay ?? 0);
  const days = plannedDays(exams, others, {
    today: dayPlus(today, first),
    length: Math.min(left, LONGEST_PLAN),
    atOnce: subjectsADay(question, facts),
    busy: question.busy,
  });
  // Index of the wanted day within `days`, which may start later than today. For day 3 it is 0 if
  // the plan starts there and 3 if it starts today. Counting from it makes the requested day
  // itself one of those that get the extra subjects.
  const shown = (planDay ?? first) - first;
  // What was asked for besides comes first every other day, whatever else there is.
  for (const [i, each] of days.entries()) {
    if ((i - shown) % 2 === 0 && each.subjects.length) {
      each.subjects = [...new Set([...(question.besides ?? []), ...each.subjects])].slice(0, MOST_NAMED);
    }
  }
  // Who has the plan already hears how to begin.
  const day = days[question.suggestion ? 0 : (planDay ?? -1) - first];
  // Without a wanted day the index is -1, and a day past the end finds nothing either; both go on
  // to the whole plan.
  if (day) {
    return paragraphs(
      Boolean(question.before) &&
        planDay === 0 &&
        exams.length > 0 &&
        'هنوز وقت داری؛ از همین امروز شروع کن.',
      onlyDay(day, minutes, question.timeOfDay),
      Boolean(question.suggestion) && whatToChange,
    );
  }

  const [subject, ...more] = isForAll ? [] : prepared;
  // A subject listed more than once counts as weighted, and the first name in the list is
  // presented as the heaviest, so the order and the repeats of the list both matter.
  const weighted = exams.find(({ subjects }) => new Set(subjects).size < subjects.length);
  const topics = mistakenTopics(facts, prepared);
  // Compares by identity, which works because both lists are filtered from the same facts.events.
  const besides = events.length ? near.filter(event => !events.includes(event)) : [];
  return paragraphs(
    opening,
    subject && !more.length && recorded(subject, facts),
    asksIfEnough(folded) && 'اینکه کافی است یا نه، با یک نمونه‌سؤال پیدا می‌شود.',
    amountLine(question, facts),
    question.timeOfDay && `سهم هر روز را ${question.timeOfDay} بخوان و بین درس‌ها ده دقیقه استراحت کن.`,
    planTable(
      days.filter(each => onlyOn?.includes(weekdayOf(each.day)) ?? true),
      chaptersIn(folded),
    ),
    weighted && `${weighted.subjects[0]} در این کنکور بیشترین ضریب را دارد، پس بیشتر تکرار می‌شود.`,
    ![...prepared, ...others].length && unknownSubjects,
    besides.length > 0 &&
      `این امتحان‌ها را هم داری: ${besides.map(({ title, day: on }) => `${quote(title)} (${dayText(on)})`).join('، ')}. اگر برنامه‌ی همه را با هم می‌خواهی، بنویس «برای امتحان‌هایم برنامه بریز».`,
    topics && `برای رفع اشکال از این‌ها شروع کن که خودت ثبت کرده‌ای: ${topics}.`,
    left > days.length &&
      `این برنامه‌ی ${fa(days.length)} روز اول است. بعدش دوباره بپرس تا ادامه‌اش را از روی پیشرفتت بچینم.`,
  );
}

const isHeld = /(?:^| )دار(?:م|یم)(?: |$)/;
/** "فردا منطق دارم", "شیمی دارم دوشنبه" */
export function lessonOn(question: Question, facts: StudyFacts): string | null {
  const { planDay, subjects, minutes, busy, folded } = question;
  // Today (0) and no day at all both fail here, as do questions that give a time or busy days;
  // null leaves the question to the caller.
  if (!planDay || !subjects.length || minutes !== null || busy.length || !isHeld.test(folded)) return null;
  // The day becomes the deadline and planDay is cleared, or examPlan would show that one day
  // instead of the days leading up to it.
  if (planDay > 1) return examPlan({ ...question, inDays: planDay, planDay: null }, facts);
  const first = subjects.length > 1 ? 'از سخت‌ترین شروع کن و برای هر کدام ' : '';
  return `امروز **${subjects.join(' و ')}** را آماده کن: ${first}نیم ساعت درس قبلی را مرور کن، بعد تمرین‌ها و سؤال‌های آخر درس را با کتاب بسته جواب بده. فردا صبح فقط یک نگاه کوتاه.`;
}

/** Whether there is enough time: with a plan for whoever names the subject. */
export function examReady(question: Question, facts: StudyFacts): string {
  if (question.subject) return examPlan(question, facts);
  const [first] = subjectsOf(question, findExams(question, facts)[0], facts);
  return paragraphs(
    'قولش را نمی‌توانم بدهم، چون نمی‌دانم چقدر از درس‌ها مانده.',
    verdict(facts),
    first && `از ${first} شروع کن. اگر برنامه می‌خواهی، بنویس «برنامه بده».`,
  );
}

function untilExam({ title, day }: ExamToPrepare, today: string): string {
  const left = daysBetween(today, day);
  return `${title} ${isInText(left)}${left > 0 ? ` (${dayText(day)})` : ''}.`;
}
/**
 * Changes only the wording; the supposed exam lies seven days ahead either way.
 */
const isNextWeek = /(?:^| )هفته ?ی? (?:دیگ|بعد|اینده)/;
const dateUnknown = ({ title }: ExamToPrepare, folded: string) =>
  `روز ${title} را در تقویمت پیدا نکردم، پس ${isNextWeek.test(folded) ? 'برنامه را تا هفته‌ی بعد چیدم' : 'یک برنامه‌ی هفتگی چیدم که می‌توانی هر هفته تکرارش کنی'}. تاریخش را بگو یا در [تقویم](/calendar) بنویس تا برنامه تا همان روز برود.`;
const otherDate = (exam: ComingEvent | undefined) =>
  exam && `در تقویمت ${quote(exam.title)} ${dayText(exam.day)} است؛ من همان روزی را که گفتی حساب کردم.`;

const whatToChange =
  'بگو چه چیزش را عوض کنم: سبک‌تر یا سنگین‌تر باشد، روزی چند ساعت وقت داری، کدام درس هم باشد، یا چه روزهایی نمی‌توانی.';
const leastOfAll =
  'پس همه‌اش را نخوان: سه مبحثی را انتخاب کن که معلمت بیشتر رویشان تأکید کرده، و از هر کدام خلاصه و یک مثال کتاب را ببین. بقیه اگر وقت ماند.';
const examToday = 'امروز درس تازه شروع نکن: خلاصه‌ها و اشتباه‌های قبلی‌ات را مرور کن و زود بخواب.';
function lastDay({ folded, minutes: named, before }: Question, minutes: number): string {
  const { length: count } = chaptersIn(folded);
  const isShort = count === 1 || count === 2;
  // No chapters named gives a count of 0, which the maximum turns into 1 to avoid dividing by
  // zero.
  const each = `به هر کدام **${timeText(minutes / Math.max(1, count))}** بده، از سنگین‌ترین شروع کن`;
  if (before && count) {
    return `${isShort ? 'برای همین بخش یک روز بس است' : 'می‌شود'}: ${count > 1 ? `${each} و ` : ''}اول خلاصه و مثال‌ها را ببین، بعد چند سؤال با زمان حل کن.`;
  }
  const withTime = named === null ? 'با یک روز' : `با ${formatMinutesText(named)}`;
  // The two study blocks are about a half and a third of the day in steps of five, at least 30 and
  // 20 minutes: 120 minutes give 60 and 40.
  return paragraphs(
    isShort
      ? 'برای همین بخش یک روز بس است:'
      : `${withTime} نمی‌شود همه‌چیز را خواند، پس مهم‌ترین‌ها را بخوان:`,
    count > 2 && `${each}.`,
    numbered([
      '**۱۰ دقیقه:** مبحث‌ها را بنویس و پرتکرارترین‌ها را علامت بزن.',
      `**${formatMinutesText(Math.max(30, 5 * Math.round(minutes / 10)))}:** خلاصه و مثال‌های کتاب را از همان‌ها بخوان.`,
      `**${formatMinutesText(Math.max(20, 5 * Math.round(minutes / 15)))}:** یک نمونه‌سؤال را با زمان حل کن و اشتباه‌هایت را ببین.`,
      'شب زود بخواب؛ بی‌خوابی بیشتر از یک مبحثِ نخوانده نمره کم می‌کند.',
    ]),
  );
}
