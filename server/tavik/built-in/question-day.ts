import { fold } from './spoken-text';
import { dayPlus, fa, monthDayText, weekdayOf } from './words';

export const counts: Record<string, number> = {
  ...{ یک: 1, یه: 1, دو: 2, سه: 3, چهار: 4, پنج: 5, شش: 6, شیش: 6, هفت: 7, هشت: 8, نه: 9, ده: 10 },
  ...{ یازده: 11, دوازده: 12, چهارده: 14, پانزده: 15, پونزده: 15, بیست: 20, سی: 30, چهل: 40 },
};
export const numberOf = (text: string) => counts[text] ?? Number(text);
const units: Record<string, number> = { روز: 1, هفته: 7, ماه: 30 };
const span = `(\\d{1,3}|${Object.keys(counts).join('|')}) ?(${Object.keys(units).join('|')})`;
const ahead = new RegExp(`(?:^| )${span} ?ه?(?:ی|ای)? (?:دیگ[هرس]|بعد|تا|به|مونده|مانده|وقت|فرصت)`);
const planned = new RegExp(
  `(?:^| )(?:برنامه.{0,12} ${span}|${span} ?ه.{0,12} برنامه|(?:توی?|در|ظرف|برای?|واسه) ${span}|${span} ?(?:ه|ش ب?کن)(?: |$))`,
);
const weekly = /(?:^| )(?:برنامه(?: .{0,30})? (?:این هفته|هفتگی)|(?:این هفته|هفتگی) .{0,30}برنامه)/;
const monthly = /(?:^| )برنامه(?: .{0,30})? (?:این ماه|ماهانه|ماهیانه)/;
/** How many days a plan is wished for; null where the question says none. */
export function daysPlanned(folded: string): number | null {
  if (ahead.test(folded)) return null;
  if (/(?:^| )(?:یه|یک) ?شبه(?: |$)/.test(folded)) return 1;
  if (weekly.test(folded)) return 7;
  if (monthly.test(folded)) return 30;
  const [count, unit] = planned.exec(folded)?.slice(1).filter(Boolean) ?? [];
  return count && unit ? numberOf(count) * units[unit]! : null;
}

const amount = `\\d{1,3}|نیم|${Object.keys(counts).join('|')}`;
const time = `(${amount}) ?(ساعت|دقیقه)(?: و (نیم))?`;
const timeLeft = new RegExp(
  `(?:^| )(?:${time} (?:\\S+ )?(?:وقت|فرصت|بیکار|می ?تونم)|(?:روزی|توی?|ظرف|برای?|واسه) ${time}|${time} (?:در|توی?) روز)`,
);
const timeMore = new RegExp(`(?:^| )${time} دیگه`);
const anyTime = new RegExp(`(?:^| )${time}`);
const minutesIn = (pattern: RegExp) => (folded: string) => {
  const [count, unit, half] = pattern.exec(folded)?.slice(1).filter(Boolean) ?? [];
  if (!count) return null;
  return (count === 'نیم' ? 0.5 : numberOf(count)) * (unit === 'ساعت' ? 60 : 1) + (half ? 30 : 0);
};
/** How long a question says there is time for study; null where it doesn't. */
export const minutesLeft = minutesIn(timeLeft);
/** "اگه دو ساعت دیگه بخونم" */
export const minutesMore = minutesIn(timeMore);
export const minutesNamed = minutesIn(anyTime);

const joined = (day: string) => fold(day).replaceAll(' ', '');
const weekdays = ['یکشنبه', 'دوشنبه', 'سه‌شنبه', 'چهارشنبه', 'پنج‌شنبه', 'جمعه', 'شنبه'].map(joined);
const weekday = /(?:^| )(?:(?:(?:یک|دو|سه|چهار|پنج) ?)?شنبه|جمع[هم])/;
const weekdayIn = (text: string) => weekdays.indexOf(joined(text).replace('جمعم', 'جمعه'));
/** From Sunday on. */
export const weekdaysIn = (folded: string) => (folded.match(new RegExp(weekday, 'g')) ?? []).map(weekdayIn);
/** "سه شنبه ها تمرین دارم" */
const leavesNoTime =
  /(?:^| )(?:تمرین|کلاس|باشگاه|مهمون|عروسی|مسافرت|میریم|خونه ?ی? \S*(?:مادر|مامان|پدر|بابا|عم|خال|دای)|نیستی?م|مسابقه|سر ?کار|وقت ندارم|نمی ?(?:تونم|رسم|شه|خوام)|تعطیل|(?<! با )استراحت(?! هم)|ازاد|خالی|نباشه|نذار)/;
