/*
 * Answers questions about past study in Persian, from ledger rows that hold a day, a subject,
 * seconds and tests. The exported functions each serve one topic and either pass the question to
 * studyAnswer, often with its kind, measure or group overridden, or use a ready summary from
 * another module. studyAnswer settles which days are meant, loads their rows and lets the kind of
 * question choose the helper that writes the text. Its branches are tried in order and a question
 * can fit several, so moving one changes answers. The helpers expect rows already cut to the span,
 * while those about hours load their own.
 */
import { NO_SUBJECT } from '#contract/rules/activity';
import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FIRST_HOURS, PARTS } from '../../analytics/charts';
import { subjectTable } from '../../study/subject-table';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { advice } from './advice';
import { hasStudied, mistakes, noStudyYet, sittings, streak, tests, totals } from './answers';
import { named, neglectedSubjects } from './compared-subjects';
import { subjectsOfExam, verdict } from './exam-plan';
import { examResults } from './exam-results';
import { isSubject, type Question } from './question';
import { ALL_TIME, daysText, findSpans, isRunning, lastDays, opposite, type Span, weekOf } from './spans';
import { subjectProgress } from './subject-answers';
import { amounts, shortly } from './study-amounts';
import {
  correctShare,
  daysOf,
  daysWith,
  figures,
  inSpan,
  minutesOf,
  notStudied,
  ofSubject,
  ranked,
  type Rows,
  sinceFirst,
  studied,
  studyDaysOf,
  sum,
  timeOver,
  when,
} from './study-figures';
import { catchUp, comparedSpans, forecast, progress } from './study-progress';
import { type Group, isAboutTests, type StudyQuestion } from './study-question';
import { holds } from './spoken-text';
import {
  agoText,
  bullets,
  dayPlus,
  daysBetween,
  dayText,
  fa,
  monthName,
  paragraphs,
  percentText,
  table,
  weekdayName,
  weekdayOf,
} from './words';

const namesGroup = holds('عمومی', 'اختصاصی', 'تخصصی');
const groupsOfSubjects = ['درس‌های عمومی', 'درس‌های اختصاصی'];
/**
 * The group must exist in the subject table, or loading this module throws.
 */
const generalSubjects = new Set(subjectTable['دروس عمومی']!.map(([, name]) => name));
/** Compares the subjects that all students have with those of their track. */
async function groups({ spans, measure }: StudyQuestion, { history, today }: StudyFacts): Promise<string> {
  const asked = spans.length ? spans : [lastDays(today, FACT_DAYS)];
  // Day keys sort as text in order of time, so the first one is the earliest start. One load from
  // there to today covers all the spans, and amounts cuts out each of them itself.
  const rows = await history.days({ from: asked.map(({ from }) => from).sort()[0]!, to: today });
  // Renaming each subject to its group lets amounts treat the two groups as if they were subjects.
  // What isSubject rejects has to go first, because any name that is not general would be counted
  // in the second group.
  const grouped = rows
    .filter(({ subjectName }) => isSubject(subjectName))
    .map(row => ({ ...row, subjectName: groupsOfSubjects[generalSubjects.has(row.subjectName) ? 0 : 1]! }));
  return amounts({ measure, spans: asked, subjects: groupsOfSubjects }, grouped, today);
}

const asksForPart = holds('درصد … وقت', 'درصد … مطالعه', 'سهم');

const nameOf = ({ subjectName }: Rows[number]) => subjectName;
/** Nobody reads a longer table. */
const MAX_SUBJECTS = 40;

