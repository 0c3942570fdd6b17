/*
 * Answers which day, week, month, weekday or subject had the most or the least study. Both
 * exported functions take their settings first and return the Answer that runs later. That one
 * loads the rows of the asked span, has ranked group and sort them by the figure the question is
 * about, and reads the most from the front and the least from the back. Since ranked drops groups
 * worth 0, a least is the smallest amount recorded, and what has none is looked up separately.
 */
import { NO_SUBJECT } from '#contract/rules/activity';
import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import type { Answer, Question } from './question';
import { ALL_TIME, daysText, lastDays, weekOf } from './spans';
import { holds } from './spoken-text';
import { leftOut, nameOf, rowsOf, spanOf } from './history-answers';
import { daysOf, figures, ranked, studied, when } from './study-figures';
import { dayPlus, daysBetween, dayText, monthName, paragraphs, weekdayName, weekdayOf } from './words';

interface Period {
  noun: string;
  /** Its first day. */
  of(day: string): string;
  name(start: string, today: string): string;
}
/**
 * The result of of is the key by which days are grouped, and name later gets that same key. For
 * weekdays the key is already the weekday's name, so name returns it unchanged.
 */
const periods = {
  day: { noun: 'روزت', of: key => key, name: dayText },
  week: { noun: 'هفته‌ات', of: weekOf, name: (start, today) => daysText(start, dayPlus(start, 6), today) },
  month: { noun: 'ماهت', of: key => jalaliMonthRange(jalaliOfDayKey(key)).from, name: monthName },
  weekday: { noun: 'روز هفته‌ات', of: key => weekdayName(weekdayOf(key)), name: name => name },
} satisfies Record<string, Period>;

/**
 * figureOf asks for this word first, so a question that holds both words is about tests.
 */
const isAboutTests = holds('تست');
const isAboutSessions = holds('جلسه');
/** The most and the least are about time, if nothing else is named. */
const figureOf = ({ folded }: Question) =>
  figures[isAboutTests(folded) ? 'tests' : isAboutSessions(folded) ? 'sessions' : 'time'];

/** The day, week or month with the most or the least. */
export const extremePeriod =
  (isMost: boolean, unit: keyof typeof periods): Answer =>
  async (question, facts) => {
    const { today } = facts;
    const { subject } = question;
    const figure = figureOf(question);
    const { noun, of, name }: Period = periods[unit];
    const isWeekday = unit === 'weekday';
    // Weekdays are ranked by their totals; 84 days are 12 whole weeks, so no weekday gains by
    // coming up more often.
    const span = question.spans[0] ?? (isWeekday ? lastDays(today, 84) : ALL_TIME(today));
    const rows = await rowsOf(question, span, facts);
    const all = ranked(rows, row => of(row.day), figure.of);
    const isOfWeeks = isWeekday && daysBetween(span.from, span.to) > 7;
    // Weekdays without study are missing from all, so they are found by taking its keys from the
    // weekdays of the span. With study on every weekday but one, that one is the answer, not the
    // smallest total.
    if (!isMost && all.length && isOfWeeks) {
      const weekdays = new Set(daysOf(rows, span).map(of));
      const free = [...weekdays].filter(weekday => !all.some(({ key }) => key === weekday));
      if (free.length) {
        return `${when(span)} **${free.map(each => `${each}‌ها`).join(' و ')}** ${figure.none(subject)}.`;
      }
    }
    // What has only begun is no least.
    const isOver = ({ key }: { key: string }) => isWeekday || key !== of(today);
    // If the running period is the only one with study, all[0] names it after all.
    const found = isMost ? all[0] : (all.findLast(isOver) ?? all[0]);
    if (!found) return `${when(span)} ${figure.none(subject)}.`;
    return `${when(span)} ${isMost ? 'پرکارترین' : 'کم‌کارترین'} ${noun} **${name(found.key, today)}** بوده، با ${figure.text(found.value)}.${
      isMost || isOfWeeks ? '' : ' روزهای بدون مطالعه را حساب نکردم.'
    }`;
  };

/** Study without a subject counts, but is none. */
export const extremeSubject =
  (isMost: boolean): Answer =>
  async (question, facts) => {
    const span = spanOf(question, facts.today);
    const rows = await facts.history.days(span);
    const figure = figureOf(question);
    const all = ranked(rows, nameOf, figure.of);
    const [top, next] = all;
    // An empty span is reported, then the question is asked again without spans. That second call
    // has none left to drop, so it goes no deeper.
    if (!top) {
      const lately =
        question.spans.length > 0 && (await extremeSubject(isMost)({ ...question, spans: [] }, facts));
      return [`${when(span)} ${figure.none(null)}.`, lately].filter(Boolean).join(' ');
    }
    if (isMost) {
      const among = top.key === NO_SUBJECT ? 'میان درس‌ها' : 'بعدش';
      const second = next ? ` ${among} ${studied(next.key)}، با ${figure.text(next.value)}.` : '';
      return `${when(span)} بیشتر از همه **${studied(top.key)}**: ${figure.text(top.value)}.${second}`;
    }
    // Undefined if all study was without a subject; the sentence on left-out subjects then opens
    // with the span itself.
    const least = all.findLast(({ key }) => key !== NO_SUBJECT);
    const left = leftOut(rows, facts);
    return paragraphs(
      least && `${when(span)} کمتر از همه **${least.key}**: ${figure.text(least.value)}.`,
      left.length > 0 && `${least ? 'در این مدت' : when(span)} از ${left.join('، ')} هیچ ثبت نکرده‌ای.`,
    );
  };
