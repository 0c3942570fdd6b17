// From `StudyFacts.history`: what was studied in the days that a question names.
import { NO_SUBJECT } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FIRST_HOURS, PARTS } from '../../analytics/charts';
import { subjectTable } from '../../study/subject-table';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { streak, totals } from './fact-answers';
import { named, neglectedSubjects } from './compared-subjects';
import { subjectsOfExam } from './exam-plan';
import { verdict } from './usual-study';
import { type Answer, isSubject, type Question } from './question';
import { minutesNamed } from './question-day';
import { ALL_TIME, findSpans, isRunning, lastDays, opposite, partsOf, type Span } from './spans';
import { holds } from './spoken-text';
import { amounts, shortly } from './study-amounts';
import {
  correctShare,
  daysOf,
  daysWith,
  type Measure,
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
import { comparedSpans } from './study-progress';
import { subjectProgress } from './subject-answers';
import { agoText, bullets, daysBetween, dayText, fa, paragraphs, percentText, table } from './words';

/** The days that are asked about, or else the last ones. */
export const spanOf = ({ spans: [span] }: Question, today: string, days = FACT_DAYS): Span =>
  span ?? lastDays(today, days);

/**
 * Keeps only the rows of the asked subject. Whatever needs the total of all subjects, such as a
 * share of the time, must read `history.days` itself.
 */
export const rowsOf = async ({ subject }: Question, span: Span, { history }: StudyFacts) =>
  ofSubject(await history.days(span), subject);

interface Asked {
  measure: Measure;
  /** Time is compared by the day where the spans are of unlike length. */
  isCompared?: boolean;
  /**
   * Must hold at least one, since the first decides whether weekdays are asked about.
   */
  spans: Span[];
}

/** A figure of each subject in each span. Nothing is known of days before the first study. */
async function figuresIn(
  { measure, isCompared, spans: asked }: Asked,
  { subjects }: Question,
  { history, today }: StudyFacts,
): Promise<string> {
  // A single span reads just its own rows. Several are all served from one reading of the whole
  // history, whose first row also tells the day of the first study.
  const isOne = asked.length === 1;
  const rows = await history.days(isOne ? asked[0]! : ALL_TIME(today));
  // Relies on the rows being in order of days. A single span is passed on as it was asked.
  const spans = isOne ? asked : asked.map(span => sinceFirst(span, rows[0]?.day, today));
  // Weekdays are looked for in the first span only, and they change the measure only for time and
  // averages.
  const isRhythm = spans[0]!.weekdays && (measure === 'time' || measure === 'average');
  // A running span counts with its full length up to `end`, not just up to today.
  const lengths = spans.map(({ from, to, end = to }) => daysBetween(from, end) + 1);
  const time = isCompared && measure === 'time' ? timeOver(lengths) : measure;
  // Without a subject, the list holds a single null, which stands for all study.
  return amounts(
    {
      measure: isRhythm ? 'daily' : time,
      spans,
      subjects: subjects.length ? subjects : [null],
      isSummed: !isCompared,
    },
    rows,
    today,
  );
}

/**
 * Returns an answer rather than giving one, so that a measure can be set before any question is
 * known. The number of days matters only for questions that name no span.
 */
export const amount =
  (measure: Measure, days = FACT_DAYS): Answer =>
  (question, facts) => {
    const { spans } = question;
    const asked = spans.length ? spans : [spanOf(question, facts.today, days)];
    return figuresIn({ measure, spans: asked }, question, facts);
  };

/** As an amount, but for all study what there is to say of it. */
export const amountOr =
  (measure: Measure, all: Answer): Answer =>
  (question, facts) =>
    (question.subject || question.spans.length ? amount(measure) : all)(question, facts);

/** "دیشب" may mean the whole day before. */
export async function time(question: Question, facts: StudyFacts): Promise<string> {
  // A subject takes precedence: with one named, words for groups of subjects are ignored.
  if (!question.subject && namesGroup(question.folded)) return groups(question, facts);
  // `totals` answers only if neither a subject nor a span is named.
  const all = await amountOr('time', totals)(question, facts);
  // For a night, the figure of the evening hours comes first and that of the whole span after it,
  // so both readings are answered.
  return question.spans[0]?.isNight ? paragraphs(await atPartOfDay(question, facts), all) : all;
}

const partsNamed = /(?:^| )(صبح|ظهر|عصر|بعد ?از ?ظهر|شب)/;
/**
 * Pairs `PARTS` with `FIRST_HOURS` by position, so both need the same order, with the hours
 * ascending. An hour before the first of them gives -1, and `at(-1)` then takes the last part.
 */
const partOfDay = (hour: number) => PARTS.at(FIRST_HOURS.findLastIndex(first => first <= hour))!; // the night ends in the morning

/** How much was studied in the mornings, at night and so on. */
export async function atPartOfDay(question: Question, facts: StudyFacts): Promise<string> {
  const { folded, subject } = question;
  const span = spanOf(question, facts.today);
  // A span that is a night itself decides the part, whatever other part the text names.
  const named = span.isNight ? 'شب' : partsNamed.exec(folded)?.[1];
  if (!named) return hours(question, facts);
  // Names that `PARTS` lacks are counted as "عصر".
  const part = PARTS.includes(named) ? named : 'عصر';
  // For a night, only the hours from the start of the last part count. Hours after midnight, which
  // `partOfDay` would also give to the night, are left out, as they carry the date of the span but
  // follow the night before.
  const minutes = (await facts.history.hours(span))
    .filter(({ hour }) => (span.isNight ? hour >= FIRST_HOURS.at(-1)! : partOfDay(hour) === part))
    .filter(({ subjectName }) => !subject || subjectName === subject)
    .reduce((total, { seconds }) => total + seconds / 60, 0);
  const days = daysBetween(span.from, span.to) + 1;
  // The plural ending joins a name in "ر" directly, while other names need a zero-width non-joiner
  // before it.
  const said = `${when(span)} ${part}${days > 1 ? (part.endsWith('ر') ? 'ها' : '‌ها') : ''}`;
  // Less than a minute counts as nothing, or the answer could name a time of 0 minutes.
  if (minutes < 1) return `${said} ${notStudied(subject)}.`;
  // Divides by all days of the span, studied or not: 210 minutes in 7 days are 30 a day.
  const aDay = days > 1 ? `، یعنی روزی ${formatMinutesText(Math.round(minutes / days))}` : '';
  return `${said} **${formatMinutesText(Math.round(minutes))}** ${studied(subject)} خوانده‌ای${aDay}.`;
}

const isAboutTests = holds('تست');
const isAboutShare = holds('درصد');
const namesUsual = holds('میانگین', 'معمول', 'همیشه');
const namesGroup = holds('عمومی', 'اختصاصی', 'تخصصی');
/**
 * The order matters: `groups` picks the general subjects by index 0 and the others by index 1.
 */
const groupsOfSubjects = ['درس‌های عمومی', 'درس‌های اختصاصی'];
const generalSubjects = new Set(subjectTable['دروس عمومی']!.map(([, name]) => name));
/** Compares the subjects that all students have with those of their track. */
async function groups(question: Question, { history, today }: StudyFacts): Promise<string> {
  const span = spanOf(question, today);
  // Each row gets the name of its group in place of its subject, so `amounts` can add up groups as
  // if they were subjects. Rows whose name is not that of a subject are dropped first, or they
  // would all land in the second group.
  const rows = (await history.days(span))
    .filter(({ subjectName }) => isSubject(subjectName))
    .map(row => ({ ...row, subjectName: groupsOfSubjects[generalSubjects.has(row.subjectName) ? 0 : 1]! }));
  return amounts({ measure: 'time', spans: [span], subjects: groupsOfSubjects }, rows, today);
}

/** Of two subjects or spans. One span is compared with the one that it suggests. */
export const compared =
  (sort: 'time' | 'share'): Answer =>
  (question, facts) => {
    const { subjects, spans, subject, folded } = question;
    // A question about percentages wins over the sort that was set, and one about tests only
    // replaces time.
    const measure = isAboutShare(folded) ? 'share' : sort === 'time' && isAboutTests(folded) ? 'tests' : sort;
    const { today } = facts;
    if (!subject && namesGroup(folded)) return groups(question, facts);
    // With no span named, this week is the one to compare.
    const [one = findSpans('این هفته', today)[0]!] = spans;
    const usual = namesUsual(folded) && lastDays(today, FACT_DAYS);
    // A second span is looked for only if the question does not bring two things to compare
    // already. The usual amount, meaning the last `FACT_DAYS` days, comes before the span that the
    // first one suggests.
    const other = spans.length < 2 && subjects.length < 2 && (usual || opposite(one, today));
    // The span that begins later comes first.
    const pair = other ? [one, other].sort((first, next) => (first.from > next.from ? -1 : 1)) : spans;
    // Two subjects without a span are compared over the default days.
    const asked = pair.length ? pair : [spanOf(question, today)];
    return figuresIn({ measure, isCompared: true, spans: asked }, question, facts);
  };

/** Nobody reads a longer table. */
const MAX_SUBJECTS = 40;

/** A figure of each subject. */
export const bySubject =
  (measure: 'time' | 'share'): Answer =>
  async (question, facts) => {
    const span = spanOf(question, facts.today);
    const rows = await facts.history.days(span);
    // Shares are ranked by the number of tests, not by the share itself, so a subject with one
    // correct test does not lead the list.
    const all = ranked(rows, nameOf, own => sum(own, measure === 'time' ? 'seconds' : 'tests'));
    // With no rows, a single null asks `amounts` for all study, so the list is never empty.
    const subjects = all.length ? all.slice(0, MAX_SUBJECTS).map(({ key }) => key) : [null];
    return amounts({ measure, spans: [span], subjects }, rows, facts.today);
  };

export async function longestSession(question: Question, facts: StudyFacts): Promise<string> {
  const span = spanOf(question, facts.today);
  // Sorts a copy, as `sort` would otherwise reorder the array it was given. Among equally long
  // sessions the earlier row stays first.
  const [longest] = [...(await rowsOf(question, span, facts))].sort(
    (one, other) => other.longestSeconds - one.longestSeconds,
  );
  if (!longest) return `${when(span)} ${notStudied(question.subject)}.`;
  // Rounded down, so that a session of 59 minutes and 50 seconds is not told as an hour.
  return `${when(span)} بلندترین جلسه‌ات **${formatMinutesText(Math.floor(longest.longestSeconds / 60))}** بوده، ${dayText(longest.day)}.`;
}

/**
 * The lookaheads take nothing, so the group captures the unit itself: "روز" both from "هر روز" and
 * from "روز به روز".
 */
const asksForEach = /(?:^| )(?:هر (?=روز|هفته|ماه)|(?=روز به روز))(\S+)/;
/** Days, weeks or months one by one: "هر روز این هفته چقدر خوندم", "سه هفته اخیرو مقایسه کن" */
export function oneByOne(question: Question, facts: StudyFacts) {
  const { folded, spans } = question;
  const unit = asksForEach.exec(folded)?.[1];
  const span = spanOf(question, facts.today, 7);
  // Asking for days overrides the parts that a span brings along, such as the weeks of "سه هفته
  // اخیر". Without a unit and without parts, the span is split into days.
  const parts = (unit !== 'روز' && span.parts) || partsOf(span, unit ?? 'روز', facts.today);
  // Several named spans are taken as they are, and a span that cannot be split is shown whole.
  return figuresIn({ measure: 'time', spans: spans.length > 1 ? spans : (parts ?? [span]) }, question, facts);
}

export const edge =
  (kind: 'first' | 'last'): Answer =>
  async (question, facts) => {
    const { subject } = question;
    const { today } = facts;
    // Looks through all time unless a span is named. Rows under a minute are dropped, so a session
    // opened by mistake is not the first or last study.
    const days = (await rowsOf(question, question.spans[0] ?? ALL_TIME(today), facts)).filter(
      ({ seconds }) => seconds >= 60,
    );
    // Takes the ends of the list, which holds only while the rows are in order of days.
    const found = kind === 'first' ? days[0] : days.at(-1);
    if (!found) return `هنوز ${notStudied(subject)}.`;
    const ago = daysBetween(found.day, today);
    // The date is added from two days ago on; today and yesterday need none.
    const date = ago > 1 ? ` (${dayText(found.day)})` : '';
    const onDay = days.filter(({ day }) => day === found.day);
    // For all study, the subjects of that day are listed, each once. With a subject named, they
    // would only repeat it.
    const subjects = subject ? '' : `${[...new Set(onDay.map(nameOf))].map(studied).join(' و ')}، `;
    return kind === 'last'
      ? `آخرین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای: ${subjects}${formatMinutesText(minutesOf(onDay))}.`
      : `اولین بار **${agoText(ago)}**${date} ${studied(subject)} خوانده‌ای و از آن روز تا امروز ${formatMinutesText(minutesOf(days))}.`;
  };

/** How often, and for all study also how many days in a row. */
export async function regularity(question: Question, facts: StudyFacts): Promise<string> {
  const { subject, spans } = question;
  const span = spanOf(question, facts.today);
  const rows = await rowsOf(question, span, facts);
  const count = studyDaysOf(rows);
  if (!count) return `${when(span)} ${notStudied(subject)}.`;
  const days = daysOf(rows, span).length;
  // 10 days of 30 give a pause of 3 and are told as once every 3 days. 25 of 30 give a pause of 1
  // and 6 days a week, and 28 of 30 round to 7, which is told as every day. `count` is not 0 here,
  // so the division holds.
  const [pause, aWeek] = [Math.round(days / count), Math.round((7 * count) / days)];
  const often = aWeek < 7 ? `هفته‌ای ${fa(aWeek)} روز` : 'هر روز';
  const rhythm = pause > 1 ? `هر ${fa(pause)} روز یک بار` : often;
  // The streak is about all study up to now, so it is left out if a subject or a span is named.
  return paragraphs(
    `${when(span)} **${fa(count)} روز** ${studied(subject)} خوانده‌ای، یعنی تقریباً ${rhythm}.`,
    !subject && !spans.length && streak(question, facts),
  );
}

/** In tests a day. */
const ENOUGH_A_DAY = 15;

/** Whether subjects get as much time as the others, or whether there are enough tests. */
export async function enough(question: Question, facts: StudyFacts): Promise<string> {
  const { subjects } = question;
  if (isAboutTests(question.folded)) {
    const days = spanOf(question, facts.today);
    // Days without tests count too: 140 tests in 14 days are 10 a day, even if they were solved on
    // two of them.
    const aDay = Math.round(
      sum(await rowsOf(question, days, facts), 'tests') / (daysBetween(days.from, days.to) + 1),
    );
    return `${when(days)} روزی حدود **${fa(aDay)} تست** زده‌ای؛ ${
      aDay < ENOUGH_A_DAY
        ? `کم است. روزی ${fa(ENOUGH_A_DAY)} تا بزن، از مبحثی که همان روز خوانده‌ای`
        : 'خوب است'
    }، و غلط‌هایت را همان روز بررسی کن.`;
  }
  // Without a subject there is nothing to compare, so the verdict on all study answers, or the
  // totals if there is none.
  if (!subjects.length) return verdict(facts) ?? totals(question, facts);
  const span = spanOf(question, facts.today);
  const rows = await facts.history.days(span);
  // Time without a subject is left out, as it would shift the average of the real ones.
  const all = ranked(rows, nameOf, minutesOf).filter(({ key }) => key !== NO_SUBJECT);
  // For 300, 200 and 100 minutes the average is 200, and only the subject with 100 is below it.
  // With no subjects this is NaN, which no comparison passes, and the sentence that would print it
  // needs at least two.
  const average = all.reduce((total, { value }) => total + value, 0) / all.length;
  const few = subjects.filter(subject => minutesOf(ofSubject(rows, subject)) < average);
  return paragraphs(
    shares(span, rows, subjects),
    all.length > 1 &&
      `به هر درسی که خوانده‌ای به‌طور میانگین ${formatMinutesText(Math.round(average))} رسیده، پس ${
        few.length ? `**${few.join(' و ')}** را کم می‌خوانی` : 'کم نمی‌خوانی'
      }.`,
  );
}

/** Which part of the time went to each subject. */
export async function timeShares(question: Question, facts: StudyFacts): Promise<string> {
  const span = spanOf(question, facts.today);
  const rows = await facts.history.days(span);
  const all = ranked(rows, nameOf, minutesOf).map(({ key }) => key);
  if (!all.length) return `${when(span)} ${notStudied(null)}.`;
  if (question.subjects.length) return shares(span, rows, question.subjects);
  // Subjects that were left out are named only if the question is about all of them.
  const left = leftOut(rows, facts);
  return paragraphs(
    shares(span, rows, all.slice(0, MAX_SUBJECTS)),
    left.length > 0 && `از **${left.join('، ')}** هیچ ثبت نکرده‌ای، پس کمی از وقتت را به آن بده.`,
  );
}

/**
 * The rows must be those of all subjects, since their sum is the whole that each percentage refers
 * to. It cannot be 0 where it divides, because a subject with minutes is part of it.
 */
function shares(span: Span, rows: Rows, subjects: string[]): string {
  const lines = subjects.map(subject => {
    const minutes = minutesOf(ofSubject(rows, subject));
    return minutes
      ? `${subject}: **${formatMinutesText(minutes)}**، ${percentText(minutes / minutesOf(rows))} مطالعه‌ات`
      : `${subject}: هیچ ثبت نکرده‌ای`;
  });
  // Drops the comma that may close the name of the span, as a colon follows.
  return paragraphs(`${when(span).replace(/،$/, '')}:`, bullets(lines));
}

export async function freeDays(question: Question, facts: StudyFacts): Promise<string> {
  const { subject } = question;
  const span = spanOf(question, facts.today);
  const rows = await rowsOf(question, span, facts);
  const days = daysOf(rows, span);
  // A day is free unless one of its rows has a full minute. Rows are not added up for this: two of
  // 40 seconds leave the day free.
  const free = days.filter(key => !rows.some(row => row.day === key && row.seconds >= 60));
  if (!free.length) return `${when(span)} هر روز ${studied(subject)} خوانده‌ای.`;
  const said = `${when(span)} **${fa(free.length)} روز** از ${fa(days.length)} روز ${notStudied(subject)}`;
  // The dates are listed for up to 10 free days; beyond that only the number is told.
  return free.length > 10 ? `${said}.` : `${said}: ${free.map(dayText).join('، ')}.`;
}

/** Which subjects have waited for days. */
export function neglected(question: Question, facts: StudyFacts): string | Promise<string> {
  // The spans are emptied so that the last study is looked for in all time, not just in the days
  // that the question names.
  if (question.subject) return edge('last')({ ...question, spans: [] }, facts);
  const waiting = neglectedSubjects(facts);
  // The first one is told as having waited longest, so `neglectedSubjects` has to return them in
  // that order.
  const [longest] = waiting;
  const known = new Set(named(facts).map(({ subjectName }) => subjectName));
  // A subject with an exam ahead but no recorded study has no last day, so it cannot be among
  // those waiting and is told separately.
  const unstudied = examinedSubjects(facts).filter(name => !known.has(name));
  return paragraphs(
    unstudied.length > 0 &&
      `از **${unstudied.join('، ')}** هیچ ثبت نکرده‌ای، با اینکه امتحانش را در پیش داری.`,
    longest
      ? `**${longest.name}** از همه بیشتر مانده: ${fa(longest.days)} روز است سراغش نرفته‌ای.`
      : 'از درس‌هایی که می‌خوانی، هیچ‌کدام بیشتر از سه روز نمانده است.',
    waiting.length > 1 &&
      table(
        ['درس', 'آخرین مطالعه'],
        waiting.slice(0, 6).map(({ name, days }) => [name, agoText(days)]),
      ),
  );
}

/**
 * Several exams may cover the same subject, hence the set.
 */
const examinedSubjects = (facts: StudyFacts) => [
  ...new Set(facts.events.flatMap(event => (event.isExam ? subjectsOfExam(event, facts) : []))),
];

/** Subjects of the last weeks and of coming exams that are not among these. */
export function leftOut(rows: Rows, facts: StudyFacts): string[] {
  const names = new Set([...named(facts).map(({ subjectName }) => subjectName), ...examinedSubjects(facts)]);
  // A subject counts as studied once a single row of it has a full minute.
  return [...names].filter(name => !ofSubject(rows, name).some(({ seconds }) => seconds >= 60));
}

export async function notStudiedAtAll(question: Question, facts: StudyFacts): Promise<string> {
  const span = spanOf(question, facts.today);
  const names = leftOut(await facts.history.days(span), facts);
  return names.length
    ? `${when(span)} از **${names.join('، ')}** هیچ ثبت نکرده‌ای.`
    : `${when(span)} همه‌ی درس‌هایی را که معمولاً می‌خوانی خوانده‌ای.`;
}

/** How it went in some days, or else how it goes. */
export async function overview(question: Question, facts: StudyFacts): Promise<string> {
  const { subject } = question;
  const { dailyGoalMinutes, history, today } = facts;
  // All time is passed over, so a question about it gets the same general answer as one without a
  // span.
  const span = question.spans.find(({ from }) => from !== ALL_TIME(today).from);
  if (!span) {
    return subject ? subjectProgress(question, facts) : paragraphs(verdict(facts), totals(question, facts));
  }
  // From here on, the figures are those of the subject if one is named; the goal and the list of
  // subjects are only for all study.
  const rows = await rowsOf(question, span, facts);
  const minutes = minutesOf(rows);
  if (!minutes) return `${when(span)} ${notStudied(subject)}.`;
  const days = daysOf(rows, span).length;
  const length =
    days > 1
      ? `، در ${fa(studyDaysOf(rows))} روز از ${fa(days)} روز${isRunning(span) ? 'ی که گذشته' : ''}`
      : '';
  // The goal is for all study together, so this count is used only where no subject is named.
  const reached = daysWith(dailyGoalMinutes, rows);
  const [now, before] = comparedSpans([span], false, today);
  // The span before is read only if `comparedSpans` gave back the very same object, that is, left
  // the asked span unchanged. Otherwise the two would not match the minutes told above, and no
  // comparison is made. A former 0 leaves the sentence out, too.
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

export const nameOf = ({ subjectName }: Rows[number]) => subjectName;

/** At which part of the day most of it was studied; of a single day, also between which hours. */
export async function hours(question: Question, facts: StudyFacts): Promise<string> {
  const { subject } = question;
  const span = spanOf(question, facts.today);
  // A night begins with the last part of the day; other spans take all hours.
  const first = span.isNight ? FIRST_HOURS.at(-1)! : 0;
  const rows = (await facts.history.hours(span)).filter(
    row => row.hour >= first && (!subject || row.subjectName === subject),
  );
  // Every part starts at 0, so those without study are still listed for longer spans, and the
  // `get` below always finds its key.
  const minutes = new Map(PARTS.map(part => [part, 0]));
  for (const row of rows) {
    const part = partOfDay(row.hour);
    minutes.set(part, minutes.get(part)! + row.seconds / 60);
  }
  const text = (each: number) => formatMinutesText(Math.round(each));
  const list = (parts: [string, number][]) => bullets(parts.map(([part, each]) => `${part}: ${text(each)}`));
  // A single day gets its hours, as a favourite part of the day needs more than one.
  if (span.from === span.to) {
    const all = rows.filter(({ seconds }) => seconds >= 60).map(({ hour }) => hour);
    if (!all.length) {
      return `${when(span)} ${first ? `از ساعت ${fa(first)} به بعد ` : ''}${notStudied(subject)}.`;
    }
    // The history knows whole hours only. The last one is told by its end: study in the hours 9
    // and 20 lies between 9 and 21.
    return paragraphs(
      `${when(span)} میان ساعت **${fa(Math.min(...all))}** و **${fa(Math.max(...all) + 1)}** ${studied(subject)} خوانده‌ای. دقیقه‌ی شروع و پایان را ندارم.`,
      list([...minutes].filter(([, each]) => each >= 1)),
    );
  }
  const [best, ...rest] = [...minutes].sort(([, one], [, other]) => other - one);
  const total = [...minutes.values()].reduce((all, each) => all + each, 0);
  // Under an hour in all, no part of the day is called the best. This also keeps the division
  // below from a total of 0.
  if (total < 60) {
    return `${when(span)} کمتر از یک ساعت ${studied(subject)} خوانده‌ای. با این مقدار نمی‌شود گفت کدام ساعت مال توست.`;
  }
  return paragraphs(
    `${when(span)} بیشتر از همه **${best![0]}** ${studied(subject)} خوانده‌ای: ${text(best![1])}، یعنی ${percentText(best![1] / total)} کل آن.`,
    list(rest),
  );
}

/** When tests were solved last, and how that went. */
export async function lastTests(question: Question, facts: StudyFacts): Promise<string> {
  const { subject } = question;
  // Without the filter, the last row could be a day of study with no tests.
  const rows = (await rowsOf(question, ALL_TIME(facts.today), facts)).filter(({ tests }) => tests > 0);
  const last = rows.at(-1)?.day;
  if (!last) return `هنوز تستی${subject ? ` از ${subject}` : ''} ثبت نکرده‌ای.`;
  const onDay = rows.filter(({ day }) => day === last);
  // Each row of that day gets its own number of tests and share, so several subjects are not mixed
  // into one percentage.
  return `آخرین تست‌هایت **${agoText(daysBetween(last, facts.today))}** بوده: ${onDay
    .map(row => `${fa(row.tests)} تست ${studied(row.subjectName)}، ${percentText(correctShare([row]))} درست`)
    .join('؛ ')}.`;
}

/** "چند روز بالای ۶ ساعت خوندم" */
export async function daysOver(question: Question, facts: StudyFacts): Promise<string> {
  const minutes = minutesNamed(question.folded);
  // With no limit named, the question is only how many days were studied.
  if (!minutes) return amount('days')(question, facts);
  const span = spanOf(question, facts.today);
  const rows = await rowsOf(question, span, facts);
  const days = ranked(rows, ({ day }) => day, minutesOf);
  const isBelow = /(?:^| )(?:زیر|کمتر|پایین)/.test(question.folded);
  // The comparison is turned round for "below". With a limit of 360, a day of 400 is kept for
  // "above" and one of 300 for "below"; a day of exactly 360 counts as above. Days without any
  // rows are not in the list, so they do not count as below.
  const found = days.filter(({ value }) => value >= minutes !== isBelow);
  // The days are ranked by minutes, so their keys have to be sorted again to find the latest.
  const last = found
    .map(({ key }) => key)
    .sort()
    .at(-1);
  const limit = `${isBelow ? 'کمتر از' : 'دست‌کم'} ${formatMinutesText(minutes)}`;
  // If no day fits, the highest value is told instead, which is the first of the ranking.
  return last
    ? `${when(span)} **${fa(found.length)} روز** ${limit} خوانده‌ای، آخرین بار ${dayText(last)}.`
    : `${when(span)} هیچ روزی ${limit} نخوانده‌ای. بیشترینش ${formatMinutesText(days[0]?.value ?? 0)} بوده.`;
}
