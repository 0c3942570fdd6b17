export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;
/** Study is counted in days of Tehran, which keeps UTC+3:30 all year, wherever the student is. */
const TEHRAN_OFFSET_MS = 12_600_000;

/** Days from one to another, both included and written as yyyy-mm-dd. */
export interface DayRange {
  from: string;
  to: string;
}

/** The Tehran day that holds the instant, as yyyy-mm-dd. */
export function tehranDayKey(date: Date): string {
  return new Date(date.getTime() + TEHRAN_OFFSET_MS).toISOString().slice(0, 10);
}

/** The time of day there, as 09:05. */
export const tehranClock = (date: Date): string =>
  new Date(date.getTime() + TEHRAN_OFFSET_MS).toISOString().slice(11, 16);

export function tehranDayKeyPlus(date: Date, days: number): string {
  return tehranDayKey(new Date(date.getTime() + days * DAY_MS));
}

/** The Tehran day on which the week began. Weeks begin on Saturday. */
export function tehranWeekStartKey(date: Date): string {
  const weekday = new Date(date.getTime() + TEHRAN_OFFSET_MS).getUTCDay();
  return tehranDayKeyPlus(date, -((weekday + 1) % 7));
}

/** The first Tehran midnight strictly after the instant. */
export function nextTehranMidnight(date: Date): Date {
  const day = Math.floor((date.getTime() + TEHRAN_OFFSET_MS) / DAY_MS);
  return new Date((day + 1) * DAY_MS - TEHRAN_OFFSET_MS);
}

/** The instant at which the Tehran day with this key begins. */
export function tehranDayStart(key: string): Date {
  return new Date(Date.parse(`${key}T00:00:00Z`) - TEHRAN_OFFSET_MS);
}

/** The instant of this hour on the Tehran day that holds `date`. */
export function tehranHour(date: Date, hour: number): Date {
  return new Date(tehranDayStart(tehranDayKey(date)).getTime() + hour * HOUR_MS);
}

/** The next instant at which it is this hour in Tehran. */
export function nextTehranHour(date: Date, hour: number): Date {
  const today = tehranHour(date, hour);
  return today > date ? today : new Date(today.getTime() + DAY_MS);
}
