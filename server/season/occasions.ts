import { DAY_MS, nextTehranMidnight } from '#contract/rules/tehran-day';

type JalaliDay = readonly [month: number, day: number];

/** Until six in the morning after the night. */
const AND_THE_NIGHT = 1.25;
const WEDNESDAY = 3;

/** When the start button wears which badge: from a day of the Iranian calendar on, for so many days. */
const occasions: [badge: string, from: JalaliDay, days: number][] = [
  ['nowruz', [1, 1], 12],
  ['sizdah', [1, 13], 1],
  ['teacher-day', [2, 12], 1],
  ['exams', [3, 1], 31],
  ['konkur', [4, 1], 15],
  ['school-start', [7, 1], 3], // the first may be a holiday
  ['student-day', [8, 13], 1], // of those who go to school
  ['student-day', [9, 16], 1], // of those who go to university
  ['yalda', [9, 30], AND_THE_NIGHT],
  ['birthday', [10, 5], 1],
  ['exams', [10, 6], 17],
];

const jalali = new Intl.DateTimeFormat('en-u-ca-persian', {
  timeZone: 'Asia/Tehran',
  month: 'numeric',
  day: 'numeric',
});

/** The badges of the moment, and when that changes. */
export function findOccasions(now: Date): { badges: string[]; nextChange: Date } {
  const year = startOfYear(now);
  const times = [...occasionsOf(year), ...occasionsOf(startOfNextYear(year))];
  const changes = times.flatMap(({ from, until }) => [from, until]).filter(time => time > +now);
  return {
    badges: times.filter(({ from, until }) => from <= +now && +now < until).map(({ badge }) => badge),
    nextChange: new Date(Math.min(...changes)),
  };
}

function occasionsOf(year: number) {
  const fires = eveOfLastWednesday(startOfNextYear(year));
  return [
    ...occasions.map(([badge, day, days]) => ({ badge, from: year + daysBefore(day) * DAY_MS, days })),
    { badge: 'chaharshanbe', from: fires, days: AND_THE_NIGHT },
  ].map(({ badge, from, days }) => ({ badge, from, until: from + days * DAY_MS }));
}

/** How many days of its year have passed when the day begins. */
function daysBefore([month, day]: JalaliDay): number {
  return 30 * (month - 1) + Math.min(month - 1, 6) + day - 1;
}

function startOfYear(date: Date): number {
  const [month, day] = jalali
    .formatToParts(date)
    .filter(({ type }) => type !== 'literal')
    .map(({ value }) => Number(value)) as [number, number];
  return +nextTehranMidnight(date) - (daysBefore([month, day]) + 1) * DAY_MS;
}

const startOfNextYear = (year: number) => startOfYear(new Date(year + 370 * DAY_MS));

function eveOfLastWednesday(nextYear: number): number {
  const lastDay = new Date(nextYear - DAY_MS / 2).getUTCDay(); // noon in Tehran is the same day everywhere
  return nextYear - (((lastDay - WEDNESDAY + 7) % 7) + 2) * DAY_MS;
}
