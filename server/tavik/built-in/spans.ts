import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import { counts, numberOf } from './question-day';
import { dayPlus, dayText, daysBetween, fa, monthName, weekdayName, weekdayOf } from './words';

/** Some days of the past, both ends included. */
export interface Span {
  from: string;
  to: string;
  /** As the student would say it: هفته‌ی پیش */
  name: string;
  /** Which days these are, where the name leaves that open: از شنبه ۲۲ تا جمعه ۲۸ آذر */
  days?: string | undefined;
  /** Only this day of each week, from Sunday on. */
  weekday?: number | undefined;
  /** The weeks or months that it consists of, if it names their number. */
  parts?: Span[];
}

/** Before the first day that anybody studied here. */
const BEGINNING = '2000-01-01';
export const ALL_TIME = (today: string): Span => ({ from: BEGINNING, to: today, name: 'از اول تا امروز' });

const day = (key: string, name = dayText(key)): Span => {
  return { from: key, to: key, name, days: name === dayText(key) ? undefined : dayText(key) };
};

/** از شنبه ۲۲ تا جمعه ۲۸ آذر */
export function daysText(from: string, to: string, today: string): string {
  if (from === to) return dayText(from);
  if (to === today) return `از ${dayText(from)} تا امروز`;
  const isSameMonth = monthName(from) === monthName(to);
  const start = isSameMonth ? dayText(from).replace(` ${monthName(from)}`, '') : dayText(from);
  return `از ${start} تا ${dayText(to)}`;
}

const earlier = (one: string, other: string) => (one < other ? one : other);
const until = (today: string, from: string, to: string, name: string): Span => {
  const end = earlier(to, today);
  return { from, to: end, name, days: daysText(from, end, today) };
};

/** The Saturday on which its week began. */
export const weekOf = (key: string) => dayPlus(key, -((weekdayOf(key) + 1) % 7));
function week(today: string, ago: number): Span {
  const from = dayPlus(weekOf(today), -7 * ago);
  const name = ['این هفته', 'هفته‌ی پیش'][ago] ?? `${fa(ago)} هفته پیش`;
  return until(today, from, dayPlus(from, 6), name);
}

function month(today: string, jy: number, jm: number, name?: string): Span {
  const { from, to } = jalaliMonthRange({ jy, jm });
  const isThisYear = jy === jalaliOfDayKey(today).jy;
  const full = isThisYear ? monthName(from) : `${monthName(from)} ${fa(jy)}`;
  const end = earlier(to, today);
  if (!name) {
    return { from, to: end, name: `در ${full}`, days: end === to ? undefined : daysText(from, end, today) };
  }
  return { from, to: end, name, days: end === to ? full : daysText(from, end, today) };
}
function monthsAgo(today: string, ago: number): Span {
  const { jy, jm } = jalaliOfDayKey(today);
  const months = 12 * jy + jm - 1 - ago;
  const name = ['این ماه', 'ماه پیش'][ago] ?? `${fa(ago)} ماه پیش`;
  return month(today, Math.floor(months / 12), (months % 12) + 1, name);
}

function months(today: string, jy: number, first: number, last: number, name: string): Span {
  const { from } = jalaliMonthRange({ jy, jm: first });
  return until(today, from, jalaliMonthRange({ jy, jm: last }).to, name);
}
function yearsAgo(today: string, ago: number): Span {
  const jy = jalaliOfDayKey(today).jy - ago;
  return months(today, jy, 1, 12, ['امسال', 'پارسال'][ago] ?? `سال ${fa(jy)}`);
}

export const lastDays = (today: string, count: number, name = `در ${fa(count)} روز گذشته`): Span => {
  return { from: dayPlus(today, 1 - count), to: today, name };
};

/** Nobody reads a longer list. */
const MAX_PARTS = 12;
const latest = (count: number, partOf: (ago: number) => Span) =>
  Array.from({ length: Math.min(count, MAX_PARTS) }, (_, i) => partOf(i));

const monthNames = 'فروردین اردیبهشت خرداد تیر مرداد شهریور مهر ابان اذر دی بهمن اسفند'.split(' ');
const weekdayNames = ['یکشنبه', 'دوشنبه', 'سه شنبه', 'چهارشنبه', 'پنجشنبه', 'جمعه', 'شنبه'];
const weekdayAs = weekdayNames.map(name => [...name.replace(' ', '')].join(' ?'));
const seasons = ['بهار', 'تابست[وا]ن', 'پاییز', 'زمست[وا]ن'];
const seasonNames = ['بهار', 'تابستان', 'پاییز', 'زمستان'];

const number = `(\\d{1,3}|${Object.keys(counts).join('|')})`;
const ago = '(?:ی )?(?:پیش|قبل|قبلی|قبلش|گذشته)';
const lately = '(?:ی )?(?:ی? ?گذشته|اخیر|اخر|اخرم)';