/** Answers a question about past study from the ledger, and says which days it took. */
export async function studyAnswer(question: Question, facts: StudyFacts): Promise<string> {
  if (!hasStudied(facts)) return noStudyYet;
  const { subjects } = question;
  // Most helpers speak of the first subject only; without any it is null, which stands for all
  // study.
  const [subject = null] = subjects;
  const isLeft = question.study.kind === 'behind';
  if (isLeft && !subject) return behind(facts);
  // With a subject, being behind becomes the question when it was last studied. The spans are
  // emptied so that spansOf takes all time; otherwise a named week could hide the last day.
  const study: StudyQuestion = isLeft ? { ...question.study, kind: 'last', spans: [] } : question.study;
  const { kind, group, measure } = study;
  if (asksForPart(question.folded) && subject) return subjectProgress(question, facts);
  if (!subject && namesGroup(question.folded)) return groups(study, facts);
  if (kind === 'progress') return progress(study, subject, facts);
  if (kind === 'forecast') return forecast(study, subject, facts);
  if (kind === 'catch up') return catchUp(study, subject, facts);
  // This comes after progress, forecast and catch up, so those kinds win even when studyHours has
  // set the group. Only the first span is used.
  if (group === 'hour') return hours(study.spans[0] ?? lastDays(facts.today, FACT_DAYS), subject, facts);
  if (kind === 'enough' && !subject) return paragraphs(verdict(facts), totals(question, facts));
  // When nothing narrows the question, the ready summaries answer it from the facts without
  // loading any rows here. Other measures go on below.
  const asksForAll = !study.spans.length && !subject && !group && !study.isCompared;
  if (kind === 'amount' && asksForAll) {
    if (measure === 'time') return totals(question, facts);
    if (measure === 'sessions') return sittings(question, facts);
    if (measure === 'tests' || measure === 'share') return tests(question, facts);
  }
  const asked = spansOf(study, subjects, facts.today);
  const areSeveral = asked.length > 1;
  // Several spans need the whole ledger, because sinceFirst is given the day of the very first
  // row. A single span loads just its own days. Both this and edge rely on rows that come in order
  // of days.
  const rows = await facts.history.days(areSeveral ? ALL_TIME(facts.today) : asked[0]!);
  const spans = areSeveral ? asked.map(span => sinceFirst(span, rows[0]?.day, facts.today)) : asked;
  const [span] = spans as [Span];
  // This has to get the rows of all subjects, as it compares the asked ones with the average of
  // the rest; the helpers below get only the subject's own rows.
  if (kind === 'enough') return enough(inSpan(rows, span), subjects, span);
  const own = ofSubject(inSpan(rows, span), subject);
  if (kind === 'first' || kind === 'last') return edge(kind, own, subject, facts.today);
  const isOfNow = !subject && !study.spans.length;
  if (kind === 'often') {
    return paragraphs(often(own, subject, span), isOfNow && (await streak(question, facts)));
  }
  if (kind === 'free days') return freeDays(own, subject, span);
  if (kind === 'left') return left(own, span, facts);
  if (kind === 'overview') return overview(own, subject, span, facts);
  // With two spans or two subjects, "more" asks for a comparison and not for a record, so it goes
  // on to amounts. The longest sitting does too, being a maximum already.
  const isExtreme = kind !== 'amount' && measure !== 'longest' && spans.length < 2 && subjects.length < 2;
  if (isExtreme) {
    return group === 'subject'
      ? extremeSubject(study, own, span, facts)
      : extreme(study, own, subject, span, facts.today);
  }

  // Seconds and tests are added only to put the subjects in order: an hour without tests gives
  // 3600, and 20 tests without time give 20. A subject with tests alone thus still has a weight.
  // The table in amounts sorts again by the measure asked.
  const each =
    group === 'subject' ? ranked(own, nameOf, rows => sum(rows, 'seconds') + sum(rows, 'tests')) : [];
  // If no subject was found, a single null asks for all study, since amounts can't work with an
  // empty list.
  const all = each.length ? each.slice(0, MAX_SUBJECTS).map(({ key }) => key) : [null];
  // A running span counts up to its planned end. On a Monday this week has 3 days so far, from
  // Saturday on, but counts as 7, the same as the week before.
  const lengths = spans.map(({ from, to, end = to }) => daysBetween(from, end) + 1);
  const time = span.weekdays ? 'daily' : study.isCompared ? timeOver(lengths) : 'time';
  // Only a question about one night's plain study time gets the extra line, and the hours are
  // loaded only if that day has any study.
  const isOfNight = namesNight(question.folded) && time === 'time' && measure === 'time' && !areSeveral;
  return paragraphs(
    amounts(
      { measure: measure === 'time' ? time : measure, spans, subjects: subject ? subjects : all },
      rows,
      facts.today,
    ),
    isOfNight && minutesOf(own) > 0 && (await atNight(span, subject, facts)),
  );
}

