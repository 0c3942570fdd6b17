import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import { counts, numberOf, weekdaysIn } from './question-day';
import { dayPlus, dayText, daysBetween, fa, monthName, weekdayName, weekdayOf } from './words';

/** Some days of the past, both ends included. */
export interface Span {
  from: string;
  to: string;
  /** As the student would say it: هفته‌ی پیش */
  name: string;
  /** Which days these are, where the name leaves that open: از شنبه ۲۲ تا جمعه ۲۸ آذر */
  days?: string | undefined;
  /** Only these days of each week, from Sunday on. */
  weekdays?: number[];
  /** Its evening is meant. */
  isNight?: boolean;
  /** Its last day, where that is not over yet. */
  end?: string | undefined;
  /** The days, weeks or months that it consists of, if it names their number. */
  parts?: Span[];
}

/** Before the first day that anybody studied here. */
const BEGINNING = '2000-01-01';
export const ALL_TIME = (today: string): Span => ({ from: BEGINNING, to: today, name: 'از اول تا امروز' });

const onDay = (key: string, name = dayText(key)): Span => {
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
  const last = earlier(to, today);
  return { from, to: last, name, days: daysText(from, last, today), end: to < today ? undefined : to };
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
  const span = until(today, from, to, name ?? `در ${full}`);
  return span.to === to ? { ...span, days: name && full } : span;
}
function monthsAgo(today: string, ago: number): Span {
  const { jy, jm } = jalaliOfDayKey(today);
  const months = 12 * jy + jm - 1 - ago;
  return month(today, Math.floor(months / 12), (months % 12) + 1, ['این ماه', 'ماه پیش'][ago]);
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

const daysAgo = (today: string, ago: number) =>
  onDay(dayPlus(today, -ago), ['امروز', 'دیروز', 'پریروز'][ago]);

/** By what spans are counted: about how many days it has, and the one so many ago. */
const units: Record<string, { days: number; ago: (today: string, count: number) => Span }> = {
  روز: { days: 1, ago: daysAgo },
  هفته: { days: 7, ago: week },
  ماه: { days: 30, ago: monthsAgo },
  سال: { days: 365, ago: yearsAgo },
};
const unitAgo = (today: string, unit: string, count: number) => units[unit]!.ago(today, count);

/** Nobody reads a longer list. */
const MAX_PARTS = 31;
/** The days, weeks or months in which a span lies, if there are several and not too many. */
export function partsOf({ from, to }: Span, unit: string, today: string): Span[] | undefined {
  const parts: Span[] = [];
  for (let count = 0, part = unitAgo(today, unit, 0); part.to >= from; part = unitAgo(today, unit, ++count)) {
    if (part.from <= to) parts.unshift(part);
    if (parts.length > MAX_PARTS) return undefined;
  }
  return parts.length > 1 ? parts : undefined;
}

function latest(today: string, count: number, unit: string): Span {
  const name = `در ${count > 1 ? fa(count) : 'یک'} ${unit === 'هفته' ? 'هفته‌ی' : unit} گذشته`;
  const span = lastDays(today, count * units[unit]!.days, name);
  if (count < 2) return span;
  return {
    ...span,
    parts: Array.from({ length: Math.min(count, MAX_PARTS) }, (_, i) => unitAgo(today, unit, i)),
  };
}

function onWeekdays(today: string, weekdays: number[], name?: string): Span {
  const names = weekdays.map(weekday => `${weekdayName(weekday)}‌ها`).join(' و ');
  return { ...lastDays(today, 90, name ?? names), days: 'در ۹۰ روز گذشته', weekdays };
}

const monthNames = 'فروردین اردیبهشت خرداد تیر مرداد شهریور مهر ابان اذر دی بهمن اسفند'.split(' ');
const weekday = '(?:(?:(?:یک|دو|سه|چهار|پنج) ?)?شنبه|جمعه)';
const weekdays = `${weekday}(?: (?:ها )?(?:و )?${weekday})*`;
const schoolDays = '(?:وسط هفته|روز(?:ا|ها)ی(?:ی که)?(?: می ?رم)? مدرسه)';
const seasons = ['بهار', 'تابستان', 'پاییز', 'زمستان'];

const number = `(\\d{1,3}|${Object.keys(counts).join('|')})`;
const unit = `(${Object.keys(units).join('|')})`;
const ago = '(?:ی )?(?:پیش|قبل|قبلی|قبلش|گذشته)';
const lastYear = `(?:پارسال|سال ${ago})`;
const thisTime = '(?:همین|این) (?:موقع|وقت|روز|ماه|زمان)(?:ا|ها)?';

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
  return key <= to && key <= today ? onDay(key) : null;
}