/** The latest year in which the month, or the day in it, is not yet to come. */
function yearOf(today: string, jm: number, jd: number, typed?: string): number {
  const now = jalaliOfDayKey(today);
  if (typed) return Number(typed) < 100 ? 1400 + Number(typed) : Number(typed);
  return jm > now.jm || (jm === now.jm && jd > now.jd) ? now.jy - 1 : now.jy;
}
function date(today: string, jd: number, jm: number, year?: string): Span | null {
  if (jm < 1 || jm > 12 || jd < 1) return null;
  const { from, to } = jalaliMonthRange({ jy: yearOf(today, jm, jd, year), jm });
  const key = dayPlus(from, jd - 1);
  return key <= to && key <= today ? day(key) : null;
}

/** The latest such day before today. */
const lastWeekday = (today: string, weekday: number) =>
  dayPlus(today, -((weekdayOf(today) - weekday + 6) % 7) - 1);

type Reading = [pattern: string, read: (today: string, ...parts: string[]) => Span | null];

/** How spans are spoken of; what says more comes first. */
const readings: Reading[] = [
  ['از (?:اول|ابتدا|شروع) تا (?:امروز|الان|حالا|اینجا)', ALL_TIME],
  ['(1[34]\\d\\d) (\\d{1,2}) (\\d{1,2})', (today, jy, jm, jd) => date(today, Number(jd), Number(jm), jy)],
  [
    `(?:(\\d{1,2}) ?(?:ام|م|ی)?|(اول)) (${monthNames.join('|')})(?: ?ماه)?(?: (1[34]\\d\\d))?`,
    (today, jd, first, name, jy) => date(today, first ? 1 : Number(jd), monthNames.indexOf(name) + 1, jy),
  ],
  [
    `(?:ماه )?(${monthNames.join('|')})(?: ?ماه)?(?: (1[34]\\d\\d|پارسال))?`,
    (today, name, jy) => {
      const jm = monthNames.indexOf(name) + 1;
      const year = jy === 'پارسال' ? jalaliOfDayKey(today).jy - 1 : yearOf(today, jm, 1, jy);
      return month(today, year, jm);
    },
  ],
  ...weekdayAs.flatMap((name, weekday): Reading[] => [
    [
      `${name} ?(?:ها|هام)`,
      today => {
        const name = `${weekdayName(weekday)}‌ها`;
        return { ...lastDays(today, 90, `${name} در ۹۰ روز گذشته`), weekday };
      },
    ],
    [
      `${name} (?:ی )?(?:این|همین) هفته|(?:این|همین) هفته ${name}`,
      today => day(earlier(dayPlus(weekOf(today), (weekday + 1) % 7), today)),
    ],
    [
      `${name} (?:ی )?هفته ${ago}|هفته ${ago} ${name}`,
      today => day(dayPlus(weekOf(today), ((weekday + 1) % 7) - 7)),
    ],
    [`${name}(?: ${ago})?`, today => day(lastWeekday(today, weekday))],
  ]),
  ['اول (?:این |همین )?هفته', today => day(weekOf(today))],
  ['اول (?:این |همین )?ماه', today => day(monthsAgo(today, 0).from)],
  ['اول (?:امسال|سال)', today => day(yearsAgo(today, 0).from)],
  [
    'اخر هفته',
    today => {
      const friday = weekdayOf(today) === 5 ? today : lastWeekday(today, 5);
      return until(today, dayPlus(friday, -1), friday, 'آخر هفته');
    },
  ],
  [`${number} روز ${lately.replace('|اخرم', '')}`, (today, n) => lastDays(today, numberOf(n))],
  [`(?:این|اخرین) ${number} روز`, (today, n) => lastDays(today, numberOf(n))],
  [
    `${number} هفته ${lately}`,
    (today, n) => {
      const span = lastDays(today, 7 * numberOf(n), `در ${fa(numberOf(n))} هفته‌ی گذشته`);
      return { ...span, parts: latest(numberOf(n), i => week(today, i)) };
    },
  ],
  [
    `${number} ماه ${lately}`,
    (today, n) => ({
      ...lastDays(today, 30 * numberOf(n)),
      parts: latest(numberOf(n), i => monthsAgo(today, i)),
    }),
  ],
  [`${number} روز (?:پیش|قبل)`, (today, n) => day(dayPlus(today, -numberOf(n)))],
  [`${number} هفته (?:پیش|قبل)`, (today, n) => week(today, numberOf(n))],
  [`${number} ماه (?:پیش|قبل)`, (today, n) => monthsAgo(today, numberOf(n))],
  ['(?:این|همین) هفت(?:ه(?: ?ای)?|م)', today => week(today, 0)],
  [`هفته ${ago}`, today => week(today, 1)],
  ['(?:این|همین) ماه', today => monthsAgo(today, 0)],
  [`ماه ${ago}`, today => monthsAgo(today, 1)],
  ...seasons.map((pattern, season): Reading => [
    `${pattern}(?: ?(?:امسال|(پارسال)))?`,
    (today, lastYear) => {
      const first = 3 * season + 1;
      const jy = lastYear ? jalaliOfDayKey(today).jy - 1 : yearOf(today, first, 1);
      const name = `در ${seasonNames[season]!}${lastYear ? ' پارسال' : ''}`;
      return months(today, jy, first, first + 2, name);
    },
  ]),
  ['امسال', today => yearsAgo(today, 0)],
  [`پارسال|سال ${ago}`, today => yearsAgo(today, 1)],
  ['امروز|امشب', today => day(today, 'امروز')],
  ['پریروز|پریشب', today => day(dayPlus(today, -2), 'پریروز')],
  ['دیروز|دیشب', today => day(dayPlus(today, -1), 'دیروز')],
  ['تا (?:حالا|الان|کنون|به حال|این لحظه)|از اول|در کل|کلا|کل|مجموعا|در مجموع|همیشه', ALL_TIME],
];