const namesNight = holds('دیشب', 'پریشب', 'امشب');
/** How much of a day's study was in its last part. */
async function atNight(span: Span, subject: string | null, { history }: StudyFacts): Promise<string> {
  const start = FIRST_HOURS.at(-1)!;
  const seconds = (await history.hours(span))
    .filter(row => row.hour >= start && (!subject || row.subjectName === subject))
    .reduce((total, row) => total + row.seconds, 0);
  // Less than a minute counts as nothing. From there on it is rounded, so 90 seconds are told as 2
  // minutes.
  return seconds >= 60
    ? `از ساعت ${fa(start)} به بعد **${formatMinutesText(Math.round(seconds / 60))}** بوده.`
    : `از ساعت ${fa(start)} به بعد چیزی ثبت نکرده‌ای.`;
}

/** For what is surely asked, whatever else the words may say. */
const withParts = (question: Question, parts: Partial<StudyQuestion>, facts: StudyFacts) =>
  studyAnswer({ ...question, study: { ...question.study, ...parts } }, facts);
const namesPart = ({ subject, study }: Question) => subject !== null || study.spans.length > 0;

const asksForProgress = ({ study }: Question) => study.kind === 'progress';

/** "کلا چطورم" asks how it goes now. */
export function studyOverview(question: Question, facts: StudyFacts) {
  const { study, subject } = question;
  if (study.kind === 'often' || study.kind === 'enough') return studyAnswer(question, facts);
  // A span that reaches back to the beginning, as "کلا" gives, doesn't count as naming a time;
  // such a question gets the verdict on how things stand.
  const namesSpan = study.spans.some(({ from }) => from !== ALL_TIME(facts.today).from);
  if (namesSpan || asksForProgress(question)) {
    // An overview takes one span and progress a pair, so three or more keep the kind they came
    // with.
    if (study.spans.length > 2) return studyAnswer(question, facts);
    const isProgress = study.isCompared || asksForProgress(question);
    return withParts(question, { kind: isProgress ? 'progress' : 'overview' }, facts);
  }
  return subject ? subjectProgress(question, facts) : paragraphs(verdict(facts), totals(question, facts));
}

const asksHowMany = holds('چند', 'تعداد');
const asksForTime = holds('خوند', 'ساعت', 'وقت');

/** Subjects are compared by their tests, unless the question speaks of time. */
export function studySubject(question: Question, facts: StudyFacts) {
  const { folded, subjects, study } = question;
  // If no word speaks of reading, hours or time, the measure of time is not taken at its word, and
  // the subjects are compared by their share of correct answers.
  if (subjects.length > 1 && study.measure === 'time' && !asksForTime(folded)) {
    return withParts(question, { measure: 'share' }, facts);
  }
  // These need figures of chosen days or several subjects; any other question about a subject gets
  // its general progress, unless it asks for progress over time.
  const isAnswered =
    subjects.length > 1 ||
    study.kind === 'often' ||
    study.kind === 'enough' ||
    (isAboutTests(study.measure) && asksHowMany(folded));
  return isAnswered || asksForProgress(question)
    ? studyAnswer(question, facts)
    : subjectProgress(question, facts);
}

export const studyExams = async (question: Question, facts: StudyFacts) =>
  paragraphs(
    asksForProgress(question) && (await studyAnswer(question, facts)),
    await examResults(question, facts),
  );

const isCareless = holds('بی دقت', 'حواس');
const asksForHelp = holds('چکار', 'چجور', 'چطور', 'زیاد', 'خیلی', 'همش', 'همیشه', 'کم کنم', 'کمک');

export function studyMistakes(question: Question, facts: StudyFacts) {
  const { folded, study } = question;
  // Asking how many comes first, so that a question with both a number and a span gets a count; a
  // span alone keeps the kind of question and changes only the measure.
  if (asksHowMany(folded)) return withParts(question, { kind: 'amount', measure: 'wrong' }, facts);
  if (study.spans.length) return withParts(question, { measure: 'wrong' }, facts);
  // Carelessness gets its advice even if no help is asked for, while the general advice on wrong
  // answers needs a word that asks for it.
  const help = isCareless(folded) ? advice.carelessness : asksForHelp(folded) && advice['wrong-answers'];
  return paragraphs(mistakes(question, facts), help);
}

/**
 * A named subject or span is answered from the ledger. A measure that has nothing to do with
 * tests, such as time, is replaced by the share of correct answers.
 */
