import type { StudyFacts } from '../study-facts';
import * as answers from './answers';
import { asksForPlace, showPlace } from './app-guide';
import { asksForResults, examResults } from './exam-results';
import { examPlan } from './exam-plan';
import { formulaAnswer, formulasIn } from './formulas';
import * as habits from './habits';
import { abilities, apology, care, exams, identity, notMyJob, othersStudy, prediction } from './limits';
import { tellsOfSorrow } from './message-kind';
import { asks, type Question } from './question';
import { isSmallTalk, smallTalk } from './small-talk';
import { studyAnswer } from './study-answer';
import { comeBack, subjectProgress } from './subject-answers';

export interface Topic {
  isAsked(question: Question): boolean;
  answer(question: Question, facts: StudyFacts): string | Promise<string>;
  /** Which questions come to mind next. */
  next: string[];
}

export const ask = {
  start: 'امروز از کدام درس شروع کنم؟',
  focus: 'چرا تمرکزم بعد از یک ساعت می‌پرد؟',
  plan: 'برای امتحان هفته‌ی بعد چطور برنامه بریزم؟',
  totals: 'این هفته چقدر درس خواندم؟',
  goal: 'تا هدف امروزم چقدر مانده؟',
  streak: 'چند روز پشت سر هم درس خوانده‌ام؟',
  hours: 'بهترین ساعت درس‌خواندنم کی است؟',
  sittings: 'جلسه‌هایم چقدر طول می‌کشند؟',
  mistakes: 'بیشتر کجاها اشتباه می‌کنم؟',
  cards: 'کدام فلش‌کارت‌ها را امروز مرور کنم؟',
  tests: 'درصد تست‌هایم در هر درس چقدر است؟',
  formulas: 'چه فرمول‌هایی بلدی؟',
};

/** The name of a subject and little more asks how it goes. */
const isShort = ({ folded }: Question) => folded.split(' ').length <= 3;
const asksForProgress = asks(
  ...[
    'چطور',
    'چجوری',
    'وضع',
    'پیشرفت',
    'عملکرد',
    'چقدر',
    'چند ساعت',
    'چند دقیقه',
    'چند روز',
    'خوندم',
    'بخوانم',
  ],
  ...['مطالعه', 'ضعیف', 'ضعف', 'قوی', 'بهتر', 'تقویت', 'چکار', 'کمک', 'عقب', 'شروع', 'تست', 'درصد', 'نخوندم'],
);

const namesExam = asks('امتحان', 'آزمون', 'کوییز', 'کنکور');
const isOver = asks(
  ...[
    'شدم',
    'گرفتم',
    'دادم',
    'دادیم',
    'افتادم',
    'خراب کردم',
    'خراب شد',
    'گند زدم',
    'داشتم',
    'داشتیم',
    'تموم شد',
  ],
  ...['خوب بود', 'بد بود', 'سخت بود', 'آسون بود', 'راحت بود', 'کی بود', 'چه روزی بود'],
);
const isAhead = asks(
  'برنامه',
  'فردا',
  'بعدی',
  'دارم',
  'مونده',
  'مانده',
  'خسته شدم',
  'ناامید',
  'دیگه … امتحان',
);

const ordersExam = asks(
  ...['امتحان بگیر', 'آزمون بگیر', 'امتحان … بگیر', 'آزمون … بگیر', 'کوییز … بگیر', 'امتحان … بساز'],
  ...['آزمون … بساز', 'کوییز … بساز', 'سوال … بپرس', 'سوال … طرح', 'ازم … بپرس', 'ازم سوال', 'نمونه سوال'],
);
const wantsQuestions = asks(
  ...[
    'سوال … بده',
    'سوال … داری',
    'تست … داری',
    'تست … بگیر',
    'تست … بده',
    'تست … بدی',
    'سوال … بدی',
    'آزمون … بدی',
    'کوییز … بده',
    'آزمون … بده',
    'سوال … می‌خوام',
    'تست … می‌خوام',
  ],
  ...['کوییز … می‌خوام', 'آزمون … می‌خوام', 'امتحان … می‌خوام'],
);
/** "برای امتحان ریاضی برنامه می‌خوام" is about one that others give. */
const isForExam = asks('برای', 'برا', 'واسه', 'برنامه', 'کمک', 'دارم');
const asksForExam = (question: Question) =>
  ordersExam(question) || (wantsQuestions(question) && !isForExam(question));

