/*
 * Answers questions about change over time: whether study or test results went up between two
 * spans, which subjects gained or fell, where the current pace leads, and how much is missing to
 * match an earlier span. The comparisons take their pair from comparedSpans, the later one first,
 * and arrays derived from it keep that order, so index 0 is now and 1 is before. Rows are loaded
 * once for each answer and then narrowed by span and subject in memory.
 */
import { NO_SUBJECT } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { ENOUGH_TESTS } from './compared-subjects';
import { usualText } from './usual-study';
import { ALL_TIME, daysBefore, findSpans, isRunning, lastDays, opposite, sameDays, type Span } from './spans';
import { shortly } from './study-amounts';
import {
  correctShare,
  daysOf,
  figures,
  inSpan,
  minutesOf,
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
import type { Answer, Question } from './question';
import { holds } from './spoken-text';
import { daysBetween, fa, paragraphs, percentText, table } from './words';

/**
 * The days that are asked about and others, as many of both where one of them isn't over. "نسبت به هفته‌ی پیش" speaks of
 * this week, "هفته‌ی پیش" alone of that one. Nothing is known of days before the first study.
 */
export function comparedSpans(
  spans: readonly Span[],
  isCompared: boolean,
  today: string,
  first = '',
): [now: Span, before: Span] {
  // All time has nothing before it to compare with, so it is skipped. If no other span is named,
  // the last FACT_DAYS days take its place.
  const [one = lastDays(today, FACT_DAYS), next] = spans.filter(({ from }) => from !== ALL_TIME(today).from);
  const other =
    next ?? (isCompared || one.to === today ? opposite(one, today) : undefined) ?? daysBefore(one);
  const [now, before] = one.from > other.from ? [one, other] : [other, one];
  const part = isRunning(now) ? sameDays(before, now, today) : before;
  // The shortened span is used only if it really ends earlier than the whole one and reaches the
  // first study. With first left at '', no day is smaller, so that second check changes nothing.
  return [
    now,
    part.to === before.to || part.to < first ? before : { ...part, name: `${before.name} تا همین روز` },
  ];
}

function changeOf(now: number, before: number, [more, less, same]: [string, string, string]): string {
  return now === before ? same : `**${now > before ? more : less}**`;
}

export const compares = holds('بیشتر', 'کمتر', 'بهتر', 'بدتر', 'نسبت به', 'مقایسه', 'در برابر');

const asksWhy = holds('چرا', 'علت', 'دلیل');
/** What is seen of why it was less. */
function reasons(latest: Rows, former: Rows, days: number, subject: string | null): string | false {
  // Only subjects of the former span can have lost time, so one that is new in the latest needs no
  // look.
  const names = [...new Set(former.map(({ subjectName }) => subjectName))];
  const drops = names
    .map(name => ({
      name,
      minutes: minutesOf(ofSubject(former, name)) - minutesOf(ofSubject(latest, name)),
    }))
    .sort((one, other) => other.minutes - one.minutes);
  const [most] = drops;
  // studyDaysOf counts days with at least 60 seconds, so a day with less is free here too. 7 days
  // with study on 4 leave 3.
  const free = days - studyDaysOf(latest);
  const seen = [
    most && most.minutes > 0 && `**${studied(most.name)}** ${formatMinutesText(most.minutes)} کمتر شده`,
    free > 0 && `${fa(free)} روز ${subject ? `سراغ ${subject} نرفته‌ای` : 'چیزی نخوانده‌ای'}`,
  ].filter(Boolean);
  return seen.length > 0 && `دلیلش را خودت بهتر می‌دانی؛ آنچه من می‌بینم این است: ${seen.join(' و ')}.`;
}

/** Says whether more was studied than before, and whether more of the tests were right. */
export const progress =
  (isAboutTime: boolean): Answer =>
  async ({ spans, subject, folded }, facts) => {
    const { today, history } = facts;
    // The whole history is loaded, not just the two spans, because its first row tells when study
    // began. This relies on the rows coming in order of day.
    const rows = await history.days({ from: ALL_TIME(today).from, to: today });
    const first = rows[0]?.day;
    const compared = comparedSpans(spans, compares(folded), today, first).map(span =>
      sinceFirst(span, first, today),
    );
    const [now, before] = compared as [Span, Span];
    // Narrowed to the subject only after first was read from all rows, so days before this
    // subject's own first study still count in the lengths.
    const days = ofSubject(rows, subject);
    const [latest, former] = [inSpan(days, now), inSpan(days, before)];
    if (!latest.length && !former.length) {
      return `${compared.map(when).join(' و ')} ${figures[isAboutTime ? 'time' : 'tests'].none(subject)}.`;
    }
    const lengths = [latest, former].map((rows, i) => daysOf(rows, compared[i]!).length);
    // Totals are compared while the longer span has at most 1.1 times the days of the shorter: 31
    // against 30 stays with totals, 7 against 3 goes by the day.
    const time = figures[timeOver(lengths)];
    const times = [latest, former].map((rows, i) => time.of(rows, lengths[i])!) as [number, number];
    // Rounded before comparing, so 79.6 and 80.4 percent both become 80 and count as no change.
    const percentOf = (rows: Rows) => Math.round(100 * correctShare(rows));
    const changes = [
      isAboutTime && changeOf(...times, ['بیشتر خوانده‌ای', 'کمتر خوانده‌ای', 'به همان اندازه خوانده‌ای']),
      Math.min(sum(latest, 'tests'), sum(former, 'tests')) >= ENOUGH_TESTS &&
        `تست‌هایت ${changeOf(percentOf(latest), percentOf(former), ['بهتر شده', 'بدتر شده', 'فرقی نکرده'])}`,
    ].filter(Boolean);
    // Without changes the question was about tests and one span had too few, since a question
    // about time always gets its own change.
    return paragraphs(
      changes.length
        ? `${now.name} نسبت به ${shortly(before)}${subject ? ` در ${subject}` : ''} ${changes.join(' و ')}.`
        : `هنوز پیدا نیست: برای مقایسه، در هر دو بازه دست‌کم ${fa(ENOUGH_TESTS)} تست لازم است.`,
      times[0] < times[1] && asksWhy(folded) && reasons(latest, former, lengths[0]!, subject),
      isAboutTime &&
        !subject &&
        `${now.name} ${lengths[0]! > 1 ? 'روزی ' : ''}${formatMinutesText(figures.daily.of(latest, lengths[0]))} خوانده‌ای. ${usualText(facts)}`,
      table(
        ['بازه', 'مطالعه', 'تست', 'درست'],
        compared.map((span, i) => {
          const rows = [latest, former][i]!;
          // Without tests the share would be 0 divided by 0, so the last cell says that none were
          // recorded.
          const tests = sum(rows, 'tests');
          return [
            span.days ? `${shortly(span)}، ${span.days}` : shortly(span),
            time.text(times[i]!),
            fa(tests),
            tests ? percentText(correctShare(rows)) : 'ثبت نشده',
          ];
        }),
      ),
    );
  };

/** How much it will be at the end of a week, month or year, at the pace of the last weeks. */
export async function forecast(
  { spans, subject }: Question,
  { today, history }: StudyFacts,
): Promise<string> {
  const span = spans.find(isRunning) ?? findSpans('این ماه', today)[0]!;
  const lately = lastDays(today, FACT_DAYS);
  // The earlier of the two starts lets one load serve both the span and the pace.
  const from = span.from < lately.from ? span.from : lately.from;
  const rows = ofSubject(await history.days({ from, to: today }), subject);
  const latest = inSpan(rows, lately);
  // With all time as the span, daysOf starts at the first row of latest, so days before it don't
  // lower the pace, while free days after it do. 600 minutes since a first row 9 days ago are
  // spread over 10 days, giving 60. Without rows it is one day and a pace of 0.
  const pace = figures.daily.of(latest, daysOf(latest, ALL_TIME(today)).length)!;
  const done = minutesOf(inSpan(rows, span));
  // Only the days after today are added, as today is already in done. 300 minutes done, a pace of
  // 60 and an end 5 days ahead make 600.
  const sum = done + pace * daysBetween(today, span.end!);
  return `${when(span)} ${formatMinutesText(done)} ${studied(subject)} خوانده‌ای. اگر مثل ${fa(FACT_DAYS)} روز گذشته روزی ${formatMinutesText(pace)} بخوانی، تا آخرش حدود **${formatMinutesText(sum)}** می‌شود.`;
}

/** How much is left until this week, month or day has as much study as the one before. */
export async function catchUp({ spans, subject }: Question, { today, history }: StudyFacts): Promise<string> {
  const before = spans.find(span => span.to < today) ?? findSpans('هفته پیش', today)[0]!;
  const now = opposite(before, today)!;
  const rows = ofSubject(await history.days({ from: before.from, to: today }), subject);
  // The goal is the whole earlier span, not just its part up to the same day. With 300 minutes
  // then and 180 now, 120 are left; an equal amount counts as reached.
  const [goal, done] = [before, now].map(span => minutesOf(inSpan(rows, span))) as [number, number];
  const rest = goal > done ? `**${formatMinutesText(goal - done)}** مانده تا به آن برسی` : 'به آن رسیده‌ای';
  return `${when(before)} ${formatMinutesText(goal)} ${studied(subject)} خوانده‌ای و ${now.name} تا حالا ${formatMinutesText(done)}؛ ${rest}.`;
}

/**
 * Rows are sorted by change, the greatest gain first, so beyond this number the subjects at the
 * bottom are not shown in the table.
 */
const SHOWN_SUBJECTS = 12;
/** Which subjects got better: by their tests, or where there are too few, by the time they got. */
export async function subjectsProgress(
  { spans, suggestion }: Question,
  { today, history }: StudyFacts,
): Promise<string> {
  const compared = comparedSpans(spans, false, today);
  const rows = await history.days({ from: compared[1].from, to: compared[0].to });
  // ranked drops subjects with less than a whole minute over the loaded days, so one with tests
  // but no time doesn't appear.
  const subjects = ranked(rows, ({ subjectName }) => subjectName, minutesOf)
    .filter(({ key }) => key !== NO_SUBJECT)
    .map(({ key }) => ({ name: key, parts: compared.map(span => ofSubject(inSpan(rows, span), key)) }));
  const tested = subjects.filter(({ parts }) => parts.every(part => sum(part, 'tests') >= ENOUGH_TESTS));
  // Shares need at least two subjects with enough tests in both spans. With one or none, all
  // subjects are compared by time, including the tested one.
  const [figure, more, less] =
    tested.length > 1
      ? [figures.share, 'تست‌هایش بهتر شده', 'تست‌هایش افت کرده']
      : [figures.time, 'وقت بیشتری از قبل گرفته', 'وقت کمتری از قبل گرفته'];
  const changes = (tested.length > 1 ? tested : subjects)
    .map(({ name, parts }) => {
      const [now, before] = parts.map(part => figure.of(part) ?? 0) as [number, number];
      return { name, now, before, change: now - before };
    })
    .sort((one, other) => other.change - one.change);
  // With a single subject both are the same entry, which can have gained or fallen but not both,
  // so it is never named twice below.
  const [best, worst] = [changes[0], changes.at(-1)];
  if (!best || !worst) return `${when(compared[0])} ${figures.time.none(null)}.`;
  // Who has the table already asks by how much.
  if (suggestion && best.change > 0) {
    return `**${best.name}** از ${figure.text(best.before)} به ${figure.text(best.now)} رسیده، یعنی **${figure.text(best.change)}** بیشتر.`;
  }
  // If nothing changed, the first entry is false and is filtered out, leaving just the words that
  // no subject fell.
  const said = [
    best.change > 0 && `**${best.name}** ${more}`,
    worst.change < 0 ? `**${worst.name}** ${less}` : 'هیچ درسی افت نکرده',
  ].filter(Boolean);
  return paragraphs(
    `${shortly(compared[0])} نسبت به ${shortly(compared[1])} ${said.join(' و ')}.`,
    table(
      ['درس', ...compared.map(shortly)],
      changes
        .slice(0, SHOWN_SUBJECTS)
        .map(({ name, now, before }) => [name, figure.text(now), figure.text(before)]),
    ),
  );
}
