import { NO_SUBJECT } from '#contract/rules/activity';
import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FIRST_HOURS, PARTS } from '../../analytics/charts';
import type { SubjectDay } from '../../study/history';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { bestHours, bestPart, hasStudied, noStudyYet, sittings, tests, totals } from './answers';
import { named, neglectedSubjects } from './compared-subjects';
import { subjectsOfExam, verdict } from './exam-plan';
import type { Question } from './question';
import { ALL_TIME, daysText, findSpans, isRunning, lastDays, opposite, type Span, weekOf } from './spans';
import { subjectProgress } from './subject-answers';
import { amounts } from './study-amounts';
import {
  correctShare,
  figures,
  inSpan,
  minutesOf,
  notStudied,
  ofSubject,
  type Rows,
  studied,
  studyDaysOf,
  sum,
  when,
} from './study-figures';
import type { Group, StudyQuestion } from './study-question';
import { holds } from './spoken-text';
import {
  agoText,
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

const asksForPart = holds('درصد … وقت', 'درصد … مطالعه', 'سهم');

/** Nobody reads a longer table. */
const MAX_SUBJECTS = 40;

/** Answers a question about past study from the ledger, and says which days it took. */
export async function studyAnswer(question: Question, facts: StudyFacts): Promise<string> {
  if (!hasStudied(facts)) return noStudyYet;
  const { study, subjects } = question;
  const { kind, group, measure } = study;
  if (kind === 'behind') return behind(facts);
  if (asksForPart(question.folded) && subjects.length) return subjectProgress(question, facts);
  const asksForAll = !study.spans.length && !subjects.length && !group && !study.isCompared;
  if (group === 'hour' && !study.spans.length && !subjects.length) return bestHours(question, facts);
  if (kind === 'amount' && asksForAll) {
    if (measure === 'time') return totals(question, facts);
    if (measure === 'sessions') return sittings(question, facts);
    if (measure === 'tests' || measure === 'share') return tests(question, facts);
  }
  const spans = spansOf(study, subjects, facts.today);
  const [span] = spans as [Span];
  const [subject = null] = subjects;
  if (group === 'hour') return hours(subject, span, facts);

  const starts = spans.map(({ from }) => from).sort();
  const ends = spans.map(({ to }) => to).sort();
  const rows = await facts.history.days({ from: starts[0]!, to: ends.at(-1)! });
  const own = ofSubject(inSpan(rows, span), subject);
  if (kind === 'first' || kind === 'last') return edge(kind, own, subject, facts.today);
  if (kind === 'often') return often(own, subject, span);
  if (kind === 'free days') return freeDays(own, subject, span);
  if (kind === 'left') return left(own, span, facts);
  if (kind === 'overview') return overview(own, span, facts);
  const isExtreme = kind !== 'amount' && measure !== 'longest' && spans.length < 2 && subjects.length < 2;
  if (isExtreme) {
    return group === 'subject'
      ? extremeSubject(study, own, span, facts)
      : extreme(study, own, span, facts.today);
  }

  if (measure === 'average' && group === 'week') return weekly(own, subject, span);

  const each = group === 'subject' ? mostStudied(own) : [];
  const asked = subjects.length ? subjects : each.length ? each : [null];
  const isAverage = measure === 'time' && span.weekday !== undefined;
  return amounts({ measure: isAverage ? 'average' : measure, spans, subjects: asked }, rows, facts.today);
}

/** For what is surely asked, whatever else the words may say. */
const withParts = (question: Question, parts: Partial<StudyQuestion>, facts: StudyFacts) =>
  studyAnswer({ ...question, study: { ...question.study, ...parts } }, facts);
const namesPart = ({ subject, study }: Question) => subject !== null || study.spans.length > 0;

/** "کلا چطورم" asks how it goes now. */
export const studyOverview = (question: Question, facts: StudyFacts) =>
  question.study.spans.some(({ from }) => from !== ALL_TIME(facts.today).from)
    ? withParts(question, question.study.isCompared ? {} : { kind: 'overview' }, facts)
    : question.subject
      ? subjectProgress(question, facts)
      : paragraphs(verdict(facts), totals(question, facts));

export const studyTests = (question: Question, facts: StudyFacts) =>
  namesPart(question)
    ? withParts(question, { measure: question.study.measure === 'tests' ? 'tests' : 'share' }, facts)
    : tests(question, facts);

const sameHour =
  '**توصیه‌ی کلی:** صبح یا شب فرق زیادی ندارد. ساعتی خوب است که هر روز بتوانی سرش بنشینی و جای خوابت را نگیرد.';

export const studyHours = (question: Question, facts: StudyFacts) =>
  question.subject
    ? withParts(question, { group: 'hour' }, facts)
    : paragraphs(bestHours(question, facts), sameHour);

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
  if (isCompared && kind === 'amount' && subjects.length < 2 && spans.length < 2) {
    const one = spans[0] ?? findSpans('این هفته', today)[0]!;
    const other = opposite(one, today);
    if (other) return one.from > other.from ? [one, other] : [other, one];
  }
  if (spans.length) return spans;
  if (group === 'weekday') return [lastDays(today, 84)];
  if (group === 'week' && measure === 'average') return [lastDays(today, 28)];
  const isRecord = (kind === 'most' || kind === 'least') && group !== 'subject' && group !== 'hour';
  return [kind === 'first' || kind === 'last' || isRecord ? ALL_TIME(today) : lastDays(today, FACT_DAYS)];
}

