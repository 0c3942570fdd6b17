/*
 * Turns questions about the daily study goal into Persian sentences, comparing the minutes in the
 * facts and in the stored history with `dailyGoalMinutes`. The kind of span decides the path: one
 * with an `end` is still running and gets the goal multiplied over its days, a past one of several
 * days gets a count of the days that reached the goal, and a single day is compared with the goal
 * directly. `goalOutlook` and `rightGoal` also set the goal against what the student usually
 * studies, and have other answers for when no usual amount is known.
 */
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { StudyFacts } from '../study-facts';
import { goalLine } from './fact-answers';
import { usualMinutes, usualText, verdict } from './usual-study';
import { howMuch } from './habits';
import type { Question } from './question';
import { minutesMore, minutesNamed } from './question-day';
import { ALL_TIME, findSpans, lastDays, type Span } from './spans';
import { spanOf } from './history-answers';
import { daysWith, minutesOf, ranked, when } from './study-figures';
import { daysBetween, dayText, fa, paragraphs } from './words';

/** The goal is one for each day. "اگه دو ساعت دیگه بخونم چی" */
export async function goalToday(question: Question, facts: StudyFacts): Promise<string> {
  const [span] = question.spans;
  if (span?.end) return (await restOfGoal(span, facts)).text;
  if (span && span.from < facts.today) return goalOfSpan(question, facts);
  // Neither null nor 0 counts as extra minutes, so both go on to the answers about the goal as it
  // stands.
  const more = minutesMore(question.folded);
  if (!more && question.isAskedOn) return restOfToday(facts);
  if (!more) return paragraphs(goalLine(facts), 'هدف روزانه‌ات را هر وقت خواستی می‌توانی عوض کنی.');
  // With 60 minutes done, "two more hours" and a goal of 240, the sum is 180 and 60 are still
  // left.
  const sum = facts.todayMinutes + more;
  const left = facts.dailyGoalMinutes - sum;
  return `با ${formatMinutesText(more)} دیگر، امروز ${formatMinutesText(sum)} می‌شود، ${
    left > 0 ? `و **${formatMinutesText(left)}** تا هدفت می‌ماند` : '**و به هدفت می‌رسی**'
  }.`;
}

/** For whoever has heard the goal. */
function restOfToday({ todayMinutes, dailyGoalMinutes }: StudyFacts): string {
  const left = dailyGoalMinutes - todayMinutes;
  if (left <= 0) return 'چیزی نمانده: به هدف امروزت رسیده‌ای.';
  // Both divisions round up, so the sittings cover what is left and none is longer than `SITTING`:
  // 100 minutes give 3 sittings of 34.
  const sittings = Math.ceil(left / SITTING);
  return `**${formatMinutesText(left)}** مانده، یعنی ${fa(sittings)} نوبت ${fa(Math.ceil(left / sittings))} دقیقه‌ای. اگر دیروقت است، یک نوبت بخوان و بقیه‌اش را رها کن؛ همان هم حساب است.`;
}
/** In minutes. */
const SITTING = 45;

/** How much is left of the goal for a running week or month, and how much of that falls on each day. */
async function restOfGoal({ end = '', ...span }: Span, { history, dailyGoalMinutes, today }: StudyFacts) {
  // Both ends count, hence the added day: a week with a goal of 120 minutes a day asks for 840.
  // The default for `end` only satisfies the type, as the callers check that the span has one.
  const sum = (daysBetween(span.from, end) + 1) * dailyGoalMinutes;
  const left = sum - minutesOf(await history.days(span));
  // Today is one of the days that remain: 300 minutes with an end two days ahead make 100 a day.
  // Once the goal is reached this is zero or less, which `goalOutlook` relies on.
  const aDay = Math.ceil(left / (daysBetween(today, end) + 1));
  const rest =
    left > 0
      ? `**${formatMinutesText(left)}** مانده، یعنی تا ${dayText(end)} روزی ${formatMinutesText(aDay)}.`
      : 'به آن رسیده‌ای.';
  return { aDay, rest, text: `هدفت برای ${span.name} ${formatMinutesText(sum)} است؛ ${rest}` };
}

/** On how many days it was reached. */
export async function goalDays(question: Question, facts: StudyFacts): Promise<string> {
  const { dailyGoalMinutes, today, history } = facts;
  const span = spanOf(question, today);
  const days = daysWith(dailyGoalMinutes, await history.days(span));
  // All time is recognised by its first day and gets no "of so many days".
  const length =
    span.from === ALL_TIME(today).from ? '' : ` از ${fa(daysBetween(span.from, span.to) + 1)} روز`;
  return `${when(span)} ${
    days ? `**${fa(days)} روز**${length} به هدف روزانه‌ات رسیده‌ای` : 'هیچ روزی به هدف روزانه‌ات نرسیده‌ای'
  }، که ${formatMinutesText(dailyGoalMinutes)} است.`;
}

