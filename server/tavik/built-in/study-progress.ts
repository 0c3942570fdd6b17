import { formatMinutesText } from '#contract/rules/minutes-text';
import { FACT_DAYS, type StudyFacts } from '../study-facts';
import { ENOUGH_TESTS } from './compared-subjects';
import { ALL_TIME, isRunning, lastDays, opposite, sameDays, type Span } from './spans';
import { shortly } from './study-amounts';
import { correctShare, inSpan, minutesOf, ofSubject, type Rows, sum } from './study-figures';
import { isAboutTests, type StudyQuestion } from './study-question';
import { dayPlus, daysBetween, fa, paragraphs, percentText, table } from './words';

/** The days that are asked about and those before them, as many of both. */
function comparedSpans(named: readonly Span[], today: string): [now: Span, before: Span] {
  const [one = lastDays(today, FACT_DAYS), next] = named.filter(({ from }) => from !== ALL_TIME(today).from);
  const length = daysBetween(one.from, one.to) + 1;
  const other = next ??
    opposite(one, today) ?? {
      from: dayPlus(one.from, -length),
      to: dayPlus(one.from, -1),
      name: `${fa(length)} روز پیش از آن`,
    };
  const [now, before] = one.from > other.from ? [one, other] : [other, one];
  const part = isRunning(now) ? sameDays(before, now, today) : before;
  return [now, part.to === before.to ? before : { ...part, name: `${before.name} تا همین روز` }];
}

function changeOf(now: number, before: number, [more, less, same]: [string, string, string]): string {
  return now === before ? same : `**${now > before ? more : less}**`;
}

/** Says whether more was studied than before, and whether more of the tests were right. */
export async function progress(
  { spans, measure }: StudyQuestion,
  subject: string | null,
  { today, history }: StudyFacts,
): Promise<string> {
  const compared = comparedSpans(spans, today);
  const [now, before] = compared;
  const days = ofSubject(await history.days({ from: before.from, to: now.to }), subject);
  const [latest, former] = [inSpan(days, now), inSpan(days, before)];
  const percentOf = (rows: Rows) => Math.round(100 * correctShare(rows));
  const changes = [
    !isAboutTests(measure) &&
      changeOf(minutesOf(latest), minutesOf(former), [
        'بیشتر خوانده‌ای',
        'کمتر خوانده‌ای',
        'به همان اندازه خوانده‌ای',
      ]),
    Math.min(sum(latest, 'tests'), sum(former, 'tests')) >= ENOUGH_TESTS &&
      `تست‌هایت ${changeOf(percentOf(latest), percentOf(former), ['بهتر شده', 'بدتر شده', 'فرقی نکرده'])}`,
  ].filter(Boolean);
  return paragraphs(
    changes.length
      ? `${now.name} نسبت به ${shortly(before)}${subject ? ` در ${subject}` : ''} ${changes.join(' و ')}.`
      : `هنوز پیدا نیست: برای مقایسه، در هر دو بازه دست‌کم ${fa(ENOUGH_TESTS)} تست لازم است.`,
    table(
      ['بازه', 'مطالعه', 'تست', 'درست'],
      compared.map((span, i) => {
        const rows = [latest, former][i]!;
        const tests = sum(rows, 'tests');
        return [
          span.days ? `${shortly(span)}، ${span.days}` : shortly(span),
          formatMinutesText(minutesOf(rows)),
          fa(tests),
          tests ? percentText(correctShare(rows)) : 'ثبت نشده',
        ];
      }),
    ),
  );
}