function edge(kind: 'first' | 'last', rows: Rows, subject: string | null, today: string): string {
  const days = rows.filter(({ seconds }) => seconds >= 60);
  const found = kind === 'first' ? days[0] : days.at(-1);
  if (!found) return `هنوز ${notStudied(subject)}.`;
  const ago = daysBetween(found.day, today);
  const date = ago > 1 ? ` (${dayText(found.day)})` : '';
  const onDay = formatMinutesText(minutesOf(days.filter(({ day }) => day === found.day)));
  return kind === 'last'
    ? `آخرین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای، ${onDay}.`
    : `اولین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای و از آن روز تا امروز ${formatMinutesText(minutesOf(days))}.`;
}

/** All time begins with the first study. */
const startOf = (rows: Rows, { from, to }: Span) =>
  from === ALL_TIME(to).from ? (rows[0]?.day ?? to) : from;

/** In days: of a span of one weekday only those. */
function lengthOf(rows: Rows, span: Span): number {
  const start = startOf(rows, span);
  const days = daysBetween(start, span.to) + 1;
  if (span.weekday === undefined) return days;
  const before = (span.weekday - weekdayOf(start) + 7) % 7;
  return Math.ceil((days - before) / 7);
}

function often(rows: Rows, subject: string | null, span: Span): string {
  const count = studyDaysOf(rows);
  if (!count) return `${when(span)} ${notStudied(subject)}.`;
  const pause = Math.round(lengthOf(rows, span) / count);
  const rhythm = pause > 1 ? `هر ${fa(pause)} روز یک بار` : 'هر روز';
  return `${when(span)} **${fa(count)} روز** ${studied(subject)} خوانده‌ای، یعنی تقریباً ${rhythm}.`;
}

function freeDays(rows: Rows, subject: string | null, span: Span): string {
  const length = lengthOf(rows, span);
  const free = length - studyDaysOf(rows);
  if (!free) return `${when(span)} هر روز ${studied(subject)} خوانده‌ای.`;
  const said = `${when(span)} **${fa(free)} روز** از ${fa(length)} روز ${notStudied(subject)}`;
  if (free > 5 || span.weekday !== undefined) return `${said}.`;
  const days = Array.from({ length }, (_, i) => dayPlus(startOf(rows, span), i));
  const left = days.filter(key => !rows.some(row => row.day === key && row.seconds >= 60));
  return `${said}: ${left.map(dayText).join('، ')}.`;
}

function weekly(rows: Rows, subject: string | null, span: Span): string {
  const weeks = Math.max(1, lengthOf(rows, span) / 7);
  const minutes = Math.round(minutesOf(rows) / weeks);
  if (!minutes) return `${when(span)} ${notStudied(subject)}.`;
  return `${when(span)} هفته‌ای به‌طور میانگین **${formatMinutesText(minutes)}** ${studied(subject)} خوانده‌ای.`;
}

/** Which subjects have waited for days. */
function behind(facts: StudyFacts): string {
  const waiting = neglectedSubjects(facts);
  const [longest] = waiting;
  if (!longest) return 'از درس‌هایی که می‌خوانی، هیچ‌کدام بیشتر از سه روز نمانده است.';
  return paragraphs(
    `**${longest.name}** از همه بیشتر مانده: ${fa(longest.days)} روز است سراغش نرفته‌ای.`,
    waiting.length > 1 &&
      table(
        ['درس', 'آخرین مطالعه'],
        waiting.slice(0, 6).map(({ name, days }) => [name, agoText(days)]),
      ),
  );
}

function overview(rows: Rows, span: Span, { dailyGoalMinutes }: StudyFacts): string {
  const minutes = minutesOf(rows);
  if (!minutes) return `${when(span)} ${notStudied(null)}.`;
  const [top] = ranked(rows, ({ subjectName }) => subjectName, minutesOf);
  const days = lengthOf(rows, span);
  const length = `${fa(days)} روز${isRunning(span) ? 'ی که گذشته' : ''}`;
  return paragraphs(
    `${when(span)} **${formatMinutesText(minutes)}** خوانده‌ای، در ${fa(studyDaysOf(rows))} روز از ${length}. بیشترش ${studied(top!.key)} بوده: ${formatMinutesText(top!.value)}.`,
    days > 1 &&
      `یعنی روزی ${formatMinutesText(Math.round(minutes / days))}؛ هدفت ${formatMinutesText(dailyGoalMinutes)} است.`,
    sum(rows, 'tests') > 0 &&
      `${fa(sum(rows, 'tests'))} تست زده‌ای و ${percentText(correctShare(rows))} آن‌ها درست بوده.`,
  );
}