/** The latest such day before today. */
const lastWeekday = (today: string, weekday: number) =>
  dayPlus(today, -((weekdayOf(today) - weekday + 6) % 7) - 1);
const inWeek = (saturday: string, named: string[]) =>
  dayPlus(saturday, (weekdaysIn(named.join(' '))[0]! + 1) % 7);

type Reading = [pattern: string, read: (today: string, ...parts: string[]) => Span | null];

/** How spans are spoken of; what says more comes first. A start that something is compared with means its first month. */
const readings: Reading[] = [
  ['از (?:اول|ابتدا|شروع) تا (?:امروز|الان|حالا|اینجا)', ALL_TIME],
  ['(1[34]\\d\\d) (\\d{1,2}) (\\d{1,2})', (today, jy, jm, jd) => date(today, Number(jd), Number(jm), jy)],
  [
    `(?:${weekday} )?(?:(\\d{1,2}) ?(?:ام|م|ی)?|(?<!نسبت به )(اول)) (${monthNames.join('|')})(?: ?ماه)?(?: (1[34]\\d\\d))?`,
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
  [
    `${lastYear} (?:تو |توی |در )?${thisTime}|${thisTime} (?:تو |توی |در )?${lastYear}`,
    today => until(today, dayPlus(today, -380), dayPlus(today, -351), 'پارسال همین موقع'),
  ],
  [
    `(روز(?:ا|ها)ی ${weekdays}|${weekdays}(?: ?ها| معمولا))`,
    (today, named) => onWeekdays(today, weekdaysIn(named)),
  ],
  [
    `اخر هفته ?ها|روز(?:ا|ها)ی تعطیل|اخر هفته .*${schoolDays}|${schoolDays}.* اخر هفته`,
    today => onWeekdays(today, [4, 5], 'آخر هفته‌ها'),
  ],
  [schoolDays, today => onWeekdays(today, [6, 0, 1, 2, 3], 'روزهای مدرسه')],
  ...seasons.map((name, season): Reading => [
    `${name.replace('ان', '[وا]ن')}(?: ?(?:امسال|(پارسال)))?`,
    (today, lastYear) => {
      const first = 3 * season + 1;
      const jy = lastYear ? jalaliOfDayKey(today).jy - 1 : yearOf(today, first, 1);
      return months(today, jy, first, first + 2, `در ${name}${lastYear ? ' پارسال' : ''}`);
    },
  ]),
  [
    `(${weekday}) (?:ی )?هفته ${ago}|هفته ${ago} (${weekday})`,
    (today, ...named) => onDay(inWeek(dayPlus(weekOf(today), -7), named)),
  ],
  [`(${weekday})(?: ${ago})?`, (today, named) => onDay(lastWeekday(today, weekdaysIn(named)[0]!))],
  [
    '(?<=نسبت به )اول (?:این |همین |ام)?سال( تحصیلی)?',
    (today, ofSchool) => {
      const jm = ofSchool ? 7 : 1;
      return month(today, yearOf(today, jm, 1), jm);
    },
  ],
  ['اول (?:این |همین |ام)?سال تحصیلی', today => onDay(month(today, yearOf(today, 7, 1), 7).from)],
  ['اول (?:این |همین |ام)?(هفته|ماه|سال)', (today, unit) => onDay(unitAgo(today, unit, 0).from)],
  ['(?<=تا )اخر (?:این |همین |ام)?(هفته|ماه|سال)(?! پیش| قبل)', (today, unit) => unitAgo(today, unit, 0)],
  [
    `${number} ${unit} (?:ی )?(?:گذشته|اخیر|اخر)|(?:این|همین|اخرین) ${number} ${unit}`,
    (today, ...parts) => {
      const [count, unit] = parts.filter(Boolean) as [string, string];
      return latest(today, numberOf(count), unit);
    },
  ],
  [`${number} ${unit} (?:پیش|قبل)`, (today, count, unit) => unitAgo(today, unit, numberOf(count))],
  // "کلاس هفتم" and "بدترین هفتم" speak of no such week.
  [
    `(?<!(?:ترین|پایه|کلاس|فصل|درس|علوم|ریاضی) )(هفت|هفته|ماه) ?ا?م(?! (?:${monthNames.join('|')}))`,
    (today, unit) => unitAgo(today, unit === 'ماه' ? unit : 'هفته', 0),
  ],
  ['(?:این |همین |ام)(هفته|ماه|سال)(?: ?ای)?', (today, unit) => unitAgo(today, unit, 0)],
  [`(هفته|ماه|سال) ${ago}`, (today, unit) => unitAgo(today, unit, 1)],
  [
    '(?<=(?:^| )(?:هدف|گزارش|امار|خلاصه|کارنامه|وضعیت)\\S* (?:\\S+ )?)(هفتگی|ماهانه|ماهیانه)',
    (today, named) => unitAgo(today, named === 'هفتگی' ? 'هفته' : 'ماه', 0),
  ],
  ['پارسال', today => yearsAgo(today, 1)],
  ['امروز', today => daysAgo(today, 0)],
  ['دیروز|روز قبلش', today => daysAgo(today, 1)],
  ['پریروز', today => daysAgo(today, 2)],
  ...['امشب', 'دیشب', 'پریشب'].map((name, ago): Reading => [
    name,
    today => ({ ...daysAgo(today, ago), isNight: true }),
  ]),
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
    if (isStart && next && /^ ?(?:تا )?$/.test(folded.slice(end, next.start)) && !next.span.weekdays) {
      const isUntilNow = next.span.from === BEGINNING;
      const to = isUntilNow ? today : next.span.to;
      if (isUntilNow || folded.slice(end, next.start).includes('تا')) {
        spans.push(between(span, to, today));
        i++;
        continue;
      }
    }
    const comparison =
      span.from === span.to ? /^ (?:بیشتر|کمتر|بهتر|جلو|عقب)/ : /جلو|عقب|بیشتر|کمتر|بهتر|بدتر|پیشرفت/;
    const isReported = /(?<![^ ])(?:گزارش|خلاصه|امار)\S*(?: \S+){0,3} از $/.test(folded.slice(0, start));
    const isSince =
      isStart &&
      span.from !== BEGINNING &&
      !isReported &&
      !isRunning(span) &&
      !comparison.test(folded.slice(end));
    spans.push(isSince && span.from < today ? between(span, today, today) : span);
  }
  // "کل این هفته" means the week
  const named = spans.filter(({ from }) => from !== BEGINNING);
  const [one, other] = named;
  // "هفته پیش نسبت به هفته قبلش"
  if (one && one.name === other?.name) return [one, daysBefore(one)];
  return named.length ? named : spans.slice(0, 1);
}

