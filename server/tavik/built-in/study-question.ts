import { holds } from './spoken-text';
import { findSpans, type Span } from './spans';

/** What is counted. */
export type Measure = 'time' | 'average' | 'days' | 'sessions' | 'longest' | 'tests' | 'share';
/** Among what the most or the least is sought. */
export type Group = 'subject' | 'day' | 'week' | 'month' | 'weekday' | 'hour';

/** A question about the student's own past study, in its parts. */
export interface StudyQuestion {
  kind:
    'amount' | 'left' | 'most' | 'least' | 'first' | 'last' | 'often' | 'behind' | 'free days' | 'overview';
  measure: Measure;
  group: Group | null;
  /** Those that it names, in its order. */
  spans: Span[];
  isCompared: boolean;
}

const said = (phrases: string) => holds(...phrases.trim().split(/\s*\|\s*/));
type Table<Meaning extends string> = [Meaning, (folded: string) => boolean][];
const meaningOf = <Meaning extends string>(folded: string, table: Table<Meaning>) =>
  table.find(([, isSaid]) => isSaid(folded))?.[0];

// The first that is said holds, in each table.

const kinds: Table<StudyQuestion['kind']> = [
  ['last', said('چند روزه … نخوندم | چند وقته … نخوندم | از کی … نخوندم | آخرین بار | آخرین مطالعه')],
  ['first', said('اولین بار | اولین مطالعه | از کی | از چه تاریخ | چند وقته | کی شروع کردم')],
  ['last', said('کی … خوندم')],
  [
    'free days',
    said('کدوم روز … نخوندم | چه روز … نخوندم | چند روز … نخوندم | چند روز … مطالعه نکردم | چند روز … نبودم'),
  ],
  ['left', said('کدوم درس … نخوندم | چه درس … نخوندم | چیا رو … نخوندم | چه چیزایی … نخوندم')],
  ['often', said('چند بار | چند روز یه بار | چند روز یک بار | چند وقت یه بار | چند وقت یک بار | هر چند')],
  ['behind', said('عقب | جا موند | سراغش … نرفت')],
  [
    'least',
    said(`کمترین | از همه کمتر | کمتر از همه | کدوم … کمتر | چی … کمتر | چه … کمتر | کدوم … بدتر
      | کدوم … کم خوندم | چه … کم خوندم | چی … کم خوندم | بدترین روز
      | بدترین هفته | بدترین ماه`),
  ],
  [
    'most',
    said(`بیشترین | از همه بیشتر | بیشتر از همه | کدوم … بیشتر | چی … بیشتر | چه … بیشتر | کدوم … بهتر | بیشتر … چه
      | بیشتر … چی | بیشتر … کدوم | رکورد | بهترین | چه ساعت | کدوم ساعت | چه موقع | کی بیشتر | کی بهتر | صبح … شب | شب … صبح`),
  ],
];

const measures: Table<Measure> = [
  ['time', said('درصد … وقت | درصد … مطالعه | سهم')],
  ['share', said('درصد | تستام بدتر | تستام بهتر | درست زدم | چند تا درست | درستام')],
  ['tests', said('تست')],
  ['longest', said('طولانی … جلس | بلندترین جلس | بیشترین جلس | جلس … طولانی')],
  ['sessions', said('جلسه')],
  [
    'average',
    said(
      'میانگین | متوسط | روزی چقدر | روزی چند | در روز | تو روز | هفته ای چند | هفته ای چقدر | هر روز چقدر | هر روز چند | روزانه',
    ),
  ],
  ['days', said('چند روز')],
];

const groups: Table<Group> = [
  [
    'hour',
    said(
      'کی بیشتر | کی بهتر | چه ساعت | کدوم ساعت | بهترین ساعت | چه موقع | چه وقت | صبح | شبا | شب ها | عصر | ظهر',
    ),
  ],
  ['weekday', said('چه روزایی | چه روزهایی | کدوم روزا | روز هفته | روزای هفته | روزهای هفته')],
  ['day', said('کدوم روز | چه روز')],
  ['week', said('کدوم هفته | چه هفته | هفته ای | هفتگی | بهترین هفته | بدترین هفته')],
  ['month', said('کدوم ماه | چه ماه | بهترین ماه | بدترین ماه')],
  [
    'subject',
    said(`درس ها | درسی | درسا | کدوم درس | چه درس | هر درس | چی رو | چی … خوندم | کدومشون | کدوم رو
      | کدومو | به تفکیک | وقتم`),
  ],
  ['day', said('روز | رکورد')],
];

const compares = said(
  'پیشرفت کردم | پیشرفت داشتم | بیشتر | کمتر | بهتر | بدتر | نسبت به | مقایسه | در برابر',
);
const looksAtAll = said(
  `چکار کردم | چطور بودم | چطور بود | چجوری بودم | چجوری بود | چطور خوندم | چطور درس خوندم | چطور پیش رفت`,
);

export function readStudyQuestion(folded: string, today: string): StudyQuestion {
  const spans = findSpans(folded, today);
  const isCompared = compares(folded);
  const isOverview = looksAtAll(folded) && !isCompared && spans.length < 2;
  const kind = isOverview ? 'overview' : (meaningOf(folded, kinds) ?? 'amount');
  return {
    // "چند روز هفته پیش نخوندم" asks for a number of days, "چند روزه نخوندم" for the last one
    kind: kind === 'last' && spans.length > 0 && /نخوند/.test(folded) ? 'free days' : kind,
    measure: meaningOf(folded, measures) ?? 'time',
    group: meaningOf(folded, groups) ?? null,
    spans,
    isCompared,
  };
}
