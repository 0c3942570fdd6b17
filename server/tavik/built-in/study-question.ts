/*
 * Turns a folded message into a StudyQuestion by looking for set phrases in it; no figures are
 * worked out here. readStudyQuestion finds the spans of time first, then reads kind, measure and
 * group, each from its own table. A question about an amount may also have its span cut into
 * parts, one for each day or week. Kind and measure are read without regard to the spans, so both
 * are adjusted at the end, once spans and parts are known.
 */
import { holds } from './spoken-text';
import { findSpans, lastDays, partsOf, type Span } from './spans';

/** What is counted. */
export type Measure =
  'time' | 'average' | 'daily' | 'weekly' | 'days' | 'sessions' | 'longest' | 'tests' | 'share' | 'wrong';
/** What counts of them. */
export const isAboutTests = (measure: Measure) =>
  measure === 'tests' || measure === 'share' || measure === 'wrong';
/** Among what the most or the least is sought. */
export type Group = 'subject' | 'day' | 'week' | 'month' | 'weekday' | 'hour';

/** A question about the student's own past study, in its parts. */
export interface StudyQuestion {
  /**
   * 'amount' and 'overview' have no row in the kinds table: the first is what remains when no row
   * matches, the second is decided before the table is read.
   */
  kind:
    | 'amount'
    | 'progress'
    | 'left'
    | 'most'
    | 'least'
    | 'first'
    | 'last'
    | 'often'
    | 'behind'
    | 'enough'
    | 'free days'
    | 'forecast'
    | 'catch up'
    | 'overview';
  measure: Measure;
  group: Group | null;
  /** Those that it names, in its order. */
  spans: Span[];
  /**
   * True as soon as a comparing word is said, so a question for the most, with "بیشتر" in it, sets
   * this too.
   */
  isCompared: boolean;
}

/**
 * Phrases are parted by "|", and the spaces and line breaks around it are dropped, so a list may
 * run over several lines.
 */
const said = (phrases: string) => holds(...phrases.trim().split(/\s*\|\s*/));
type Table<Meaning extends string> = [Meaning, (folded: string) => boolean][];
const meaningOf = <Meaning extends string>(folded: string, table: Table<Meaning>) =>
  table.find(([, isSaid]) => isSaid(folded))?.[0];

// The first that is said holds, in each table.

const asksForRest =
  /(?:^| )(?:چند (?:ساعت|دقیقه)|چقدر) (?:دیگه|مونده) .*(?:از|به) (?:(?:هفته|ماه) (?:ی )?(?:پیش|قبل|گذشته)|دیروز)/;
/**
 * Narrow phrases must stand above the wider ones they contain. "از کی … نخوندم" asks for the last
 * time, while a bare "از کی" further down asks for the first. In the same way "چند وقته … ول کرد"
 * is 'last', and "ول کرد" without it reaches 'behind' near the end.
 */
const kinds: Table<StudyQuestion['kind']> = [
  ['catch up', folded => asksForRest.test(folded)],
  ['forecast', said('همینجوری | همینطوری | همین جور | همین طور | همین روند | این روند | ادامه بدم')],
  ['last', said('چند روزه … نخوند | چند روزه … نرفت | چند وقته … نخوند | چند وقته … نرفت')],
  ['last', said('چند وقته … ول کرد | چند روزه … ول کرد | از کی … ول کرد | چند وقته … کنار گذاشت')],
  ['last', said('از کی … نخوندم | آخرین بار | آخرین مطالعه')],
  ['first', said('اولین بار | اولین مطالعه | از کی | از چه تاریخ | چند وقته | کی شروع کردم')],
  ['free days', said('کدوم روز … نخوندم | چه روز … نخوندم | چند روز … نخوندم')],
  ['free days', said('چند روز … مطالعه نکردم | چند روز … نبودم')],
  ['free days', said('روزایی … نخوندم | روزهایی … نخوندم | تعداد روز … نخوندم')],
  ['free days', said('روزی بود … نخوند | روزی هست … نخوند | روزی داشت … نخوند | روزی … نخونده باش')],
  ['behind', said('عقب | جا موند | سراغش … نرفت | خیلی وقته … نخوندم')],
  ['left', said('کدوم درس … نخوندم | چه درس … نخوندم | چیا رو … نخوندم | چه چیزایی … نخوندم')],
  ['often', said('چند بار | چند روز … بار | چند وقت … بار | هر چند | منظم | مرتب | نظمم')],
  [
    'least',
    said(`کمترین | از همه کمتر | کمتر از همه | کدوم … کمتر | چی … کمتر | چه … کمتر | کدوم … بدتر
      | کدوم … کم خوندم | چه … کم خوندم | چی … کم خوندم | کدوم … کم بود | کدوم … کم میخون | بدترین روز
      | بدترین هفت | بدترین ماه | کم کارترین | کدوم روز … نمیخون | چه روز … نمیخون`),
  ],
  [
    'most',
    said(`بیشترین | از همه بیشتر | بیشتر از همه | کدوم … بیشتر | چی … بیشتر | چه … بیشتر | کدوم … بهتر | بیشتر … چه
      | بیشتر … چی | بیشتر … کدوم | رکورد | بهترین | چه ساعت | کدوم ساعت | چه موقع | کی بیشتر | کی بهتر | صبح … شب | شب … صبح
      | طولانی … روز | روز … طولانی | پرکارترین`),
  ],
  [
    'progress',
    said(`پیشرفت کرد | پیشرفت داشت | پیشرفت میکن | پسرفت | نسبت به قبل | بهتر شد | بدتر شد | بیشتر شد | کمتر شد
      | دارم بهتر | داره بهتر | داره بدتر | چرا … کم خوندم | چرا … کم شد | چرا … کمتر`),
  ],
  ['behind', said('ول کرد | ول شد | رها کرد | گذاشتم کنار | کنار گذاشت')],
  ['last', said('کی … خوندم')],
  ['enough', said('کم میخون | کم نمیخون | زیاد میخون | زیاد نمیخون | کافی … میخون | کافی … نمیخون')],
  ['enough', said('کم درس میخون | زیاد درس میخون')],
];

