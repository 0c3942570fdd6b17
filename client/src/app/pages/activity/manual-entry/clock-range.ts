import type { TimedStretch } from '#contract/rules/day-pieces';
import { digitsOnly, toPersianDigits, twoDigits } from '#contract/rules/digits';

/** Hours and minutes of the start and the end, on this device's clock. */
export interface ClockRange {
  sh: number;
  sm: number;
  eh: number;
  em: number;
}
export type TimePart = keyof ClockRange;

const DAY_MINUTES = 1440;
/** The form's clock shows the nearest five minutes, and so may run this much ahead. */
const AHEAD_MS = 2 * 60_000;

export function rangeMinutes({ sh, sm, eh, em }: ClockRange): number {
  return inDay(eh * 60 + em - sh * 60 - sm);
}

export function nowRounded5(now = new Date()): Pick<ClockRange, 'eh' | 'em'> {
  const minutes = now.getHours() * 60 + now.getMinutes();
  const [eh, em] = clock(Math.round(minutes / 5) * 5);
  return { eh, em };
}

/** The same end, with the start this many minutes before it. */
export function startingBefore({ eh, em }: Pick<ClockRange, 'eh' | 'em'>, minutes: number): ClockRange {
  const [sh, sm] = clock(eh * 60 + em - minutes);
  return { sh, sm, eh, em };
}

/** Minutes go by five and leave the hour alone. */
export function stepped(part: TimePart, value: number, direction: 1 | -1): number {
  return isHour(part) ? (value + direction + 24) % 24 : (value + direction * 5 + 60) % 60;
}

/** What was typed for a part, or undefined where there is no number in it. */
export function typedTime(part: TimePart, text: string): number | undefined {
  const digits = digitsOnly(text).slice(0, 2);
  return digits ? Math.min(Number(digits), isHour(part) ? 23 : 59) : undefined;
}

export const timeText = (value: number) => toPersianDigits(twoDigits(value));

/** The clock of a stored entry. Its end may have been cut by a midnight, or by the moment at which it was entered. */
export function clockRangeOf(start: Date, minutes: number, storedEnd?: Date): ClockRange {
  const fullEnd = new Date(start.getTime() + minutes * 60_000);
  const isCut = !storedEnd || Math.abs(storedEnd.getTime() - fullEnd.getTime()) <= AHEAD_MS;
  const end = isCut ? fullEnd : storedEnd;
  return { sh: start.getHours(), sm: start.getMinutes(), eh: end.getHours(), em: end.getMinutes() };
}

/**
 * The stretch that a student means who names two times of the given day. Where it runs over a midnight that is
 * still to come, it began the evening before.
 */
export function manualRange(range: ClockRange, day: Date, now = new Date()): TimedStretch {
  const at = (hour: number, minute: number, days: number) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, hour, minute);
  const latest = new Date(now.getTime() + AHEAD_MS);
  const { sh, sm, eh, em } = range;
  const overMidnight = eh * 60 + em > sh * 60 + sm ? 0 : 1;
  const isToday = day.toDateString() === now.toDateString();
  const back = overMidnight && isToday && at(eh, em, 1) > latest ? 1 : 0;
  const start = at(sh, sm, -back);
  const end = at(eh, em, overMidnight - back);
  return {
    start,
    end: start < now && now < end && end <= latest ? now : end,
    minutes: rangeMinutes(range) - putForward(start, end),
  };
}

/** The same time of another day, also where the clocks were changed in between. */
export function daysAgo(days: number, now = new Date()): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, 12);
}

/** By how many minutes the device's clocks were put forward in between, as when summer time begins. */
const putForward = (start: Date, end: Date) => start.getTimezoneOffset() - end.getTimezoneOffset();

const isHour = (part: TimePart) => part === 'sh' || part === 'eh';
const inDay = (minutes: number) => (minutes + DAY_MINUTES) % DAY_MINUTES;

function clock(minutes: number): [hour: number, minute: number] {
  const inside = inDay(minutes);
  return [Math.floor(inside / 60), inside % 60];
}
