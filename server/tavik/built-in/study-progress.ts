import { NO_SUBJECT } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { ENOUGH_TESTS } from './compared-subjects';
import { usualMinutes } from './exam-plan';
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
  const [one = lastDays(today, FACT_DAYS), next] = spans.filter(({ from }) => from !== ALL_TIME(today).from);
  const other =
    next ?? (isCompared || one.to === today ? opposite(one, today) : undefined) ?? daysBefore(one);
  const [now, before] = one.from > other.from ? [one, other] : [other, one];
  const part = isRunning(now) ? sameDays(before, now, today) : before;
  return [
    now,
    part.to === before.to || part.to < first ? before : { ...part, name: `${before.name} تا همین روز` },
  ];
}

function changeOf(now: number, before: number, [more, less, same]: [string, string, string]): string {
  return now === before ? same : `**${now > before ? more : less}**`;
}

const compares = holds('بیشتر', 'کمتر', 'بهتر', 'بدتر', 'نسبت به', 'مقایسه', 'در برابر');

const asksWhy = holds('چرا', 'علت', 'دلیل');
/** What is seen of why it was less. */
function reasons(latest: Rows, former: Rows, days: number): string | false {
  const names = [...new Set(former.map(({ subjectName }) => subjectName))];
  const drops = names
    .map(name => ({
      name,
      minutes: minutesOf(ofSubject(former, name)) - minutesOf(ofSubject(latest, name)),
    }))
    .sort((one, other) => other.minutes - one.minutes);
  const [most] = drops;
  const free = days - studyDaysOf(latest);
  const seen = [
    most && most.minutes > 0 && `**${studied(most.name)}** ${formatMinutesText(most.minutes)} کمتر شده`,
    free > 0 && `${fa(free)} روز چیزی نخوانده‌ای`,
  ].filter(Boolean);
  return seen.length > 0 && `دلیلش را خودت بهتر می‌دانی؛ آنچه من می‌بینم این است: ${seen.join(' و ')}.`;
}