const near: Record<string, number> = { امروز: 0, امشب: 0, فردا: 1, پسفردا: 2 };
const anyDay = new RegExp(`(?<!(?:^| )از)(?:(?:^| )(?:امروز|امشب|پس ?فردا|فردا)|${weekday.source})`, 'g');
const hour = '(?:ساعت )?(\\d{1,2}|ظهر)';
const busyUntil = new RegExp(
  `(?:^| )(?:(?:مدرس[هم]|کلاس|سر ?کار|بیرون|نیستم).{0,12} تا ${hour}|تا ${hour}.{0,8} (?:مدرس[هم]|کلاس|سر ?کار|بیرون|نیستم)|(?:از|بعد(?: از)?) ${hour} (?:به بعد|.{0,8}(?:وقت|خونه|بیکار|ازاد))|${hour} (?:(?:از|تازه) (?:\\S+ ){0,2})?(?:می ?رسم|میام|می ?ام|بر ?می ?گرد))`,
);
const partNamed = /.*(?:^| )(?<!\d )(صبح|ظهر|عصر|شب)/;
/** "صبحا مدرسه ام", "عصرا باشگاه دارم" */
const partTaken = /(?:^| )(صبح|عصر|شب)\S* (?:\S+ )?(?:مدرس|کلاس|باشگاه|تمرین|سر ?کار|بیرون)/;
const atSchool = /(?:^| )مدرس(?:م|ه (?:هم )?(?:دار|می ?ر|هست))/;
const partLeft: Record<string, string> = { صبح: 'بعد از ظهر', عصر: 'شب', شب: 'عصر' };
/** When on a day a question wants to study: "عصر", and after "تا ساعت ۲ مدرسه ام" "بعد از ساعت 2"; null where it says nothing. */
export function timeOfDay(folded: string): string | null {
  const from = busyUntil.exec(folded)?.slice(1).find(Boolean);
  if (from) return `بعد از ${from === 'ظهر' ? from : `ساعت ${fa(from)}`}`;
  const part = partNamed.exec(folded)?.[1];
  if (!part) return atSchool.test(folded) ? 'بعد از مدرسه' : null;
  return partTaken.exec(folded)?.[1] === part ? partLeft[part]! : part;
}

/** The weekdays, from Sunday on, that a question keeps free of study. */
export const busyWeekdays = (folded: string, today: string): number[] =>
  leavesNoTime.test(folded.replace(busyUntil, '')) && paceOf(folded) === 1
    ? (folded.match(anyDay) ?? []).map(day => (weekdayOf(today) + daysUntil(day, today)) % 7)
    : [];
const daysUntil = (day: string, today: string) =>
  near[joined(day)] ?? (weekdayIn(day) - weekdayOf(today) + 7) % 7;

/** How many days from today each exam is: "شنبه امتحان فیزیک دارم یکشنبه هم زیست" */
export const daysOfExams = (folded: string, today: string): number[] =>
  (folded.match(anyDay) ?? []).map(day => near[joined(day)] ?? (daysUntil(day, today) || 7));

/** How many days from today the only day is that a plan is wished for; null where the question names none. */
export function dayPlanned(folded: string, today: string): number | null {
  if (daysUntilNamed(folded, today) !== null || busyWeekdays(folded, today).length) return null;
  const [day, ...others] = folded.match(anyDay) ?? [];
  if (!day || others.length) return null;
  return daysUntil(day, today);
}