const asksForExamDays = asks(
  ...[
    'تاریخ امتحان',
    'تاریخ آزمون',
    'تاریخ کنکور',
    'امتحان بعدی',
    'کی امتحان',
    'چه روزی امتحان',
    'چه امتحان',
  ],
  ...[
    'امتحانم کی',
    'امتحانام کی',
    'امتحان‌هایم کی',
    'امتحان … کیه',
    'آزمون … کیه',
    'آزمون … کی هست',
    'آزمون … کی است',
    'آزمون … چه روز',
    'امتحان … چه روز',
    'چند روز … آزمون',
    'چقدر … تا آزمون',
    'امتحان … کی هست',
    'امتحان … کی است',
  ],
  ...[
    'چند روز … امتحان',
    'چند روز … کنکور',
    'کنکور کیه',
    'کنکور کی است',
    'چقدر … تا کنکور',
    'چقدر … تا امتحان',
    'تا کنکور … چند روز',
    'تا امتحان … چند روز',
    'تا آزمون … چند روز',
    'تا امتحان … چقدر',
    'تا کنکور … چقدر',
    'تا آزمون … چقدر',
    'امتحانای … چیه',
    'امتحانام چیه',
    'امتحان … کی برگزار',
    'کنکور … کی برگزار',
  ],
);
/** "این هفته امتحان دارم؟", and not "فردا امتحان دارم چکار کنم؟" */
const asksIfExam = ({ folded, isQuestion }: Question) =>
  isQuestion && /^(?!.*(?:چ|بخون|برنامه)).*(?:امتحان|ازمون)ی? دار(?:م|یم)$/.test(folded);

const asksWhen = asks('چه ساعت', 'کدام ساعت', 'بهترین ساعت', 'چه موقع', 'چه وقت');
const asksForFocus = asks(
  ...['استراحت', 'چطور درس بخوانم', 'چطوری درس بخوانم', 'چجوری درس بخوانم', 'بهتر درس بخوانم', 'تمرکز'],
  ...['گوشیم', 'گوشی رو', 'موبایل', 'اینستا', 'تلگرام', 'حواسم', 'حواس‌پرتی'],
  ...['خسته می‌شوم', 'خسته میشم', 'زود خسته'],
);

/** Whatever else the question may say, it names a subject. */
export const bySubject: Topic = {
  isAsked: question => question.subject !== null && (isShort(question) || asksForProgress(question)),
  answer: subjectProgress,
  next: [ask.tests, ask.start, ask.totals],
};