export const studyTests = (question: Question, facts: StudyFacts) =>
  namesPart(question) || asksForProgress(question)
    ? withParts(
        question,
        { measure: isAboutTests(question.study.measure) ? question.study.measure : 'share' },
        facts,
      )
    : tests(question, facts);

const sameHour =
  '**توصیه‌ی کلی:** صبح یا شب فرق زیادی ندارد. ساعتی خوب است که هر روز بتوانی سرش بنشینی و جای خوابت را نگیرد.';

const asksForStart = holds('شروع');
export async function studyHours(question: Question, facts: StudyFacts) {
  const best = await withParts(question, { group: 'hour' }, facts);
  // The general advice on hours is left out for a single day or a subject, where it would not fit
  // the question.
  const isOneDay = question.study.spans.some(({ from, to }) => from === to);
  if (question.subject || isOneDay) return best;
  const start =
    asksForStart(question.folded) && 'ساعت شروعت را جدا حساب نمی‌کنم، ولی می‌دانم چه وقت بیشتر می‌خوانی.';
  return paragraphs(start, best, sameHour);
}

const shortBreaks =
  '**توصیه‌ی کلی:** ۲۵ تا ۵۰ دقیقه بخوان و بعد ۵ تا ۱۰ دقیقه استراحت کن. بعد از سه چهار بار، نیم ساعت.';

export const studySittings = (question: Question, facts: StudyFacts) =>
  namesPart(question) || question.study.measure === 'longest'
    ? withParts(question, { measure: question.study.measure === 'longest' ? 'longest' : 'sessions' }, facts)
    : paragraphs(sittings(question, facts), shortBreaks);

/** Those that are asked for, or else what such a question mostly means. */
function spansOf(
  { spans, kind, group, measure, isCompared }: StudyQuestion,
  subjects: string[],
  today: string,
): Span[] {
  // A comparison that names one span or none gets its counterpart from opposite: "این هفته" is set
  // against the week before. The one that starts later comes first. Where opposite finds nothing,
  // the usual choice below applies.
  if (isCompared && kind === 'amount' && subjects.length < 2 && spans.length < 2) {
    const one = spans[0] ?? findSpans('این هفته', today)[0]!;
    const other = opposite(one, today);
    if (other) return one.from > other.from ? [one, other] : [other, one];
  }
  if (spans.length) return spans;
  // 84 days are exactly 12 weeks, so each weekday occurs equally often and none gains by the
  // choice of days. The 28 days below are 4 whole weeks for the same reason.
  if (group === 'weekday') return [lastDays(today, 84)];
  if (measure === 'weekly') return [lastDays(today, 28)];
  // The best or worst day, week or month is sought in the whole ledger, but the most or least
  // studied subject only in recent days.
  const isRecord = (kind === 'most' || kind === 'least') && group !== 'subject' && group !== 'hour';
  return [kind === 'first' || kind === 'last' || isRecord ? ALL_TIME(today) : lastDays(today, FACT_DAYS)];
}

function edge(kind: 'first' | 'last', rows: Rows, subject: string | null, today: string): string {
  // Rows under a minute don't count as study, here and in the helpers below that test for 60
  // seconds.
  const days = rows.filter(({ seconds }) => seconds >= 60);
  const found = kind === 'first' ? days[0] : days.at(-1);
  if (!found) return `هنوز ${notStudied(subject)}.`;
  const ago = daysBetween(found.day, today);
  // The date is added only from two days ago on; today and yesterday are clear without it.
  const date = ago > 1 ? ` (${dayText(found.day)})` : '';
  // A day can have several rows, one for each subject, so all of that day are added up.
  const onDay = formatMinutesText(minutesOf(days.filter(({ day }) => day === found.day)));
  return kind === 'last'
    ? `آخرین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای، ${onDay}.`
    : `اولین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای و از آن روز تا امروز ${formatMinutesText(minutesOf(days))}.`;
}

function often(rows: Rows, subject: string | null, span: Span): string {
  const count = studyDaysOf(rows);
  if (!count) return `${when(span)} ${notStudied(subject)}.`;
  // For 12 study days out of 30 this is 2.5, rounded to every 3 days; 21 out of 30 give 1.43,
  // which is told as every day. The return above keeps count from being 0.
  const pause = Math.round(daysOf(rows, span).length / count);
  const rhythm = pause > 1 ? `هر ${fa(pause)} روز یک بار` : 'هر روز';
  return `${when(span)} **${fa(count)} روز** ${studied(subject)} خوانده‌ای، یعنی تقریباً ${rhythm}.`;
}