/** Those with any value, the greatest first. */
function ranked(rows: Rows, keyOf: (row: SubjectDay) => string, valueOf: (rows: Rows) => number | null) {
  const groups = new Map<string, SubjectDay[]>();
  for (const row of rows) {
    const own = groups.get(keyOf(row));
    if (own) own.push(row);
    else groups.set(keyOf(row), [row]);
  }
  return [...groups]
    .map(([key, own]) => ({ key, value: valueOf(own) ?? 0 }))
    .filter(({ value }) => value > 0)
    .sort((one, other) => other.value - one.value);
}

function mostStudied(rows: Rows): string[] {
  const seconds = new Map<string, number>();
  for (const row of rows) seconds.set(row.subjectName, (seconds.get(row.subjectName) ?? 0) + row.seconds);
  const names = [...seconds].sort(([, one], [, other]) => other - one).map(([name]) => name);
  return names.slice(0, MAX_SUBJECTS);
}

interface Period {
  noun: string;
  /** Its first day. */
  of(day: string): string;
  name(start: string, today: string): string;
}
const day: Period = { noun: 'روزت', of: key => key, name: dayText };
const periods: Partial<Record<Group, Period>> = {
  week: { noun: 'هفته‌ات', of: weekOf, name: (start, today) => daysText(start, dayPlus(start, 6), today) },
  month: { noun: 'ماهت', of: key => jalaliMonthRange(jalaliOfDayKey(key)).from, name: monthName },
  weekday: { noun: 'روز هفته‌ات', of: key => weekdayName(weekdayOf(key)), name: name => name },
};

/** The most and the least are about amounts. */
const amountOf = ({ measure }: StudyQuestion) =>
  figures[measure === 'tests' || measure === 'share' || measure === 'sessions' ? measure : 'time'];

function extreme(study: StudyQuestion, rows: Rows, span: Span, today: string): string {
  const figure = amountOf(study);
  const { noun, of, name } = periods[study.group ?? 'day'] ?? day;
  const all = ranked(rows, row => of(row.day), figure.of);
  const isMost = study.kind === 'most';
  const found = isMost ? all[0] : all.at(-1);
  if (!found) return `${when(span)} ${figure.none(null)}.`;
  return `${when(span)} ${isMost ? 'پرکارترین' : 'کم‌کارترین'} ${noun} **${name(found.key, today)}** بوده، با ${figure.text(found.value)}.${
    isMost ? '' : ' روزهای بدون مطالعه را حساب نکردم.'
  }`;
}

/** Subjects of the last weeks and of coming exams that are not among these. */
function leftOut(rows: Rows, facts: StudyFacts): string[] {
  const examined = facts.events.flatMap(event => (event.isExam ? subjectsOfExam(event, facts) : []));
  const names = new Set([...named(facts).map(({ subjectName }) => subjectName), ...examined]);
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
  const all = ranked(rows, ({ subjectName }) => subjectName, figure.of);
  if (!all.length) return `${when(span)} ${figure.none(null)}.`;
  if (study.kind === 'most') {
    const [top, next] = all;
    const rest =
      next &&
      `${top!.key === NO_SUBJECT ? 'میان درس‌ها' : 'بعدش'} ${studied(next.key)}، با ${figure.text(next.value)}.`;
    return [`${when(span)} بیشتر از همه **${studied(top!.key)}**: ${figure.text(top!.value)}.`, rest]
      .filter(Boolean)
      .join(' ');
  }
  const subjects = all.filter(({ key }) => key !== NO_SUBJECT);
  const least = subjects.at(-1);
  const left = leftOut(rows, facts);
  return paragraphs(
    least && `${when(span)} کمتر از همه **${least.key}**: ${figure.text(least.value)}.`,
    left.length > 0 && `${least ? 'در این مدت' : when(span)} از ${left.join('، ')} هیچ ثبت نکرده‌ای.`,
  );
}

async function hours(subject: string | null, span: Span, { history }: StudyFacts): Promise<string> {
  const rows = await history.hours(span);
  /** The night goes on until the morning. */
  const partOf = (hour: number) => PARTS.at(FIRST_HOURS.findLastIndex(first => first <= hour));
  const rhythm = PARTS.map(part => {
    const own = rows.filter(row => partOf(row.hour) === part && (!subject || row.subjectName === subject));
    return { part, minutes: Math.round(own.reduce((total, { seconds }) => total + seconds, 0) / 60) };
  });
  return bestPart(when(span), rhythm, studied(subject));
}