/** The first that is asked for is answered. */
export const topics: Topic[] = [
  {
    isAsked: ({ folded }) => tellsOfSorrow(folded),
    answer: care,
    next: [ask.start],
  },
  {
    isAsked: ({ isLeft }) => isLeft,
    answer: subjectProgress,
    next: [ask.start, ask.tests, ask.totals],
  },
  {
    isAsked: isSmallTalk,
    answer: smallTalk,
    next: [ask.start, ask.totals, ask.plan],
  },
  {
    isAsked: asksForPlace,
    answer: showPlace,
    next: [ask.start, ask.totals, ask.goal],
  },
  {
    isAsked: asksForResults,
    answer: examResults,
    next: [ask.tests, ask.mistakes, ask.start],
  },
  {
    isAsked: ({ study }) => study !== null,
    answer: studyAnswer,
    next: [ask.hours, ask.tests, ask.start],
  },
  {
    isAsked: asks(
      'خیلی بدی',
      'به درد نمی',
      'به درد … نمی‌خور',
      'احمقی',
      'خنگی',
      'مسخره‌ای',
      'مسخره بود',
      'جوابت مسخره',
      'جواب درست',
      'نفهمیدی',
      'متوجه نشد',
      'منظورم',
    ),
    answer: apology,
    next: [ask.start, ask.plan, ask.totals],
  },
  {
    isAsked: asks('چه کار می‌توانی', 'چکار می‌کنی', 'چکار بلدی', 'چی بلدی', 'چه کمکی', 'چه سوال'),
    answer: () => abilities,
    next: [ask.start, ask.totals, ask.plan],
  },
  {
    isAsked: asks(
      'تو کی هستی',
      'تو چی هستی',
      'اسمت چی',
      'هوش مصنوعی هستی',
      'ربات',
      'آدمی',
      'چند سالته',
      'کی … ساخت',
      'آدم واقعی',
      'واقعی هستی',
    ),
    answer: identity,
    next: [ask.start, ask.totals, ask.plan],
  },
  {
    isAsked: asks(
      ...['دوستم … خونده', 'دوستم … می‌خونه', 'از دوستم … خوندم', 'از بقیه … خوندم', 'نفر اول', 'نفرات برتر'],
    ),
    answer: othersStudy,
    next: [ask.totals, ask.streak, ask.start],
  },
  {
    isAsked: question => namesExam(question) && isOver(question) && !isAhead(question),
    answer: answers.pastExam,
    next: [ask.mistakes, ask.tests, ask.start],
  },
  {
    isAsked: asks(
      ...['رتبه … میدان', 'رتبه … لیگ', 'رتبه … کتاوو', 'رتبه … جدول', 'تو میدان چندم'],
      ...['رتبم چنده', 'رتبم چندمه', 'رتبه‌ام چنده', 'رتبه‌ی من چنده', 'چندمم', 'نفر چندم'],
    ),
    answer: () => 'رتبه‌ات میان بقیه‌ی کتاوویی‌ها را در [میدان](/leaderboard) می‌بینی.',
    next: [ask.totals, ask.streak, ask.start],
  },
  {
    isAsked: asks(
      'رتبه',
      'رتبم',
      'تراز',
      'قبول می‌ش',
      'قبول ش',
      'قبولی',
      'چند می‌شم',
      'نمره‌ام چند',
      'نمره‌م چند',
    ),
    answer: prediction,
    next: [ask.start, ask.tests, ask.plan],
  },
  {
    isAsked: asksForExam,
    answer: exams,
    next: [ask.tests, ask.mistakes, ask.start],
  },
  {
    isAsked: asks(
      ...['انتخاب رشته', 'کدوم رشته', 'چه رشته', 'تجربی یا', 'یا تجربی', 'انسانی یا', 'یا انسانی'],
      ...['معرفی کن', 'چه کتاب', 'کدام کتاب', 'کتاب … خوب', 'معلم خصوصی', 'کلاس … برم', 'کلاس … بروم'],
      ...[
        'توضیح بده',
        'توضیح می‌دی',
        'یاد بده',
        'یادم بده',
        'درس بده',
        'برام … حل',
        'برایم … حل',
        'حلش کن',
        'جواب … چی می‌شه',
      ],
      ...[
        'خلاصه … بنویس',
        'خلاصه … بده',
        'خلاصه کن',
        'ترجمه کن',
        'انشا … بنویس',
        'یعنی چی',
        'یعنی چه',
        'فرق … چیه',
        'تفاوت',
        'رو حل کن',
        'بلد نیستم',
        'نمی‌فهمم',
        'نفهمیدم',
        'مشتق … چی',
        'مشتق … چند',
        'انتگرال … چی',
      ],
    ),
    answer: notMyJob,
    next: [ask.formulas, ask.start, ask.plan],
  },
  {
    isAsked: asks(
      'انگیزه',
      'متنفر',
      'حوصل',
      'حال ندارم',
      'حال درس',
      'حسش نیست',
      'حس … ندارم',
      'ناامید',
      'استرس',
      'اضطراب',
      'خوابم می',
      'خسته‌ام',
      'خستم',
      'خسته شدم',
      'بی‌حوصله',
      'تنبل',
    ),
    answer: answers.encouragement,
    next: [ask.start, ask.streak, ask.focus],
  },
  {
    isAsked: question => asks('فرمول', 'اتحاد', 'مساحت')(question) || formulasIn(question).length > 0,
    answer: formulaAnswer,
    next: ['فرمول انرژی جنبشی چیست؟', 'فرمول درجه دو را بنویس', ask.start],
  },
  {
    isAsked: asks('اشتباه', 'غلط', 'خطاها'),
    answer: answers.mistakes,
    next: [ask.tests, ask.start, ask.cards],
  },
  {
    isAsked: asks(
      'یادم می‌ره',
      'یادم نمی‌مون',
      'یادم بمون',
      'یادم بمان',
      'یادم نمی‌مان',
      'فراموش',
      'حافظه',
      'حفظ کنم',
      'از یادم',
    ),
    answer: habits.memory,
    next: [ask.cards, ask.focus, ask.start],
  },
  {
    isAsked: asks(
      'فلش کارت',
      'فلش‌کارت',
      'کارت‌ها',
      'چه مرور',
      'چی مرور',
      'چی رو مرور',
      'چی را مرور',
      'مرور امروز',
    ),
    answer: answers.cards,
    next: [ask.start, ask.mistakes, ask.goal],
  },
  {
    isAsked: asks(
      'بخوابم',
      'بیدار بمونم',
      'زود پاشم',
      'زود پا شم',
      'زود بیدار',
      'دیر بیدار',
      'خوابم کم',
      'کم می‌خوابم',
      'بی‌خواب',
      'چقدر خواب',
    ),
    answer: habits.sleep,
    next: [ask.hours, ask.focus, ask.start],
  },
  {
    isAsked: question => asksForFocus(question) && !asksWhen(question),
    answer: answers.focus,
    next: [ask.hours, ask.sittings, ask.start],
  },
  {
    isAsked: asks(
      'کی درس بخوانم',
      'بهترین ساعت',
      'چه ساعت',
      'کدام ساعت',
      'ساعت طلایی',
      'بهترین زمان',
      'چه وقت',
      'چه موقع',
      'کی بهتر',
      'کی بیشتر',
      'صبح … شب',
      'شب … صبح',
    ),
    answer: answers.bestHours,
    next: [ask.sittings, ask.focus, ask.start],
  },
  {
    isAsked: question => asksForExamDays(question) || asksIfExam(question),
    answer: answers.examDays,
    next: [ask.plan, ask.start, ask.tests],
  },
  {
    isAsked: asks('جلسه', 'چند دقیقه … پشت سر هم', 'یک‌سره', 'بدون وقفه'),
    answer: answers.sittings,
    next: [ask.focus, ask.hours, ask.totals],
  },
  {
    isAsked: question =>
      !asks('هدفم')(question) &&
      asks(
        'روزی چند ساعت',
        'روزی چقدر',
        'چند ساعت باید',
        'چند ساعت … بخوانم',
        'چقدر باید … بخوانم',
      )(question),
    answer: habits.howMuch,
    next: [ask.totals, ask.hours, ask.plan],
  },
  {
    isAsked: asks('معدل', 'نمرم', 'نمره‌ام', 'نمره‌هام', 'نمره‌ی خوب', 'نمره … بهتر'),
    answer: habits.grades,
    next: [ask.mistakes, ask.start, ask.plan],
  },
  {
    isAsked: asks(
      'امتحان',
      'آزمون',
      'کنکور',
      'نهایی',
      'کوییز',
      'برنامه هفت',
      'برنامه‌ی هفت',
      'برنامه … برای',
      'برنامه … روزه',
      'یه برنامه',
      'برنامه بریز',
      'برنامه بچین',
      'برنامه‌ریزی',
      'برنامه بده',
      'برنامه … بچین',
      'برنامه … بریز',
      'برنامه می‌خوام',
      'برنامه می‌خواهم',
    ),
    answer: examPlan,
    next: [ask.start, ask.tests, ask.mistakes],
  },
  {
    isAsked: question =>
      !question.subject && asks('تست', 'درصدم', 'درصدهام', 'ضعیف', 'قوی', 'درس بهترم')(question),
    answer: answers.tests,
    next: [ask.mistakes, ask.start, ask.plan],
  },
  {
    isAsked: question =>
      !question.subject &&
      asks(
        ...['هیچی نخوندم', 'هیچی نمی‌خوانم', 'هیچ درسی نخوندم', 'درس نخوندم', 'اصلا نخوندم', 'لای کتاب'],
        ...['روزه نخوندم', 'روز است نخوندم', 'هفته نخوندم', 'هفته است نخوندم', 'از درس دور', 'دور افتادم'],
        ...['برگردم', 'دوباره شروع', 'از نو شروع', 'جبران', 'مریض', 'بیمارستان', 'مسافرت'],
      )(question),
    answer: comeBack,
    next: [ask.start, ask.plan, ask.streak],
  },
  {
    isAsked: asks(
      'کارهای',
      'کارای',
      'کارام',
      'چه کارها',
      'چه کارا',
      'تکلیف',
      'کلاس … دارم',
      'کلاس … کی',
      'کلاس … چه روز',
      'وظیفه',
      'وظایف',
      'فردا چی',
      'فردا چه',
      'تقویم',
      'قرارهام',
    ),
    answer: answers.agenda,
    next: [ask.start, ask.plan, ask.goal],
  },
  bySubject,
  {
    isAsked: asks('هدف', 'چقدر مونده', 'چقدر مانده', 'چقدر دیگه باید', 'چقدر دیگر باید'),
    answer: answers.goal,
    next: [ask.start, ask.streak, ask.totals],
  },
  {
    isAsked: asks('استریک', 'زنجیره', 'پشت سر هم', 'روز پیاپی', 'روز متوالی'),
    answer: answers.streak,
    next: [ask.goal, ask.totals, ask.start],
  },
  {
    isAsked: asks('سطحم', 'سطح من', 'لولم', 'امتیازم', 'چند … امتیاز', 'امتیاز … دارم', 'xp'),
    answer: answers.level,
    next: [ask.totals, ask.streak, ask.start],
  },
  {
    isAsked: asks(
      'چقدر … خوند',
      'چقدر … مطالعه',
      'چقدر مطالعه',
      'چند ساعت',
      'چند دقیقه',
      'آمار',
      'گزارش',
      'کارنامه',
      'عملکرد',
      'وضعیتم',
      'پیشرفت',
      'وضعم',
      'این هفته چطور',
      'این ماه چطور',
    ),
    answer: answers.totals,
    next: [ask.hours, ask.tests, ask.start],
  },
  {
    isAsked: asks(
      'شروع',
      'کدام درس',
      'چه درس',
      'چی بخوانم',
      'چه بخوانم',
      'چی باید بخوانم',
      'چه چیزی بخوانم',
      'چی رو بخوانم',
      'چی را بخوانم',
      'امروز … بخوانم',
      'الان … بخوانم',
      'چکار کنم',
      'چکار باید',
      'برنامه امروز',
      'برنامه فردا',
      'برنامه‌ی فردا',
      'برنامه‌ی امروز',
      'عقب افتاد',
      'عقبم',
      'جا مانده',
      'جا موند',
      'اولویت',
      'از کجا',
    ),
    answer: answers.whatNow,
    next: [ask.goal, ask.plan, ask.cards],
  },
  {
    isAsked: asks('کمک'),
    answer: () => abilities,
    next: [ask.start, ask.totals, ask.plan],
  },
];