/** Whether subjects get as much time as the others. */
function enough(rows: Rows, subjects: string[], span: Span): string {
  const all = ranked(rows, nameOf, minutesOf).filter(({ key }) => key !== NO_SUBJECT);
  // Study without a subject is left out of the average. With 300, 200 and 100 minutes it is 200,
  // and only the last subject is below it. Without any subject it is NaN, which makes no subject
  // too little, and the closing sentence is dropped.
  const average = all.reduce((total, { value }) => total + value, 0) / all.length;
  const minutes = (subject: string) => minutesOf(ofSubject(rows, subject));
  const few = subjects.filter(subject => minutes(subject) < average);
  return paragraphs(
    `${when(span)}:`,
    bullets(
      subjects.map(subject =>
        minutes(subject)
          ? `${subject}: **${formatMinutesText(minutes(subject))}**، ${percentText(minutes(subject) / minutesOf(rows))} مطالعه‌ات`
          : `${subject}: هیچ ثبت نکرده‌ای`,
      ),
    ),
    all.length > 1 &&
      `به هر درسی که خوانده‌ای به‌طور میانگین ${formatMinutesText(Math.round(average))} رسیده، پس ${
        few.length ? `**${few.join(' و ')}** را کم می‌خوانی` : 'کم نمی‌خوانی'
      }.`,
  );
}

function freeDays(rows: Rows, subject: string | null, span: Span): string {
  const days = daysOf(rows, span);
  // The minute must lie in a single row: a day with 40 seconds in each of two subjects is still
  // free.
  const free = days.filter(key => !rows.some(row => row.day === key && row.seconds >= 60));
  if (!free.length) return `${when(span)} هر روز ${studied(subject)} خوانده‌ای.`;
  const said = `${when(span)} **${fa(free.length)} روز** از ${fa(days.length)} روز ${notStudied(subject)}`;
  // Up to five free days are listed by date; more are only counted.
  return free.length > 5 ? `${said}.` : `${said}: ${free.map(dayText).join('، ')}.`;
}

/** Which subjects have waited for days. */
function behind(facts: StudyFacts): string {
  const waiting = neglectedSubjects(facts);
  const [longest] = waiting;
  // Within this function the name studied is this set and hides the imported function that puts a
  // subject into words.
  const studied = new Set(named(facts).map(({ subjectName }) => subjectName));
  const unstudied = examinedSubjects(facts).filter(name => !studied.has(name));
  const left =
    unstudied.length > 0 &&
    `از **${unstudied.join('، ')}** هیچ ثبت نکرده‌ای، با اینکه امتحانش را در پیش داری.`;
  if (!longest) {
    return paragraphs(left, 'از درس‌هایی که می‌خوانی، هیچ‌کدام بیشتر از سه روز نمانده است.');
  }
  return paragraphs(
    left,
    `**${longest.name}** از همه بیشتر مانده: ${fa(longest.days)} روز است سراغش نرفته‌ای.`,
    waiting.length > 1 &&
      table(
        ['درس', 'آخرین مطالعه'],
        waiting.slice(0, 6).map(({ name, days }) => [name, agoText(days)]),
      ),
  );
}

