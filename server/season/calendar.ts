import type { SeasonName } from '#contract/season';
import { DAY_MS, nextTehranMidnight } from '#contract/rules/tehran-day';

const SEASONS: SeasonName[] = ['spring', 'summer', 'autumn', 'winter'];
const jalaliMonth = new Intl.DateTimeFormat('en-u-ca-persian', { timeZone: 'Asia/Tehran', month: 'numeric' });

/** Seasons have three months of the Iranian calendar each. */
export function seasonOf(date: Date): SeasonName {
  return SEASONS[Math.floor((parseInt(jalaliMonth.format(date), 10) - 1) / 3)]!;
}

/** The Tehran midnight at which the next season begins. */
export function nextSeasonStart(date: Date): Date {
  const now = seasonOf(date);
  let day = nextTehranMidnight(date);
  while (seasonOf(day) === now) day = new Date(day.getTime() + DAY_MS);
  return day;
}