/** A weekday or month that lies after the end is meant to be the one before. */
function between({ from }: Span, to: string, today: string): Span {
  const back = daysBetween(from, to) < 0 ? (daysBetween(from, to) >= -7 ? 7 : 365) : 0;
  const start = dayPlus(from, -back);
  return { from: start, to, name: daysText(start, to, today) };
}

/** As many days before it. */
export function daysBefore({ from, to }: Span): Span {
  const length = daysBetween(from, to) + 1;
  const [first, last] = [dayPlus(from, -length), dayPlus(from, -1)];
  const name = `${length > 1 ? `${fa(length)} ` : ''}روز پیش از آن`;
  return { from: first, to: last, name, days: daysText(first, last, to) };
}

/** Whether there is more of it to come. */
export const isRunning = ({ end }: Span) => end !== undefined;

/** What a span is compared with when nothing else is said: the other weekdays, or how it is now. */
export function opposite({ name, to, weekdays }: Span, today: string): Span | undefined {
  if (weekdays) {
    const others = [6, 0, 1, 2, 3, 4, 5].filter(weekday => !weekdays.includes(weekday));
    return onWeekdays(today, others, 'روزهای دیگر هفته');
  }
  for (const { ago } of Object.values(units)) {
    if (name === ago(today, 0).name) return ago(today, 1);
    if (name === ago(today, 1).name) return ago(today, 0);
  }
  return to < today ? lastDays(today, 30) : undefined;
}

/** Of an earlier span, as many days as have gone by of a running one. */
export function sameDays(earlier: Span, running: Span, today: string): Span {
  const to = dayPlus(earlier.from, daysBetween(running.from, today));
  return to < earlier.to ? { ...earlier, to, days: daysText(earlier.from, to, today) } : earlier;
}