async function overview(rows: Rows, subject: string | null, span: Span, facts: StudyFacts): Promise<string> {
  const { dailyGoalMinutes, history, today } = facts;
  const minutes = minutesOf(rows);
  if (!minutes) return `${when(span)} ${notStudied(subject)}.`;
  // Days without study count here, too. With 600 minutes on 5 of 7 days, the average told below is
  // 86 minutes a day, not 120.
  const days = daysOf(rows, span).length;
  const length =
    days > 1
      ? `، در ${fa(studyDaysOf(rows))} روز از ${fa(days)} روز${isRunning(span) ? 'ی که گذشته' : ''}`
      : '';
  const reached = daysWith(dailyGoalMinutes, rows);
  const [now, before] = comparedSpans({ spans: [span], isCompared: false }, today);
  // The earlier span is loaded and mentioned only if comparedSpans hands back the very same span
  // object; if it chose another one, the amount above would not match the comparison.
  const former = now === span ? minutesOf(ofSubject(await history.days(before), subject)) : 0;
  return paragraphs(
    `${when(span)} **${formatMinutesText(minutes)}** ${subject ? `${subject} ` : ''}خوانده‌ای${length}.${
      former ? ` ${shortly(before)} ${formatMinutesText(former)} بود.` : ''
    }`,
    days > 1 &&
      !subject &&
      `یعنی روزی ${formatMinutesText(Math.round(minutes / days))}. هدفت ${formatMinutesText(dailyGoalMinutes)} است و ${reached ? `**${fa(reached)} روز**` : 'هیچ روزی'} به آن ${reached ? 'رسیده‌ای' : 'نرسیده‌ای'}.`,
    !subject &&
      bullets(
        ranked(rows, nameOf, minutesOf)
          .slice(0, 8)
          .map(({ key, value }) => `${studied(key)}: ${formatMinutesText(value)}`),
      ),
    sum(rows, 'tests') > 0 &&
      `${fa(sum(rows, 'tests'))} تست زده‌ای و ${percentText(correctShare(rows))} آن‌ها درست بوده.`,
  );
}

/**
 * A way to gather days: of gives each day the key of its period, and name puts such a key into
 * words. Days with the same key are added up by extreme.
 */
interface Period {
  noun: string;
  /** Its first day. */
  of(day: string): string;
  name(start: string, today: string): string;
}
const day: Period = { noun: 'روزت', of: key => key, name: dayText };
/**
 * Groups without an entry fall back to single days in extreme. The key of a weekday is its name
 * already, so it is shown as it is.
 */
const periods: Partial<Record<Group, Period>> = {
  week: { noun: 'هفته‌ات', of: weekOf, name: (start, today) => daysText(start, dayPlus(start, 6), today) },
  month: { noun: 'ماهت', of: key => jalaliMonthRange(jalaliOfDayKey(key)).from, name: monthName },
  weekday: { noun: 'روز هفته‌ات', of: key => weekdayName(weekdayOf(key)), name: name => name },
};

/** The most and the least are about amounts. */
const amountOf = ({ measure }: StudyQuestion) =>
  figures[isAboutTests(measure) || measure === 'sessions' ? measure : 'time'];

function extreme(
  study: StudyQuestion,
  rows: Rows,
  subject: string | null,
  span: Span,
  today: string,
): string {
  const figure = amountOf(study);
  const { noun, of, name } = periods[study.group ?? 'day'] ?? day;
  const all = ranked(rows, row => of(row.day), figure.of);
  const isMost = study.kind === 'most';
  const isOfWeeks = study.group === 'weekday' && daysBetween(span.from, span.to) > 7;
  // Ranking finds only weekdays that have an amount. In a span of more than a week, one that
  // occurred but has none is therefore the true least, and has to be looked for first.
  if (!isMost && all.length && isOfWeeks) {
    const weekdays = new Set(daysOf(rows, span).map(of));
    const free = [...weekdays].filter(weekday => !all.some(({ key }) => key === weekday));
    if (free.length) {
      return `${when(span)} **${free.map(name => `${name}‌ها`).join(' و ')}** ${figure.none(subject)}.`;
    }
  }
  // What has only begun is no least.
  const isOver = ({ key }: { key: string }) => study.group === 'weekday' || key !== of(today);
  // The ranking runs from most to least, so the least is sought from its end. If the current
  // period is the only one, it is taken after all.
  const found = isMost ? all[0] : (all.findLast(isOver) ?? all[0]);
  if (!found) return `${when(span)} ${figure.none(subject)}.`;
  return `${when(span)} ${isMost ? 'پرکارترین' : 'کم‌کارترین'} ${noun} **${name(found.key, today)}** بوده، با ${figure.text(found.value)}.${
    isMost || isOfWeeks ? '' : ' روزهای بدون مطالعه را حساب نکردم.'
  }`;
}

const examinedSubjects = (facts: StudyFacts) => [
  ...new Set(facts.events.flatMap(event => (event.isExam ? subjectsOfExam(event, facts) : []))),
];

/** Subjects of the last weeks and of coming exams that are not among these. */
function leftOut(rows: Rows, facts: StudyFacts): string[] {
  const names = new Set([...named(facts).map(({ subjectName }) => subjectName), ...examinedSubjects(facts)]);
  // A subject with less than a minute in each of its rows still counts as left out.
  return [...names].filter(name => !ofSubject(rows, name).some(({ seconds }) => seconds >= 60));
}