/** How a day compares with the goal, and what is left of the running week or month. */
export async function goalOfSpan(question: Question, facts: StudyFacts): Promise<string> {
  const { history, dailyGoalMinutes, today } = facts;
  const span: Span = question.spans[0] ?? findSpans('این هفته', today)[0]!;
  // What passes this line and the next is a single day, so its minutes can be held against the
  // goal of one day.
  if (!span.end && span.from < span.to) return goalDays(question, facts);
  if (span.end) return (await restOfGoal(span, facts)).text;
  const sum = minutesOf(await history.days(span));
  const difference = Math.abs(sum - dailyGoalMinutes);
  // Equality would fall under "more" here, but the text below does not use this word when the
  // difference is 0.
  const compared = sum < dailyGoalMinutes ? 'کمتر از هدفت' : 'بیشتر از هدفت';
  return `${when(span)} ${formatMinutesText(sum)} خوانده‌ای، ${
    difference ? `**${formatMinutesText(difference)} ${compared}**` : 'درست به اندازه‌ی هدفت'
  }. هدفت روزی ${formatMinutesText(dailyGoalMinutes)} است.`;
}

/** "با این وضع به هدفم میرسم؟" */
export async function goalOutlook(question: Question, facts: StudyFacts): Promise<string> {
  const { isAskedOn, spans, folded } = question;
  if (minutesMore(folded)) return goalToday(question, facts);
  // Today is assumed only if the question follows another one and names no span itself.
  const [span = isAskedOn ? lastDays(facts.today, 1, 'امروز') : undefined] = spans;
  if (span) {
    const usual = usualMinutes(facts);
    // Both branches give the minutes needed for each day: spread over the remaining days of a
    // running span, or what today still lacks.
    const { text, aDay } = span.end
      ? await restOfGoal(span, facts)
      : { text: goalLine(facts), aDay: facts.dailyGoalMinutes - facts.todayMinutes };
    if (aDay <= 0) return text;
    const outlook =
      usual === null
        ? 'اگر همین حالا شروع کنی، شاید؛ هر نوبتش هم حساب است. اگر دیروقت است، بخواب و فردا زودتر شروع کن.'
        : `معمولاً روزی ${formatMinutesText(usual)} می‌خوانی، پس ${aDay <= usual ? 'اگر همین حالا شروع کنی، می‌رسی' : 'سخت است، ولی هر نیم ساعتش هم حساب است'}.`;
    // The figures are told only if the question named a span; for an assumed today the outlook
    // stands alone.
    return paragraphs(spans.length > 0 && text, outlook);
  }
  return paragraphs(verdict(facts), goalLine(facts), await goalDays(question, facts));
}

/** Whether the goal fits what the student usually does. */
export function rightGoal(question: Question, facts: StudyFacts): string | Promise<string> {
  const usual = usualMinutes(facts);
  if (usual === null) return howMuch(question, facts);
  const goal = minutesNamed(question.folded) ?? facts.dailyGoalMinutes;
  // For a usual 120 minutes, a goal up to 120 is fine, one up to 180 is a little more than usual,
  // and a higher one gets 150 as a first step.
  const fit =
    goal <= usual
      ? 'خوب است و به آن می‌رسی؛ اگر راحت است، بالاترش ببر'
      : goal <= 1.5 * usual
        ? 'خوب است، کمی بیشتر از روزهای معمولت'
        : `فعلاً زیاد است؛ اول **${formatMinutesText(usual + 30)}** بگذار و کم‌کم بالا ببر`;
  return `روزی ${formatMinutesText(goal)} ${fit}. ${usualText(facts)}`;
}

/** "چقد دیگه بخونم که امروز بشه دو ساعت" */
export async function target(question: Question, facts: StudyFacts): Promise<string> {
  const { folded, spans } = question;
  const { today, history } = facts;
  const named = minutesNamed(folded);
  // The best single day of all time stands in when no amount is named, and 0 when nothing has been
  // studied.
  const record = ranked(await history.days(ALL_TIME(today)), ({ day }) => day, minutesOf)[0]?.value ?? 0;
  const sought = named ?? record;
  const span = spans.find(({ to }) => to === today) ?? lastDays(today, 1, 'امروز');
  const done = minutesOf(await history.days(span));
  const left = sought - done;
  // A running span spreads the rest over the days from today to its end: 360 minutes over 3 days
  // are 120 a day.
  const days = span.end ? daysBetween(today, span.end) + 1 : 1;
  return `${span.name} ${formatMinutesText(done)} خوانده‌ای. ${
    left > 0
      ? `تا ${formatMinutesText(sought)}${named ? '' : '، رکورد یک روزت،'} **${formatMinutesText(left)}** مانده${days > 1 ? `، یعنی روزی ${formatMinutesText(Math.ceil(left / days))}` : ''}.`
      : `از ${formatMinutesText(sought)} گذشته‌ای.`
  }`;
}