/**
 * A percentage with "وقت" is a share of time, so that row comes before the plain "درصد" of tests.
 * "تست" alone comes after 'wrong' and 'share', or it would hide both.
 */
const measures: Table<Measure> = [
  ['time', said('درصد … وقت | درصد … مطالعه | سهم')],
  ['wrong', said('غلط | اشتباه | نادرست')],
  [
    'share',
    said(`درصد | دقت | تست … بدتر | تست … بهتر | بهتر … تست | تست … قوی | تست … ضعیف | درست زدم
      | چند تا درست | درستام`),
  ],
  ['tests', said('تست')],
  ['longest', said('طولانی … جلس | بلندترین جلس | بیشترین جلس | جلس … طولانی')],
  ['sessions', said('جلسه')],
  ['weekly', said('هفته ای چ | هر هفته چ | هفتگی')],
  [
    'average',
    said('میانگین | متوسط | روزی چقدر | روزی چند | در روز | تو روز | هر روز چقدر | هر روز چند | روزانه'),
  ],
  ['days', said('چند روز')],
];

/**
 * The bare "روز" is last because it also occurs in phrases for weekdays, such as "روز هفته".
 */
const groups: Table<Group> = [
  [
    'hour',
    said(
      'کی بیشتر | کی بهتر | چه ساعت | کدوم ساعت | بهترین ساعت | چه موقع | چه وقت | ساعت چند | تا کی | صبح | شبا | شب ها | عصر | ظهر',
    ),
  ],
  ['weekday', said('چه روزایی | چه روزهایی | کدوم روزا | روز هفته | روزای هفته | روزهای هفته')],
  ['day', said('کدوم روز | چه روز')],
  [
    'week',
    said(
      'کدوم هفته | چه هفته | تو یه هفته | توی یه هفته | در یک هفته | هفته ای | هفتگی | بهترین هفت | بدترین هفت | پرکارترین هفت',
    ),
  ],
  ['month', said('کدوم ماه | چه ماه | بهترین ماه | بدترین ماه | پرکارترین ماه')],
  [
    'subject',
    said(`درس ها | درسی | درسا | کدوم درس | چه درس | هر درس | چی رو | چیا | چی … خوندم | کدومشون | کدوم رو
      | کدومو | به تفکیک | وقتم`),
  ],
  ['day', said('روز | رکورد')],
];

const compares = said('بیشتر | کمتر | بهتر | بدتر | نسبت به | مقایسه | در برابر');
const isDayByDay = said('روز به روز');
/**
 * Captures the whole word after "هر", or the first "روز" of "روز به روز", which becomes the unit
 * to split by.
 */
const asksForEach = /(?:^| )(?:هر (?=روز|هفته|ماه)|(?=روز به روز))(\S+)/;
const looksAtAll = said(
  `چکار کردم | چطور بودم | چطور بود | چجوری بودم | چجوری بود | چطور خوندم | چطور درس خوندم | چطور پیش رفت`,
);

/** Of the span, what is asked for one by one: "هر روز این هفته چقدر خوندم", "سه هفته اخیرو مقایسه کن" */
function partsAsked(folded: string, named: Span[], today: string): Span[] {
  // Only the first span is split; "روز به روز" without a span means the last seven days.
  const span = named[0] ?? (isDayByDay(folded) ? lastDays(today, 7) : undefined);
  const unit = asksForEach.exec(folded)?.[1];
  if (!span || !(unit || compares(folded))) return [];
  // Parts that came with the span are preferred, except when days are asked for. Without such
  // parts a unit is needed to cut the span, so a mere comparison gives an empty list and the named
  // spans stay.
  return (unit !== 'روز' && span.parts) || (unit && partsOf(span, unit, today)) || [];
}

export function readStudyQuestion(folded: string, today: string): StudyQuestion {
  const named = findSpans(folded, today);
  const isCompared = compares(folded);
  // Two spans or a comparing word make it a comparison, even if the message also asks how things
  // went.
  const isOverview = looksAtAll(folded) && !isCompared && named.length < 2;
  const kind = isOverview ? 'overview' : (meaningOf(folded, kinds) ?? 'amount');
  const parts = kind === 'amount' ? partsAsked(folded, named, today) : [];
  // An average or weekly measure turns back into 'time' below when there are parts: each week of a
  // month then shows its own total, not a weekly average.
  const measure = meaningOf(folded, measures) ?? 'time';
  return {
    // "چند روز هفته پیش نخوندم" asks for a number of days, "چند روزه نخوندم" for the last one
    kind: kind === 'last' && named.length > 0 && /نخوند/.test(folded) ? 'free days' : kind,
    measure: parts.length && (measure === 'average' || measure === 'weekly') ? 'time' : measure,
    group: meaningOf(folded, groups) ?? null,
    spans: parts.length ? parts : named,
    isCompared,
  };
}