function left(rows: Rows, span: Span, facts: StudyFacts): string {
  const names = leftOut(rows, facts);
  return names.length
    ? `${when(span)} از **${names.join('، ')}** هیچ ثبت نکرده‌ای.`
    : `${when(span)} همه‌ی درس‌هایی را که معمولاً می‌خوانی خوانده‌ای.`;
}

/** Study without a subject counts, but is none. */
function extremeSubject(study: StudyQuestion, rows: Rows, span: Span, facts: StudyFacts): string {
  const figure = amountOf(study);
  const all = ranked(rows, nameOf, figure.of);
  if (!all.length) return `${when(span)} ${figure.none(null)}.`;
  if (study.kind === 'most') {
    const [top, next] = all;
    // If study without a subject leads, the next entry is introduced as the first among the
    // subjects and not as the second.
    const among = top!.key === NO_SUBJECT ? 'میان درس‌ها' : 'بعدش';
    const second = next ? ` ${among} ${studied(next.key)}، با ${figure.text(next.value)}.` : '';
    return `${when(span)} بیشتر از همه **${studied(top!.key)}**: ${figure.text(top!.value)}.${second}`;
  }
  const subjects = all.filter(({ key }) => key !== NO_SUBJECT);
  const least = subjects.at(-1);
  // Subjects without any study can't appear in the ranking, so they are named beside the least
  // studied one. If all study was without a subject, they are the whole answer.
  const left = leftOut(rows, facts);
  return paragraphs(
    least && `${when(span)} کمتر از همه **${least.key}**: ${figure.text(least.value)}.`,
    left.length > 0 && `${least ? 'در این مدت' : when(span)} از ${left.join('، ')} هیچ ثبت نکرده‌ای.`,
  );
}

/** At which part of the day most of it was studied; of a single day, also between which hours. */
async function hours(span: Span, subject: string | null, { history }: StudyFacts): Promise<string> {
  const rows = (await history.hours(span)).filter(row => !subject || row.subjectName === subject);
  // Starting all parts at 0 keeps those without study in the list.
  const minutes = new Map(PARTS.map(part => [part, 0]));
  // FIRST_HOURS must ascend and match PARTS by position. An hour before its first entry gives
  // index -1, which at() turns into the last part; square brackets would give undefined.
  for (const row of rows) {
    /** The night goes on until the morning. */
    const part = PARTS.at(FIRST_HOURS.findLastIndex(first => first <= row.hour))!;
    minutes.set(part, minutes.get(part)! + row.seconds / 60);
  }
  const text = (each: number) => formatMinutesText(Math.round(each));
  const list = (parts: [string, number][]) => bullets(parts.map(([part, each]) => `${part}: ${text(each)}`));
  if (span.from === span.to) {
    // Each row covers a whole clock hour, so the end is the last hour plus one: rows at 8, 9 and
    // 14 are told as between 8 and 15.
    const all = rows.filter(({ seconds }) => seconds >= 60).map(({ hour }) => hour);
    if (!all.length) return `${when(span)} ${notStudied(subject)}.`;
    return paragraphs(
      `${when(span)} میان ساعت **${fa(Math.min(...all))}** و **${fa(Math.max(...all) + 1)}** ${studied(subject)} خوانده‌ای. دقیقه‌ی شروع و پایان را ندارم.`,
      list([...minutes].filter(([, each]) => each >= 1)),
    );
  }
  const [best, ...rest] = [...minutes].sort(([, one], [, other]) => other - one);
  const sum = [...minutes.values()].reduce((total, each) => total + each, 0);
  // Below an hour in total no favourite time is claimed. This also keeps the share below from
  // being divided by 0.
  if (sum < 60) {
    return `${when(span)} کمتر از یک ساعت ${studied(subject)} خوانده‌ای. با این مقدار نمی‌شود گفت کدام ساعت مال توست.`;
  }
  return paragraphs(
    `${when(span)} بیشتر از همه **${best![0]}** ${studied(subject)} خوانده‌ای: ${text(best![1])}، یعنی ${percentText(best![1] / sum)} کل آن.`,
    list(rest),
  );
}
