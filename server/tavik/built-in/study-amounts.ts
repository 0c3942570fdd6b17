/*
 * Turns ledger rows into Persian text that states one measure for each pairing of the asked spans
 * and subjects. It computes a cell for each pair, then picks the form by their number: one makes a
 * sentence, two a comparison with the difference, more a table under a sentence about the largest.
 * Where one of two spans is still running and the other is over, a further line says how far the
 * finished one had got by the same day.
 */
import { isRunning, sameDays, type Span } from './spans';
import { daysOf, figures, inSpan, type Measure, ofSubject, type Rows, studied, when } from './study-figures';
import { dayText, paragraphs, table } from './words';

interface Cell {
  span: Span;
  subject: string | null;
  rows: Rows;
  value: number | null;
}

export const shortly = ({ name }: Span) => name.replace(/^در /, '');

interface Asked {
  measure: Measure;
  spans: readonly Span[];
  /** Null for all study. */
  subjects: readonly (string | null)[];
  /** Whether their sum is asked for, too. */
  isSummed?: boolean;
}

/**
 * Only these can be added up over cells; a longest sitting or a daily average has no total, so no
 * sum is printed for it.
 */
const summable = new Set<Measure>(['time', 'tests', 'sessions', 'wrong']);

/** A figure of each subject in each span: as a sentence, a comparison or a table. */
export function amounts({ measure, spans, subjects, isSummed }: Asked, rows: Rows, today: string): string {
  const figure = figures[measure];
  // Cells run span by span and, within a span, in the order of subjects. The table of spans relies
  // on this to put each value under its heading.
  const cells = spans.flatMap(span => {
    const within = inSpan(rows, span);
    // Counted before the rows are narrowed to a subject, so all subjects of a span get the same
    // number of days.
    const days = daysOf(within, span).length;
    return subjects.map((subject): Cell => {
      const own = ofSubject(within, subject);
      return { span, subject, rows: own, value: figure.of(own, days) };
    });
  });
  const sentence = ({ span, subject, rows: own, value }: Cell) =>
    `${when(span)} ${value ? figure.said(value, subject, own) : figure.none(subject)}`;
  // The caller must pass at least one span and one subject: without a cell, sentence(one) would
  // throw.
  const [one, other] = cells as [Cell, Cell?];
  if (!other) return `${sentence(one)}.`;
  // Cells with null or 0 drop out here. The filter makes a new array, so sorting it leaves cells
  // in the order asked.
  const ranked = cells.filter(({ value }) => value).sort((first, next) => next.value! - first.value!);
  const [top] = ranked;
  if (!top) {
    const names = subjects.filter(each => each !== null);
    const days = spans.length > 3 ? 'در این مدت' : spans.map(when).join(' و ');
    return `${days} ${figure.none(names.join(' یا ') || null)}.`;
  }

  const areSpans = spans.length > 1;
  const nameOf = ({ span, subject }: Cell) => (areSpans ? shortly(span) : studied(subject));
  const text = ({ value }: Cell) => (value === null ? 'ثبت نشده' : figure.text(value));
  const sum =
    isSummed &&
    ranked.length > 1 &&
    summable.has(measure) &&
    `روی هم **${figure.text(figure.of(ranked.flatMap(({ rows: own }) => own))!)}**.`;
  if (cells.length === 2) {
    const less = top === one ? other : one;
    const first =
      ranked.length === 2
        ? `${when(one.span)} **${text(one)}**${areSpans ? '' : ` ${studied(one.subject)}`}`
        : sentence(one);
    const second = other.value
      ? figure.said(other.value, other.subject, other.rows)
      : figure.none(other.subject);
    return paragraphs(
      `${first} و ${areSpans ? `${when(other.span)} ` : ''}${second}.`,
      ranked.length === 2 &&
        (top.value === less.value
          ? 'هر دو به یک اندازه.'
          : `**${nameOf(top)}** ${figure.text(top.value! - less.value!)} بیشتر است.`),
      areSpans && untilSameDay(measure, [one, other], today),
      sum,
    );
  }
  return paragraphs(
    `${sentence(top)}، بیشتر از بقیه.`,
    areSpans
      ? table(
          ['بازه', ...subjects.map(subject => (subject === null ? 'مقدار' : studied(subject)))],
          spans.map(span => [shortly(span), ...cells.filter(cell => cell.span === span).map(text)]),
        )
      : table(
          ['درس', 'مقدار'],
          [...cells]
            .sort((first, next) => (next.value ?? 0) - (first.value ?? 0))
            .map(cell => [studied(cell.subject), text(cell)]),
        ),
    sum,
  );
}

/** A week that has just begun can't hold as much as a whole one, but as much a day. */
function untilSameDay(measure: Measure, cells: [Cell, Cell], today: string): string | false {
  const running = cells.find(({ span }) => isRunning(span));
  const whole = cells.find(({ span }) => !isRunning(span));
  if (!running || !whole || measure === 'daily') return false;
  // On the fourth day of a running week, this cuts the week before after its fourth day.
  const { to: end } = sameDays(whole.span, running.span, today);
  if (end === whole.span.to) return false;
  const value = figures[measure].of(whole.rows.filter(({ day }) => day <= end));
  return (
    Boolean(value) &&
    `${shortly(running.span)} هنوز تمام نشده؛ ${shortly(whole.span)} تا ${dayText(end)} ${figures[measure].text(value!)} بود.`
  );
}