const lighter =
  /(?:^| )(?:سبک|کوتاه ?تر|سنگین نباش|(?:کم|کمتر|(?:راحت|اسون|ساده) ?تر)ش? ?(?:ب?کن|باش|بد)|کمتر$)|^(?:(?:نه|این|که|خیلی|باز\S*|هنوز\S*|یکم) )*(?:زیاد|سخت|سنگین|شلوغ)ه(?: |$)/;
const harder =
  /(?:^| )(?:سنگین ?تر|فشرده|(?:زیاد|بیشتر)ش? ?(?:ب?کن|باش|بد)|بیشتر$)|^(?:(?:نه|این|که|خیلی|باز\S*|هنوز\S*) )*کمه(?: |$)/;
/** "از صبح بیکارم", "کل روز وقت دارم" */
const wholeDay =
  /(?:^| )(?:(?:تعطیل|بیکار|ازاد)(?:م|یم|(?<! ها \S+)ه)(?= |$)|(?:(?:کل|تمام|همه) ?ی? روز|کلا|از صبح|صبح تا شب) (?:وقت دار|خون))/;
const isWholeDay = (folded: string) => wholeDay.test(folded) && minutesLeft(folded) === null;
/** How long the days of a plan shall be, as a share of the usual time. */
export function paceOf(folded: string): number {
  if (isWholeDay(folded)) return 2;
  if (lighter.test(folded)) return 2 / 3;
  return harder.test(folded) ? 4 / 3 : 1;
}

const months = 'فروردین|اردیبهشت|خرداد|تیر|مرداد|شهریور|مهر|ابان|اذر|دی|بهمن|اسفند';
const date = new RegExp(`(?:^| )(\\d{1,2}) ?(${months})(?:ه| ?ماه)?(?![^ ])`);
/** The day that a folded text speaks of, if it is a single one: 12 تیر */
export function onlyDateIn(folded: string): string | null {
  const [day, ...others] = folded.match(new RegExp(date, 'g')) ?? [];
  return day && !others.length ? day.trim() : null;
}

const monthNamed = new RegExp(`(?:^| )(عید(?! (?:فطر|قربان|غدیر))|نوروز|تابستون|${months})(?![^ ])`);
/** How many days from today a date is, or the beginning of a month: "چند روز تا عید مونده"; null where none is named. */
export function daysUntilDate(folded: string, today: string): number | null {
  const named = monthNamed.exec(folded)?.[1] ?? '';
  const month = { عید: 'فروردین', نوروز: 'فروردین', تابستون: 'تیر' }[named] ?? named;
  return daysUntilNamed(folded, today) ?? (month ? daysUntilNamed(`1 ${month}`, today) : null);
}

const exam = '(?:امتحان|ازمون|کوییز|کنکور)';
/** "فردا امتحان شیمی دارم", but not "برنامه فردا رو بر اساس امتحانام بچین" */
const nearExam = new RegExp(
  `(?:^| )(?:پس ?)?فردا\\S* (?:\\S+ ){0,2}${exam}|${exam}\\S* (?:\\S+ ){0,3}(?:پس ?)?فردا`,
);
const examToday = new RegExp(`امروز (?:\\S+ ){0,2}${exam}.{0,20} دار`);

/** How many days from today the exam is that a folded question speaks of; null where it names no day. */
export function daysUntilNamed(folded: string, today: string): number | null {
  const [, count, unit] = ahead.exec(folded) ?? [];
  if (count && unit) return numberOf(count) * units[unit]!;

  const named = date.exec(folded);
  if (named) {
    const sought = `${Number(named[1])} ${named[2]}`;
    for (let days = 0; days < 366; days++) {
      if (fold(monthDayText(dayPlus(today, days))) === sought) return days;
    }
  }
  if (!new RegExp(exam).test(folded)) return null; // the day is that of something else
  const near = nearExam.exec(folded)?.[0];
  if (near) return /پس ?فردا/.test(near) ? 2 : 1;
  if (examToday.test(folded)) return 0;
  const day = weekday.exec(folded)?.[0];
  return day ? ((weekdayIn(day) - weekdayOf(today) + 6) % 7) + 1 : null;
}