/** Says whether more was studied than before, and whether more of the tests were right. */
export const progress =
  (isAboutTime: boolean): Answer =>
  async ({ spans, subject, folded }, facts) => {
    const { today, history, dailyGoalMinutes } = facts;
    const rows = await history.days({ from: ALL_TIME(today).from, to: today });
    const first = rows[0]?.day;
    const compared = comparedSpans(spans, compares(folded), today, first).map(span =>
      sinceFirst(span, first, today),
    );
    const [now, before] = compared as [Span, Span];
    const days = ofSubject(rows, subject);
    const [latest, former] = [inSpan(days, now), inSpan(days, before)];
    if (!latest.length && !former.length) {
      return `${compared.map(when).join(' و ')} ${figures[isAboutTime ? 'time' : 'tests'].none(subject)}.`;
    }
    const lengths = [latest, former].map((rows, i) => daysOf(rows, compared[i]!).length);
    const time = figures[timeOver(lengths)];
    const times = [latest, former].map((rows, i) => time.of(rows, lengths[i])!) as [number, number];
    const percentOf = (rows: Rows) => Math.round(100 * correctShare(rows));
    const usual = usualMinutes(facts);
    const changes = [
      isAboutTime && changeOf(...times, ['بیشتر خوانده‌ای', 'کمتر خوانده‌ای', 'به همان اندازه خوانده‌ای']),
      Math.min(sum(latest, 'tests'), sum(former, 'tests')) >= ENOUGH_TESTS &&
        `تست‌هایت ${changeOf(percentOf(latest), percentOf(former), ['بهتر شده', 'بدتر شده', 'فرقی نکرده'])}`,
    ].filter(Boolean);
    return paragraphs(
      changes.length
        ? `${now.name} نسبت به ${shortly(before)}${subject ? ` در ${subject}` : ''} ${changes.join(' و ')}.`
        : `هنوز پیدا نیست: برای مقایسه، در هر دو بازه دست‌کم ${fa(ENOUGH_TESTS)} تست لازم است.`,
      times[0] < times[1] && asksWhy(folded) && reasons(latest, former, lengths[0]!),
      isAboutTime &&
        !subject &&
        `${now.name} ${lengths[0]! > 1 ? 'روزی ' : ''}${formatMinutesText(figures.daily.of(latest, lengths[0]))} خوانده‌ای. هدفت ${formatMinutesText(dailyGoalMinutes)} است${usual === null ? '' : ` و روزهایی که درس می‌خوانی معمولاً ${formatMinutesText(usual)} می‌خوانی`}.`,
      table(
        ['بازه', 'مطالعه', 'تست', 'درست'],
        compared.map((span, i) => {
          const rows = [latest, former][i]!;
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
  const from = span.from < lately.from ? span.from : lately.from;
  const rows = ofSubject(await history.days({ from, to: today }), subject);
  const latest = inSpan(rows, lately);
  const pace = figures.daily.of(latest, daysOf(latest, ALL_TIME(today)).length)!;
  const done = minutesOf(inSpan(rows, span));
  const sum = done + pace * daysBetween(today, span.end!);
  return `${when(span)} ${formatMinutesText(done)} ${studied(subject)} خوانده‌ای. اگر مثل ${fa(FACT_DAYS)} روز گذشته روزی ${formatMinutesText(pace)} بخوانی، تا آخرش حدود **${formatMinutesText(sum)}** می‌شود.`;
}

/** How much is left until this week, month or day has as much study as the one before. */
export async function catchUp({ spans, subject }: Question, { today, history }: StudyFacts): Promise<string> {
  const before = spans.find(span => span.to < today) ?? findSpans('هفته پیش', today)[0]!;
  const now = opposite(before, today)!;
  const rows = ofSubject(await history.days({ from: before.from, to: today }), subject);
  const [goal, done] = [before, now].map(span => minutesOf(inSpan(rows, span))) as [number, number];
  const rest = goal > done ? `**${formatMinutesText(goal - done)}** مانده تا به آن برسی` : 'به آن رسیده‌ای';
  return `${when(before)} ${formatMinutesText(goal)} ${studied(subject)} خوانده‌ای و ${now.name} تا حالا ${formatMinutesText(done)}؛ ${rest}.`;
}

const SHOWN_SUBJECTS = 6;
/** Which subjects got more time than before, and where more of the tests are right. */
export async function subjectsProgress({ spans }: Question, { today, history }: StudyFacts): Promise<string> {
  const [now, before] = comparedSpans(spans, false, today);
  const rows = await history.days({ from: before.from, to: now.to });
  const [latest, former] = [inSpan(rows, now), inSpan(rows, before)];
  const percentOf = (own: Rows) =>
    sum(own, 'tests') >= ENOUGH_TESTS ? Math.round(100 * correctShare(own)) : null;
  const subjects = ranked(rows, ({ subjectName }) => subjectName, minutesOf)
    .filter(({ key }) => key !== NO_SUBJECT)
    .slice(0, SHOWN_SUBJECTS)
    .map(({ key: name }) => {
      const [own, old] = [latest, former].map(each => ofSubject(each, name)) as [Rows, Rows];
      const percents = [percentOf(own), percentOf(old)] as const;
      const [percent, oldPercent] = percents;
      const change = percent === null || oldPercent === null ? null : percent - oldPercent;
      return { name, minutes: minutesOf(own), more: minutesOf(own) - minutesOf(old), percents, change };
    });
  if (!subjects.length) return `${when(now)} ${figures.time.none(null)}.`;
  const byTests = subjects.filter(({ change }) => change !== null);
  const sorted =
    byTests.length > 1
      ? [...byTests].sort((one, other) => other.change! - one.change!)
      : [...subjects].sort((one, other) => other.more - one.more);
  const [best, worst] = [sorted[0]!, sorted.at(-1)!];
  const by = byTests.length > 1 ? 'تست‌های' : 'زمان';
  const change = (subject: typeof best) => (by === 'زمان' ? subject.more : subject.change!);
  const percentText = (percent: number | null) => (percent === null ? 'کم' : `${fa(percent)} درصد`);
  return paragraphs(
    [
      change(best) > 0 && `${by} **${best.name}** از همه بهتر شده`,
      change(worst) < 0 && `${by} **${worst.name}** افت کرده`,
    ]
      .filter(Boolean)
      .join(' و ') +
      `${change(best) <= 0 && change(worst) >= 0 ? 'فرق زیادی نکرده' : ''}؛ ${now.name} نسبت به ${shortly(before)}.`,
    table(
      ['درس', 'مطالعه', 'تست درست', 'قبلاً'],
      subjects.map(({ name, minutes, percents }) => [
        name,
        formatMinutesText(minutes),
        ...percents.map(percentText),
      ]),
    ),
  );
}