const found = readings.map(([pattern, read]) => ({
  pattern: new RegExp(`(?<![^ ])(?:${pattern})(?:و|م|مو|ه|ی| رو| را)?(?![^ ])`, 'g'),
  read,
}));

interface Place {
  span: Span;
  start: number;
  end: number;
}

function findPlaces(folded: string, today: string): Place[] {
  const places: Place[] = [];
  for (const { pattern, read } of found) {
    for (const match of folded.matchAll(pattern)) {
      const [start, end] = [match.index, match.index + match[0].length];
      if (places.some(place => start < place.end && end > place.start)) continue;
      const span = read(today, ...match.slice(1));
      if (span) places.push({ span, start, end });
    }
  }
  return places.sort((one, other) => one.start - other.start);
}

/** The days of the past that a folded question names, in its order. */
export function findSpans(folded: string, today: string): Span[] {
  const places = findPlaces(folded, today);
  const spans: Span[] = [];
  for (let i = 0; i < places.length; i++) {
    const { span, start, end } = places[i]!;
    const next = places[i + 1];
    const isStart =
      /(?<![^ ]|(?:بیشتر|کمتر|بهتر|بدتر) )از(?: ?(?:روز|تاریخ))? $/.test(folded.slice(0, start)) ||
      /^ تا (?:حالا|الان)/.test(folded.slice(end));
    if (isStart && next && /^ ?(?:تا )?$/.test(folded.slice(end, next.start)) && !next.span.weekday) {
      const isUntilNow = next.span.from === BEGINNING;
      const to = isUntilNow ? today : next.span.to;
      if (isUntilNow || folded.slice(end, next.start).includes('تا')) {
        spans.push(between(span, to, today));
        i++;
        continue;
      }
    }
    const isSince = isStart && span.from === span.to && !/^ (?:بیشتر|کمتر|بهتر)/.test(folded.slice(end));
    spans.push(isSince && span.from < today ? between(span, today, today) : span);
  }
  // "کل این هفته" means the week
  const named = spans.filter(({ from }) => from !== BEGINNING);
  return named.length ? named : spans.slice(0, 1);
}

/** A weekday or month that lies after the end is meant to be the one before. */
function between({ from }: Span, to: string, today: string): Span {
  const back = daysBetween(from, to) < 0 ? (daysBetween(from, to) >= -7 ? 7 : 365) : 0;
  const start = dayPlus(from, -back);
  return { from: start, to, name: daysText(start, to, today) };
}

/** Whether there is more of it to come. */
export const isRunning = ({ name }: Span) => /^(?:این|امسال|امروز)/.test(name);

const opposites: Record<string, string> = {
  'این هفته': 'هفته پیش',
  'هفته‌ی پیش': 'این هفته',
  'این ماه': 'ماه پیش',
  'ماه پیش': 'این ماه',
  امروز: 'دیروز',
  دیروز: 'امروز',
  امسال: 'پارسال',
  پارسال: 'امسال',
};
/** What a span is compared with when nothing else is said. */
export const opposite = ({ name }: Span, today: string): Span | undefined =>
  findSpans(opposites[name] ?? '', today)[0];

/** Of an earlier span, as many days as have gone by of a running one. */
export function sameDays(earlier: Span, running: Span, today: string): Span {
  const to = dayPlus(earlier.from, daysBetween(running.from, today));
  return to < earlier.to ? { ...earlier, to, days: daysText(earlier.from, to, today) } : earlier;
}
