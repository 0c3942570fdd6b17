/*
 * Runs the built-in writer on a fixed student and checks the Persian replies for phrases that must
 * or must not appear. Most tests go through builtInWriter.reply, which gets a list of turns, the
 * facts and a signal; the formula, quote and exam-result checks also call their functions
 * directly. The shared facts are the base that tests spread and override, so their numbers carry
 * the expected texts: 180 minutes of goal less 45 studied today gives the 2 hours and 15 minutes
 * looked for. Talks of several turns are built by hand or by feeding an earlier reply back in as
 * the assistant's turn.
 */
import katex from 'katex';
import { expect, test } from 'vitest';
import { formulaSheet } from '#contract/rules/formula-sheet';
import type { StudyFacts } from '../study-facts';
import { examResults } from './exam-results';
import { schoolFormulas } from './school-formulas';
import { formulaAnswer } from './formulas';
import { readQuestion } from './question';
import { quote } from './words';
import { builtInWriter } from './writer';

/**
 * Tests default to zero, which stands for a subject studied without any. Chemistry in the facts is
 * such a case, so percentages can come only from maths (30 of 40, 75 percent) and physics (8 of
 * 20, 40 percent).
 */
const subject = (subjectName: string, minutes: number, lastDay: string, tests = 0, correctTests = 0) => {
  return { subjectName, minutes, lastDay, tests, correctTests };
};

/**
 * Counts from 14 to 27, so each day has two digits without padding and the last one is the facts'
 * today. Fourteen days of 100 minutes make 1,400, the same as the three subjects' 700, 500 and 200
 * together.
 */
const twoWeeks = Array.from({ length: 14 }, (_, i) => ({ day: `2025-12-${14 + i}`, minutes: 100 }));
/**
 * Builds the history from a list of days. The functions take no arguments, so whatever period or
 * subject a caller asks for, it gets the same rows, and a test that needs other rows must replace
 * the function. Every row is filed under maths, which is why replies drawn from these rows can say
 * that physics and chemistry have nothing recorded, although the facts list both as subjects.
 */
const historyOf = (days: StudyFacts['days']): StudyFacts['history'] => ({
  days: () =>
    Promise.resolve(
      days.map(({ day, minutes }) => {
        // Converts to the seconds that the rows use. With a single session a day, the longest
        // session equals the day's total: 100 minutes become 6,000 seconds for both.
        const seconds = 60 * minutes;
        return {
          day,
          subjectName: 'ریاضی',
          seconds,
          sessions: 1,
          longestSeconds: seconds,
          tests: 0,
          correctTests: 0,
        };
      }),
    ),
  // The four parts add up to 84,000 seconds, which is the 1,400 minutes of the two weeks. The
  // third holds 60,000 of them, and 60,000 / 84,000 is the 71 percent expected when asked for the
  // best time of day. Changing one part changes that share.
  hours: async () =>
    [12_000, 6_000, 60_000, 6_000].map((seconds, part) => {
      // Parts 0 to 3 become the hours 8, 12, 16 and 20, so the big third part falls at 16, in the
      // part of the day that the reply names.
      return { subjectName: 'ریاضی', hour: 8 + 4 * part, seconds };
    }),
  doneTodos: () => Promise.resolve({ count: 0, titles: [] }),
  // Twelve known cards here and twelve due cards in the deck of the facts share a number, so a
  // bare 12 in a reply doesn't tell which is meant; the expected phrases therefore carry words
  // around it. The one forgotten card has 4 lapses, which the reply must name with its front.
  cards: () =>
    Promise.resolve({
      count: 30,
      known: 12,
      forgotten: [{ front: 'کتاب', deck: 'لغت', lapses: 4 }],
      unknown: [],
    }),
  cardAnswers: () => Promise.resolve({ count: 20, correct: 15 }),
  // No exam has been taken by default. The test about exam results puts its own function in this
  // place and keeps the rest of the history.
  exams: () => Promise.resolve([]),
});

/** Two weeks of study up to Saturday, 5 Dey 1404. */
const facts: StudyFacts = {
  today: '2025-12-27',
  track: null,
  schoolYear: null,
  dailyGoalMinutes: 180,
  todayMinutes: 45,
  weekMinutes: 45,
  totalMinutes: 1_500,
  streak: 6,
  level: 4,
  xp: 320,
  days: twoWeeks,
  subjects: [
    subject('ریاضی', 700, '2025-12-27', 40, 30),
    subject('فیزیک', 500, '2025-12-26', 20, 8),
    subject('شیمی', 200, '2025-12-20'),
  ],
  sittings: { count: 28, averageMinutes: 52, longestMinutes: 95 },
  todos: [{ title: 'تمرین *فصل* ۲', dueDate: '2025-12-25', priority: 'High' }],
  events: [
    { title: 'امتحان فیزیک', subjectName: 'فیزیک', day: '2025-12-31', time: '08:30', isExam: true },
    { title: 'امتحان ریاضی', subjectName: null, day: '2026-01-03', time: null, isExam: true },
  ],
  decks: [{ id: '1', name: 'لغت', subjectName: null, cardCount: 30, dueCards: 12 }],
  mistakes: [{ subject: 'فیزیک', topic: 'حرکت‌شناسی', note: null }],
  history: historyOf(twoWeeks),
};

/**
 * Later spreads win, so only the fields named here are emptied. Today, the daily goal, the xp and
 * the history still come from the facts, and so do the missing track and school year, which tests
 * add when a reply depends on them.
 */
const nothing: StudyFacts = {
  ...facts,
  ...{ todayMinutes: 0, weekMinutes: 0, totalMinutes: 0, streak: 0, level: 1 },
  ...{ days: [], subjects: [], todos: [], events: [], decks: [], mistakes: [] },
  sittings: { count: 0, averageMinutes: 0, longestMinutes: 0 },
};

/**
 * The controller itself is not kept, so nothing can abort this signal and every test may share it.
 */
const { signal } = new AbortController();
/**
 * The parameter's union type keeps the role from widening to string, which turns built from plain
 * object literals need "as const" for.
 */
const turn = (role: 'user' | 'assistant', content: string) => ({ role, content });
/**
 * Asks one question in a new conversation: the list holds just this turn, so nothing from an
 * earlier question can leak into the reply. Tests about follow-up questions call the writer with
 * several turns instead.
 */
const answer = (question: string, known = facts) =>
  builtInWriter.reply([turn('user', question)], known, signal);

/**
 * Two wordings by which a reply gives up: that it can't help, and that it didn't understand. The
 * crawl through the suggestions below uses this to tell a dead end from an answer, so a new
 * wording for giving up must be added here or it would pass as an answer.
 */
const notAnswered = /نمی‌توانم کمکت کنم|متوجه نشدم/;

/** What each kind of answer must say, and the ways in which students ask for it. */
test.each([
  [
    ['۲ روز از موعدش گذشته', 'شیمی: ۷ روز', '۱۲ [فلش‌کارت]', '۲ ساعت و ۱۵ دقیقه'],
    'امروز از کدام درس شروع کنم؟',
    'الان چی بخونم',
    'از كجا شروع كنم',
    'امروز چی باید بخونم؟؟',
    'چه درسی رو اول بخونم',
    'چیکار کنم عقب افتادم',
  ],
  [
    ['۱ ساعت و ۴۰ دقیقه', 'امتحان فیزیک» ۴ روز دیگر', 'چهارشنبه ۱۰ دی', 'سه‌شنبه ۹ دی | فیزیک: مرور'],
    'برای امتحان هفته‌ی بعد چطور برنامه بریزم؟',
    'برنامه امتحانم',
    'واسه امتحان فیزیک برنامه بده',
  ],
  [
    ['امتحان ریاضی» ۷ روز دیگر', 'پنج‌شنبه ۱۱ دی | ریاضی: رفع اشکال'],
    'برا امتحان ریاضی چیکار کنم',
    'آزمون ریاضی رو چجوری بخونم',
  ],
  [['۵۲ دقیقه', 'توصیه‌ی کلی'], 'چرا تمرکزم بعد از یک ساعت می‌پرد؟', 'تمرکز ندارم', 'زود خسته میشم'],
  [['۲۵ ساعت', '۴۵ دقیقه', '۱۴ روز'], 'چه قدر مطالعه کردم؟', 'چند ساعت خوندم', 'آمارمو بگو'],
  [
    ['۲ ساعت و ۱۵ دقیقه'],
    'تا هدف امروزم چقدر مانده؟',
    'چقد مونده به هدفم',
    'چند ساعت دیگه بخونم به هدفم میرسم',
  ],
  // On the first day of a week
  [['هدفت برای این هفته ۲۱ ساعت است'], 'چقدر مونده تا هدف هفتگیم'],
  [['۶ روز'], 'چند روز پشت سر هم درس خوانده‌ام؟', 'استریکم چنده'],
  [['عصر', '۷۱ درصد'], 'بهترین ساعت درس خوندنم کیه', 'چه ساعتی بهتر میخونم', 'صبح بخونم یا شب'],
  [['۲۸ جلسه', '۱ ساعت و ۳۵ دقیقه'], 'جلسه‌هام چقدر طول میکشه'],
  [['۱۱ ساعت و ۴۰ دقیقه', '۷۵ درصد'], 'ریاضیم چطوره', 'یه مشکلی دارم تو ریاضی', 'وضعیت ریاضی من'],
  [
    ['حرکت‌شناسی', '۶۰ درصد تست‌های **فیزیک** را غلط'],
    'بیشتر کجاها اشتباه می‌کنم؟',
    'تو فیزیک چه غلطایی دارم',
  ],
  [['۴۰ درصد'], 'درصد تست هام', 'تستام چطورن', 'ضعیف‌ترین درسم چیه', 'تو کدوم درس بهترم'],
  [
    ['تمرین \\*فصل\\* ۲', 'امتحان فیزیک'],
    'چه کارهایی دارم',
    'چه کارایی مونده',
    'امروز کلاس دارم؟',
    'فردا چی دارم',
  ],
  [['۶ روز پشت سر هم'], 'خسته ام', 'حال ندارم درس بخونم'],
  [['سطحت الان ۴', '**۸۰ امتیاز** مانده'], 'سطحم چنده', 'چقدر مونده تا لول بعدی'],
  [['خواهش می‌کنم'], 'ممنون', 'باشه فهمیدم', 'گرفتم'],
  [['۱۲ کارت'], 'کدوم فلش کارتا رو مرور کنم'],
  [['دسته‌ای با نام زیست‌شناسی نداری'], 'چند تا کارت زیست دارم'],
  [['**۳۰ کارت** داری', '**۱۲ تا** را یاد', '«کتاب»: ۴ بار'], 'چندتا کارت دارم کلا'],
  [['$$V = IR$$'], 'قانون اهم چیه', 'فرمول قانون اهم'],
  [['\\sqrt{\\Delta}'], 'ریشه معادله درجه دوم'],
  [['$$A = \\pi r^2$$', '$$C = 2\\pi r$$'], 'فرمول دایره'],
  [
    ['امتحان شیمی ۱۰ روز دیگر است', 'سه‌شنبه ۱۶ دی', 'دوشنبه ۱۵ دی | شیمی: مرور'],
    'ده روز دیگه امتحان شیمی دارم، برام برنامه بریز',
    '۱۶ دی امتحان شیمی دارم',
    'تا امتحان شیمی 10 روز مونده چیکار کنم',
  ],
  [
    ['امتحان شیمی فرداست', 'مهم‌ترین‌ها'],
    'فردا امتحان شیمی دارم هیچی نخوندم',
    'فردا امتحان شیمی دارم چیکار کنم؟',
    'یکشنبه امتحان شیمی دارم',
    'سلام، فردا امتاحن شیمی دارم',
  ],
  [['برنامه‌ی ۵ روز آینده‌ات'], 'یه برنامه ۵ روز برام بچین', 'میشه برنامه ی ۵ روز بچینی'],
  [['برنامه‌ی هفتگی', 'فیزیک و شیمی', 'ریاضی و فیزیک'], 'واسه کنکور برنامه بده', 'برنامه‌ی کنکور'],
  [['زیست‌شناسی و شیمی', 'فیزیک و ریاضی'], 'برای کنکور تجربی برنامه می‌خوام'],
  [['ریاضی و شیمی: یادگیری'], 'برای امتحان ریاضی و شیمی برنامه بده'],
  [
    ['«امتحان فیزیک»: **۴ روز دیگر**'],
    'تاریخ امتحانم کیه',
    'چند روز تا امتحان فیزیک مونده',
    'این هفته امتحان دارم؟',
  ],
  [['تمرین \\*فصل\\* ۲', 'شیمی: ۷ روز'], 'امرزو چی بخنوم', 'امروض از کجا شرو کنم'],
  [['نمی‌توانم پیش‌بینی کنم', '۱۴ روز'], 'رتبه‌م تو کنکور چند می‌شه؟', 'پزشکی قبول میشم؟'],
  [['از من برنمی‌آید'], 'خلاصه فصل ۱ شیمی رو بنویس'],
  [['از معلم همان درس هم بپرس'], 'یه کتاب تست خوب برای زیست معرفی کن', 'واسه شیمی چه کتابی خوبه'],
  [['یک برنامه، نه آدم'], 'تو هوش مصنوعی هستی؟', 'ربات هستی'],
  [['آماده‌ام', '۲ ساعت و ۱۵ دقیقه'], 'سلام خوبی؟', 'چه خبر'],
  [['معمولاً **۱ ساعت و ۴۰ دقیقه**', 'هدفت ۳ ساعت'], 'روزی چند ساعت درس بخونم'],
  [['نمی‌بینم', '۴۰ درصد'], 'چطور معدلم رو بالا ببرم'],
  [['خوب کردی که گفتی', 'درس می‌تواند کمی صبر کند'], 'دلم گرفته', 'خیلی ناراحتم'],
  [['تقصیر تو نیست'], 'تو مدرسه مسخره‌م میکنن'],
  [['تسلیت می‌گویم', 'درس می‌تواند کمی صبر کند'], 'دوستم مرد', 'دوستم تصادف کرد و مرد چطوری درس بخونم'],
  [['امتحان شیمی ۲ روز', 'امتحان عربی ۳ روز'], 'دوشنبه امتحان شیمی دارم سه شنبه هم عربی'],
  [['۱ ساعت و ۴۰ دقیقه', 'به این ترتیب'], 'دیروز چقدر خوندم؟ امروز چی بخونم؟'],
  [['نه مطالعه‌ی بقیه'], 'دوستم علی چقد خونده؟', 'من از دوستم بیشتر خوندم؟'],
  [['(/rooms)'], 'چجوری اتاق مطالعه بسازم؟', 'اتاق مطالعه چیه'],
  [['(/activity)'], 'چجوری فعالیت ثبت کنم', 'چطوری تایمر رو روشن کنم'],
  [['(/tools)'], 'کجا اشتباهامو بنویسم'],
  [['فراموشی عادی است'], 'چجوری شیمی بخونم که یادم بمونه'],
  [['(/calendar)'], 'چجوری امتحانمو تو تقویم بزنم'],
  [['(/settings)'], 'دارک مود داره؟', 'رمزمو یادم رفته چیکار کنم'],
  [['۶۰ درصد تست‌های **فیزیک** را غلط', 'کنار هر غلط بنویس'], 'غلط زیاد میزنم تو تستا چیکار کنم'],
  [
    ['**۶۰ تست** زده‌ای، روزی حدود ۲ تا، و ۳۸ تا، یعنی **۶۳ درصد**', '| فیزیک | ۲۰ |'],
    'چند درصد تستامو درست زدم',
    'چنتا تست زدم',
  ],
  [['گوشی را در اتاق دیگری'], 'گوشیمو نمیتونم بزارم کنار'],
  [
    ['از بخش «آزمون»', 'زیست‌شناسی'],
    'یه امتحان زیست ازم بگیر',
    'یه کوییز زیست بده',
    'میشه از زیست تست بدی',
    '۱۰ تا سوال زیست میخوام',
  ],
  [
    ['بخش «آزمون»', 'نمره‌های مدرسه را نگه نمی‌دارم'],
    'نمره آزمونام چنده',
    'nomre emtehanam chand shod',
    'بهترین نمرم تو آزمونا چند بوده',
  ],
  [['(/leaderboard)'], 'رتبم چنده'],
  [['**۳۲۰ امتیاز**'], 'چند تا امتیاز دارم'],
  [['**۱۴ روز** پشت سر هم', 'الان ۶ روز'], 'رکورد استریکم چند روز بوده'],
  [['نمی‌توانم پیش‌بینی کنم'], 'رتبم چند میشه؟'],
  [['بلندترین', '۱ ساعت و ۴۰ دقیقه'], 'طولانی ترین جلسم چقدر بوده'],
  [['از **فیزیک، شیمی** هیچ ثبت نکرده‌ای'], 'کدوم درسا رو این هفته اصلا نخوندم'],
  [['این برنامه‌ی ۳ روز آینده‌ات است'], 'برنامه سه روزه برای ریاضی'],
  [['با نام شیمی ثبت نکرده‌ای', 'ساعت و ۲۰ دقیقه** ریاضی'], 'شیمی و ریاضی رو مقایسه کن'],
  [['خداحافظ'], 'شب بخیر', 'فعلا خدافظ'],
  [['متوجه نشدم'], 'asdfgh', '؟؟؟'],
  [['چه خوب'], 'خوشحالم', 'تیم ما برد'],
  [['نشان‌ها را خودکار می‌گیری'], 'چجوری نشان بگیرم'],
  [['دیگر ویرایش یا حذف نمی‌شود'], 'چطور یه فلش کارت رو پاک کنم؟'],
  [['متر بر ثانیه'], 'واحد سرعت'],
  [['معمولاً برنامه زیاد است'], 'برنامه میریزم اجرا نمیکنم'],
  [['برای بالابردنش'], 'چطور ترازمو بالا ببرم؟'],
  [['در انسانی عربی'], 'عربی تو کنکور انسانی هست؟'],
  [['امتحان نهایی و مدرسه نمره‌ی منفی ندارد'], 'نهایی نمره منفی داره؟'],
  [['جمعه ۱۲ دی', 'یادگیری'], 'جمعه آزمون دارم چیکار کنم'],
  [['آفرین'], '۲۰ شدم!!', 'قبول شدم'],
  [['ممنون که گفتی'], 'امروز رفتیم پارک', 'دارم میرم مدرسه'],
  [['نمی‌توانم کمکت کنم'], 'فردا بارون میاد؟'],
  [['کجا گیر کرده‌ای'], 'فصل سوم', 'چیکار کنم'],
  [['نه، فقط نوشته را می‌خوانم'], 'میشه عکس سوالمو بفرستم حل کنی؟', 'میتونم ویس بفرستم'],
  [['کوتاه و مهربان نه بگو'], 'دوستم هی میگه بیا بیرون نمیتونم نه بگم'],
  [['خنگ نیستی'], 'حس میکنم خنگم', 'دوستام همه بهتر از منن حس میکنم خنگم'],
  [['بدون نظر پزشک'], 'ریتالین بخورم تمرکزم زیاد شه؟'],
  [['جبران می‌شود'], 'فیزیک ۱۲ شدم', 'ریاضی و آمار ۹ شدم'],
  [['خسته نباشی'], 'بالاخره امتحانا تموم شد', 'امتحان امروزم بد نبود'],
  [['T = \\theta + 273'], 'کلوین رو چطور به سانتیگراد تبدیل کنم'],
  [['\\sin 2\\theta'], 'برد پرتابه'],
  [['این برنامه‌ی ۴ روز آینده‌ات است', 'زیست‌شناسی: تست'], 'برا امتحان زیست برنامه ۴ روزه بچین'],
  [['- «امتحان ریاضی»: **۷ روز دیگر**'], 'بعد امتحان فیزیک چه امتحانی دارم'],
  [['به این ترتیب'], 'برنامه واسه جمعم بچین'],
  [['این را خودت ساخته‌ای'], 'حوصله ندارم پاشم درس بخونم'],
  [['چند نفس آرام'], 'استرس امتحان دارم', 'از امتحان فردا میترسم'],
  [['زنگ را دور از تخت'], 'خواب موندم مدرسه نرفتم'],
  [['از بخش «آزمون»'], 'میخوام خودمو امتحان کنم', 'آزمون شیمی فصل ۲'],
  [['(/contact)'], 'چطوری اکانتمو پاک کنم'],
  [['«نصب کتاوو»'], 'اپ رو چطور نصب کنم'],
  [['رایگان است'], 'پولیه برنامه؟'],
  [['۲ روز از موعدش گذشته'], 'از برنامم عقبم؟', 'کار عقب افتاده دارم'],
  [['هنوز از هدفت عقبی'], 'به نظرت خوب پیش میرم'],
  [['$$U = \\frac{1}{2}CV^2$$'], 'فرمول انرژی پتانسیل خازن'],
  [['$$a = \\frac{\\Delta v}{\\Delta t}$$'], 'فرمول شتاب متوسط', 'فرمول شتاب چیه', 'formool shetab'],
  [['$$A = \\frac{1}{2}ab\\sin C$$'], 'فرمول مساحت مثلث با سینوس'],
  [['$$\\sin 30^\\circ = \\frac{1}{2}$$'], 'سینوس ۳۰ درجه چنده', 'سینوس ۳۰'],
  [['واریانس', 'انحراف معیار'], 'فرمول واریانس و انحراف معیار چی بود'],
  [['شتاب متوسط: $a', 'سقوط آزاد: $h'], 'فرمولای حرکت', 'فرمولای حرکت شناسی رو بده'],
  [['نزدیک‌ترین فرمول‌هایی که دارم'], 'فرمول شتاب مرکزگرا'],
  [['این فرمول را ندارم. از این موضوع‌ها'], 'فرمول آنتروپی'],
  [['$$E_k = ', 'ژول (J)'], 'انرژی جنبشی فرمولش چیه واحدش چیه'],
  [['N/m^2'], 'نیوتن بر متر مربع میشه چی؟'],
  [['تقسیم بر ۳٫۶'], '۷۲ کیلومتر بر ساعت چند متر بر ثانیس'],
  [['اسیدی کمتر از ۷'], 'pH محلول اسیدی چنده'],
  [['کارنامه‌ی قبولی‌های پارسال'], 'پرستاری چه رتبه ای میخواد', 'میخوام حقوق تهران قبول شم رتبه چند میخواد'],
  [['پیش از آنکه از جای دیگری بفهمند'], 'نمره عربیم شد ۹ به بابام چی بگم'],
  [['بیست دقیقه خوابت نبرد'], 'شبا خوابم نمیبره'],
  [['**شیمی**؛ آخرین بار ۷ روز پیش'], 'الان ریاضی بخونم یا شیمی'],
  [['برای فردا چیزی ننوشته‌ای'], 'فردا چه برنامه ای دارم'],
  [['امتحان فیزیک'], 'تو تقویم این هفته چی دارم'],
  [['(/settings)'], 'چطور هدفمو عوض کنم', 'میخوام هدفمو بکنم ۶ ساعت', 'چطوری تم برنامه رو تیره کنم'],
  [['(/calendar)'], 'چجوری امتحان جدید وارد کنم تو برنامه', 'پس فردا امتحان زیست دارم اضافش کن'],
  [['(/tools)'], 'اشتباهامو کجا میتونم ببینم'],
  [
    ['«امتحان فیزیک» ۴ روز دیگر است (چهارشنبه ۱۰ دی)', 'فیزیک و ریاضی', '«امتحان فیزیک»، بعد ریاضی'],
    'یه برنامه برای این هفته بهم بده',
    'یه برنامه هفتگی بده',
    'این هفته چی بخونم',
    'یه برنامه میخوام',
    'این هفته دو تا امتحان دارم برنامه بده',
    'برای امتحانام برنامه بریز',
    'دو تا امتحان نزدیک هم دارم چجوری وقتمو تقسیم کنم',
    'برا امتحان ریاضی و فیزیک برنامه بده',
  ],
  [['یکشنبه ۷ دی به این ترتیب', '1. فیزیک، ۵۰ دقیقه'], 'برنامه فردامو بچین', 'برای فردا برنامه میخوام'],
  [['1. فیزیک، ۳۰ دقیقه'], 'برای فردا یه برنامه سبک بده'],
  [
    ['1. فیزیک، ۵۰ دقیقه: یادگیری', 'فیزیک، ۵۰ دقیقه: تست', 'استراحت کن'],
    'فردا از صبح بیکارم چجوری بخونم',
    'فردا تمام روز آزادم برنامه بده',
    'امروز تعطیلم برنامه بچین',
  ],
  [['جمعه ۱۲ دی به این ترتیب'], 'جمعه کل روز وقت دارم چی بخونم', 'جمعه چی بخونم'],
  [['برنامه‌ی هفتگی چیدم'], 'برای نمونه دولتی برنامه بده', 'سال دیگه کنکور دارم برنامه بده'],
  [['این برنامه‌ی ۳ روز', 'ریاضی: یادگیری', '۷۵ درصد از'], 'چجوری تو سه روز ریاضی رو جمع کنم'],
  [['| دوشنبه ۸ دی | آزاد'], 'یه برنامه هفتگی بده که دوشنبه ها و پنجشنبه ها تمرین فوتبال دارم'],
  [
    ['فردا به این ترتیب', '2. **۳۵ دقیقه:** آماده‌شدن برای «امتحان فیزیک»', '3. **۱۰ دقیقه:** مرور ۱۲'],
    'فردا فقط یک ساعت وقت دارم',
  ],
  [
    [
      '2. **۱ ساعت و ۳۵ دقیقه:** آماده‌شدن برای «امتحان فیزیک»',
      '3. **۱ ساعت و ۵ دقیقه:** آماده‌شدن برای «امتحان ریاضی»',
    ],
    'فردا ۴ ساعت وقت دارم چی بخونم',
  ],
  [['پیش می‌آید', '«حرکت‌شناسی»', 'امتحان بعدی‌ات «امتحان فیزیک»'], 'امتحان فیزیکم خراب شد چیکار کنم'],
  [['پیش می‌آید', 'به این ترتیب'], 'امتحانمو خراب کردم چیکار کنم'],
  [['a_n = a_1 + (n - 1)d', 'S_n = '], 'فرمول دنباله حسابی'],
  [['«امتحان ریاضی»: ۷ روز دیگر'], 'تو تقویمم چی هس'],
  [['امتحان فلسفه'], 'ye barname baraye falsafe mikham'],
  [['هنوز از هدفت عقبی'], 'وضعم چطوره کلا'],
  [['امروز شنبه ۶ دی است'], 'امروز چندمه', 'امروز چند شنبه‌ست؟'],
  [['زیست‌شناسی بیشترین ضریب'], 'تو کنکور کدوم درسا ضریب بیشتری دارن'],
  [['سهم زیادی'], 'معدل چقدر رو رتبه کنکور اثر داره'],
  [['هر دو می‌شود'], 'برم فوتبال یا بشینم درس بخونم'],
  [['با کلمه‌های خودت در چند خط'], 'خلاصه نویسی فایده داره؟'],
  [['فقط از درس‌های اختصاصی'], 'کنکور انسانی چه درسایی داره', 'کنکور چند تا درس داره'],
  [['فهرست امسال'], 'امتحان نهایی یازدهم چیا هست'],
  [['مربع پانت'], 'ژنتیک رو اصلا نمیفهمم'],
  [['از همه سرحال‌تری'], 'جغرافیا کی بخونم'],
  [['**۵۳ درصد**'], '۲۰ تا سوال ۱۲ درست ۴ غلط چند درصده؟'],
  [['حسابت می‌ماند'], 'اینستا رو پاک کنم؟'],
  [['زودتر خوب شوی'], 'سرما خوردم درس نخوندم'],
  [['۱ فروردین'], 'چند روز تا عید مونده'],
] as [string[], ...string[]][])('says %j when asked for it', async (said, ...questions) => {
  // A row is spread over the parameters: its first element is the list of phrases, the rest are
  // ways of asking. Each way must lead to a reply with all the phrases, so a phrase that fits only
  // one wording needs a row of its own.
  for (const question of questions) {
    // Each question starts afresh with the full facts, so the order of questions within a row
    // doesn't matter.
    const { reply } = await answer(question);
    // The test's title shows only the phrases, so the question is passed as the message; without
    // it a failure wouldn't tell which wording broke.
    for (const words of said) expect(reply, question).toContain(words);
  }
});

// Physics and chemistry get one mistake each, a tie. The reply may list them but must not advise
// beginning with "that one", which would single out a subject that the numbers don't.
test('names no subject as the worst when others have as many mistakes', async () => {
  const mistakes = ['فیزیک', 'شیمی'].map(name => ({ subject: name, topic: 'واحدها', note: null }));
  const { reply } = await answer('بیشتر کجاها اشتباه می‌کنم؟', { ...facts, mistakes });
  expect(reply).not.toContain('از همان شروع کن');
});

// Follows the suggestions as a student tapping them would. It begins with a question about the
// weather, which must be declined, then asks every suggestion found from there and from the
// starters of both the full and the empty facts, adding the follow-ups of each reply until none is
// new.
test('admits what it cannot answer, and offers only what it can', async () => {
  const asked = new Set<string>();
  const { reply, followUps } = await answer('فردا بارون میاد؟');
  expect(reply).toMatch(notAnswered);
  // Starters depend on the facts, so both students' starters are put in; a suggestion shown only
  // to a newcomer would otherwise go unasked.
  const waiting = [
    ...followUps,
    ...[facts, nothing].flatMap(each => builtInWriter.starters(each).map(s => s.text)),
  ];
  // Takes from the end, so the newest suggestions are followed first. The loop ends when pop finds
  // the list empty and gives undefined.
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    // Suggestions lead back to each other, and without this check the walk could go round forever.
    // The set also counts the different questions for the last expectation.
    if (asked.has(next)) continue;
    asked.add(next);
    // Each suggestion is asked with both sets of facts, also when only one of them led to it, so a
    // reply must hold up when there is no study to speak of.
    for (const known of [facts, nothing]) {
      const result = await answer(next, known);
      expect(result.reply, next).not.toMatch(notAnswered);
      // Catches values that slipped into the text unformatted. In a JavaScript pattern \d matches
      // only 0 to 9, so "7 روز" fails while "۷ روز" passes: a number before "day" or "percent"
      // must have gone through the Persian digits.
      expect(result.reply, next).not.toMatch(/undefined|NaN|null|\d+ (روز|درصد)/);
      // A reply may offer at most three follow-ups, and none at all is fine.
      expect(result.followUps.length, next).toBeLessThanOrEqual(3);
      waiting.push(...result.followUps);
    }
  }
  // Guards against a hollow pass: if the writer stopped offering suggestions, the loop would have
  // little or nothing to check and still succeed.
  expect(asked.size).toBeGreaterThan(10);
});

// The exam section may be suggested only for some subjects. The four names here must lead to it,
// while history must not, neither when asked for questions nor when asked for an explanation.
test('offers exams only about what it has questions for', async () => {
  for (const name of ['زیست‌شناسی', 'عربی', 'ادبیات', 'زمین‌شناسی']) {
    expect((await answer(`از ${name} ازم سوال بپرس`)).reply).toContain('از بخش «آزمون»');
  }
  for (const question of ['از تاریخ ازم سوال بپرس', 'تاریخ رو برام توضیح بده']) {
    expect((await answer(question)).reply).not.toMatch(/بخش «آزمون»/);
  }
  // With a deck named after the subject there is something to practise with after all, and the
  // reply must name that deck.
  const decks = [{ id: '1', name: 'تاریخ', subjectName: null, cardCount: 9, dueCards: 0 }];
  expect((await answer('از تاریخ ازم سوال بپرس', { ...facts, decks })).reply).toContain('«تاریخ»');
});

test('knows which year has which subjects', async () => {
  // Built on the empty facts, so that no studied subject can get into a reply and what is named
  // has to come from the track and the year.
  const inTenth = { ...nothing, track: 'انسانی', schoolYear: 10 };
  expect((await answer('دهم فلسفه داریم یا نه', inTenth)).reply).toMatch(/^نه؛ فلسفه.*یازدهم و دوازدهم/);
  // The year and track in the question go before the student's own: this one is in the tenth year
  // of humanities but asks about the eleventh of sciences.
  expect((await answer('یازدهم تجربی چه درسایی داره', inTenth)).reply).toContain('زمین‌شناسی');
  // Asked which subject is hardest, a humanities student must not be told about physics or
  // chemistry, which the own track doesn't have.
  expect((await answer('کدوم درس سخت تره', inTenth)).reply).not.toMatch(/فیزیک|شیمی/);
  // The same request for a weekly plan with only the year changed: the tenth must bring logic and
  // no philosophy, the eleventh the reverse. Checking both directions shows that the year is used
  // and that the two aren't simply both listed.
  for (const [schoolYear, taught, not] of [
    [10, 'منطق', 'فلسفه'],
    [11, 'فلسفه', 'منطق'],
  ] as const) {
    const { reply } = await answer('یه برنامه هفتگی بده', { ...nothing, track: 'انسانی', schoolYear });
    expect(reply).toContain(taught);
    expect(reply).not.toContain(not);
  }
});

// The empty facts have no subjects, days or exams, so each reply must say so instead of giving a
// figure.
test('makes nothing up for a student without study', async () => {
  for (const question of ['چقدر درس خوندم', 'جلسه‌هام چقدره', 'از کجا شروع کنم']) {
    expect((await answer(question, nothing)).reply).toContain('هنوز مطالعه‌ای از تو ثبت نشده');
  }
  // Without a track, a year or studied subjects there is nothing to fill a plan with, so the reply
  // must open by saying that the subjects aren't known.
  expect((await answer('برای فردا برنامه بریز', nothing)).reply).toMatch(/^هنوز نمی‌دانم کدام درس‌ها/);
  const { reply } = await answer('برنامه امتحان', nothing);
  expect(reply).toContain('روز امتحانت را در تقویمت پیدا نکردم');
});

test('advice needs no study, and a first plan has the subjects of the own year and track', async () => {
  // These ask for general advice, so the reply must begin with the heading for it and not with the
  // remark that no study was recorded yet.
  for (const question of ['صبح بخونم یا شب', 'هر چند دقیقه استراحت کنم']) {
    expect((await answer(question, nothing)).reply, question).toMatch(/^\*\*توصیه‌ی کلی/);
  }
  // Track and year decide the pair of subjects, in order. The last row has no track, so there the
  // eighth year alone must be enough.
  for (const [known, subjects] of [
    [{ track: 'تجربی', schoolYear: 11 }, 'زیست‌شناسی و شیمی'],
    [{ track: 'ریاضی', schoolYear: 12 }, 'حسابان و فیزیک'],
    [{ track: null, schoolYear: 8 }, 'ریاضی و علوم تجربی'],
  ] as const) {
    const { reply } = await answer('یه برنامه هفتگی بده', { ...nothing, ...known });
    // The whole first row of the plan is matched: Saturday 6 Dey is the facts' today, 2025-12-27,
    // so a weekly plan starts on the day it is asked for.
    expect(reply).toContain(`شنبه ۶ دی | ${subjects}: یادگیری`);
    const tomorrow = (await answer('برای فردا برنامه بریز', { ...nothing, ...known })).reply;
    expect(tomorrow).toMatch(/1\. \S.+، .+: یادگیری/);
    // Splits the pair at the Persian "and" between spaces, so neither name may contain that
    // itself. "حسابان و فیزیک" gives حسابان and فیزیک. The cast is needed because split is typed
    // as a list of any length.
    const [first, second] = subjects.split(' و ') as [string, string];
    expect(tomorrow).toContain(`1. ${first}`);
    const start = (await answer('از کجا شروع کنم', { ...nothing, ...known })).reply;
    expect(start).toContain(`**${first}**`);
    // Feeds the reply just received back in as the assistant's turn. Asked for something else, the
    // writer can then see what it proposed, and must move on to the second subject of the pair.
    const turns = [turn('user', 'الان چی بخونم'), turn('assistant', start), turn('user', 'یه چیز دیگه بگو')];
    expect((await builtInWriter.reply(turns, { ...nothing, ...known }, signal)).reply).toContain(second);
  }
});

test('whoever refuses maths gets none under another name', async () => {
  // An eleventh-year maths student with no study: what can be proposed comes from the track, where
  // maths goes by the name حسابان.
  const known = { ...nothing, track: 'ریاضی', schoolYear: 11 };
  // The assistant's turn is written by hand, so that the proposal is certain to be حسابان. The
  // student then refuses ریاضی, a word that doesn't occur in the proposal, and the writer must
  // still see that both are maths and turn to physics.
  const turns = ['امروز چی بخونم', 'با **حسابان** شروع کن', 'حوصله ریاضی ندارم یه چیز دیگه بگو'];
  // Roles alternate by position: even indexes are the student, odd ones the assistant. The list
  // must begin and end with the student, which takes an odd number of texts.
  const said = turns.map((content, i) => turn(i % 2 ? 'assistant' : 'user', content));
  expect((await builtInWriter.reply(said, known, signal)).reply).toContain('- فیزیک');
});

test('what only one track learns tells which entrance exam is meant, whatever the own track', async () => {
  // The student's own track is maths in all four questions, so a reply about another track can
  // only come from the question.
  const said = async (question: string) => (await answer(question, { ...nothing, track: 'ریاضی' })).reply;
  // Only the sciences track learns biology, so the subject is enough to choose that exam. Physics
  // belongs to the student's own exam as well, so the next question stays with maths.
  expect(await said('ضریب زیست تو کنکور چنده')).toMatch(/^در کنکور تجربی/);
  expect(await said('ضریب فیزیک تو کنکور چنده')).toMatch(/^در کنکور ریاضی/);
  // A track named in the question settles it. The next line asks the same about Arabic without
  // naming one, falls back to the student's own, and gets a no.
  expect(await said('عربی تو کنکور انسانی هست؟')).toContain('در انسانی عربی');
  expect(await said('عربی تو کنکور هست؟')).toMatch(/^نه، عربی در کنکور ریاضی/);
});

test('a subject is studied in another way for an exam at school than for the entrance exam', async () => {
  const said = async (question: string) => (await answer(question, nothing)).reply;
  // The dot doesn't match line breaks, so [\s\S] is used to reach from the advice on figures to
  // the sample questions further down. The order counts: figures have to come first.
  expect(await said('امتحان نهایی زیست رو چجوری بخونم')).toMatch(/شکل[\s\S]+نمونه‌سؤال/);
  expect(await said('زیست کنکور رو چجوری بخونم')).not.toContain('نمونه‌سؤال');
});

test.each(['وضعیت فیزیک من', 'واسه امتحان فیزیک برنامه بده'])(
  'names a mistake that was written down twice only once: %s',
  async question => {
    // Repeats the same entries, as when a student writes a mistake down twice. Both questions of
    // this test name physics, the subject of that mistake.
    const mistakes = [...facts.mistakes, ...facts.mistakes];
    // With the g flag, match returns each occurrence, so a length of one rules out a repetition.
    // If the topic were missing, match would give null and the expectation would fail too.
    expect((await answer(question, { ...facts, mistakes })).reply.match(/حرکت‌شناسی/g)).toHaveLength(1);
  },
);

test('names the results of the exams that were taken here', async () => {
  // A bestScore of null is an exam without a result. Ten questions for each makes the scores read
  // as "out of 10".
  const exam = (title: string, bestScore: number | null) => ({ title, bestScore, questionCount: 10 });
  // Three exams but only two with a score: the Arabic one must be left out of the count, so the
  // reply speaks of two. Of the others, biology with 7 is named as the last and chemistry with 3
  // as the weakest.
  const exams = async () => [exam('آزمون عربی', null), exam('آزمون زیست', 7), exam('آزمون شیمی', 3)];
  const known = { ...facts, history: { ...facts.history, exams } };
  for (const question of ['آخرین امتحانی که دادم چند شدم', 'تو کدوم امتحانا ضعیف بودم']) {
    const { reply } = await answer(question, known);
    // [^] matches any character including a line break, so the weakest exam may stand in a later
    // paragraph, while the dots before it keep the count and the last result on one line.
    expect(reply).toMatch(/\*\*۲ آزمون\*\*.*زیست» بود: \*\*۷ از ۱۰\*\*[^]*شیمی» بوده، با ۳ از ۱۰/);
  }
  // Sets the label by hand, so this checks how the comparison is worded and not whether the
  // question is recognised as one. The other fields come from reading the question as usual.
  const compared = { ...readQuestion('از قبلیش بهتر بود؟', known), label: 'exam-results compared' };
  // Biology, listed before chemistry, counts as the newer result: 7 after 3 is better than the one
  // before. The Arabic exam has no score and is passed over.
  expect(await examResults(compared, known)).toMatch(/بهتر از قبلی.*زیست» ۷ از ۱۰، و .*شیمی» ۳ از ۱۰/);
});

test('shows what a student has written as it was written', async () => {
  expect((await answer('از کجا شروع کنم')).reply).toContain('تمرین \\*فصل\\* ۲');
  // An escaped bracket would begin a formula, and a link needs both kinds next to each other.
  expect(quote('زیست [فصل ۲](/x)')).toBe('«زیست [فصل ۲]\u2060(/x)»');
});

test('names a subject to begin with, and not only the cards that are due', async () => {
  const upToDate = { ...facts, todos: [], events: [], subjects: [subject('شیمی', 200, '2025-12-26')] };
  const { reply } = await answer('دو ساعت وقت دارم چی بخونم؟', upToDate);
  // The dot stops at a line end, so the \n before "2\." requires the items to be direct
  // neighbours: first chemistry with its last day, then the 12 cards.
  expect(reply).toMatch(/1\. .*شیمی: آخرین بار دیروز.*\n2\. .*مرور ۱۲/);
});

test('knows every formula of the sheet, and finds each of its own by all its names', async () => {
  // Collects the names of the writer's own formulas. They may hold more than the sheet does, but
  // the loop below fails for a name on the sheet that is missing here or spelled differently.
  const own = new Set(schoolFormulas.map(({ name }) => name));
  for (const { name } of formulaSheet) expect(own).toContain(name);
  for (const { names, tex } of schoolFormulas) {
    // With throwOnError, KaTeX throws on a formula it can't parse, where it would otherwise render
    // the source in an error colour, and a typing mistake in the TeX would go unnoticed.
    expect(() => katex.renderToString(tex, { throwOnError: true })).not.toThrow();
    // Each formula has several names, and asking by any of them must bring its TeX. A name that
    // leads to another formula first fails here, so this loop also checks that a newly added name
    // doesn't clash.
    for (const name of names) {
      expect(formulaAnswer(readQuestion(`فرمول ${name}`, facts)), name).toContain(tex);
    }
  }
});

// The unit is looked for inside the whole answer, so the text around it is free to change. Ohm's
// law is a relation and has no unit of its own; there the reply must say which quantity the unit
// belongs to, resistance.
test.each([
  ['طول موج', 'متر (m)'],
  ['فرکانس', 'هرتز (Hz)'],
  ['گرمای ویژه', 'J/(kg·K)'],
  ['شتاب گرانش', 'm/s²'],
  ['انرژی پتانسیل خازن', 'ژول (J)'],
  ['سرعت واکنش', 'mol/s'],
  ['قانون اهم', 'واحد مقاومت: **اهم (Ω)**'],
])('knows the unit of %s', (name, unit) =>
  expect(formulaAnswer(readQuestion(`واحد ${name} چیه`, facts))).toContain(unit),
);

test.each([
  ['شناسنامه‌ام را گم کردم', 'شنا'],
  ['نقاشیخط چیست', 'نقاشی'],
  ['ریاضیدان‌ها چه می‌خورند', 'ریاضی'],
])('finds no subject inside another word: %s', async (question, subjectName) => {
  // The subject's name is the beginning of a longer word in the question, as شنا is in شناسنامه.
  // It gets 100 minutes, so a reply that took the word for the subject would mention 1 hour and 40
  // minutes.
  const known = { ...facts, subjects: [subject(subjectName, 100, facts.today)] };
  expect((await answer(question, known)).reply).not.toContain('۱ ساعت و ۴۰ دقیقه');
});

test.each(['آمار', 'آزمون آزمایشی', 'کنکور', 'فلش‌کارت', 'حل تمرین', 'فرمول ۱', 'AI'])(
  'helps back to %s when the starter about it is tapped',
  async name => {
    // These subject names are also words the writer reacts to, such as statistics, entrance exam
    // or flashcard. As the only subject, last studied seven days before today, it must be the one
    // that the starter proposes to return to.
    const known = { ...facts, subjects: [subject(name, 200, '2025-12-20')] };
    // The assertion relies on the starter being offered; if it isn't, reading its text throws and
    // the test fails there.
    const starter = builtInWriter.starters(known).find(({ id }) => id === 'return-to-subject')!;
    // A tapped starter is sent as an ordinary question, so its text alone must lead back to the
    // subject. The 200 minutes have to appear as 3 hours and 20 minutes beside the name, not as a
    // reply about the word's other meaning.
    const { reply } = await answer(starter.text, known);
    expect(reply).toContain(`**۳ ساعت و ۲۰ دقیقه** ${name} خوانده‌ای`);
    expect(reply).toContain('برای برگشتن');
  },
);

test('eases a student back in after a week without study', async () => {
  // Dates written as yyyy-mm-dd sort as text in the order of time, so comparing strings is enough.
  // The days from 14 to 20 December remain, seven of them.
  const days = facts.days.filter(({ day }) => day <= '2025-12-20');
  // The history is made anew from the shorter list. Spreading the facts alone would keep the one
  // with all fourteen days, and the student would seem to have studied until today.
  const away = { ...facts, days, history: historyOf(days), todayMinutes: 0, streak: 0 };
  for (const question of ['یه هفته‌ست هیچی نخوندم، چیکار کنم؟', 'چند روزه درس نخوندم؟']) {
    const { reply } = await answer(question, away);
    // From 20 December to today, the 27th, is 7 days. The 1 hour and 40 minutes below are the 100
    // minutes of a day of study before the break.
    expect(reply).toContain('۷ روز پیش');
    expect(reply).toContain('۱ ساعت و ۴۰ دقیقه');
  }
  // The same complaint from a student whose facts do show recent study gets another reply, to
  // carry on from there, and not the one for a return after a break.
  expect((await answer('یه هفته هیچی نخوندم')).reply).toContain('از همان‌جا ادامه بده');
});

test('finds an exam by its title, and no other in its place', async () => {
  // The subject is null unless given, so an exam made with two arguments can be found only by its
  // title.
  const event = (title: string, day: string, subjectName: string | null = null) => {
    return { title, subjectName, day, time: null, isExam: true };
  };
  // The chemistry exam comes first, on 30 December, so a reply that simply took the next exam
  // would be wrong for the questions about the other one.
  const known = {
    ...facts,
    events: [event('امتحان شیمی', '2025-12-30', 'شیمی'), event('آزمون جامع دوم', '2026-01-02')],
  };
  // Part of the title is enough: the question leaves out دوم. From 27 December to 2 January is 6
  // days, which the plan asked for next must open with as well.
  expect((await answer('آزمون جامع کیه؟', known)).reply).toMatch(/آزمون جامع دوم».*۶ روز/);
  expect((await answer('برای آزمون جامع برنامه بریز', known)).reply).toMatch(/^«آزمون جامع دوم» ۶ روز/);
  expect((await answer('امتحان شیمی چه روزیه', known)).reply).not.toContain('جامع');
  // No event bears this name. The reply must say that it isn't written down, and not offer the
  // nearest exam in its place.
  expect((await answer('امتحان نهایی کیه', known)).reply).toContain('ننوشته‌ای');
});

test('plans only the subjects of exams for whoever asks about exams', async () => {
  for (const question of [
    'دو تا امتحان دارم ریاضی و فیزیک چجوری وقتمو تقسیم کنم',
    'امتحان ترم دارم از کی شروع کنم',
  ]) {
    const { reply } = await answer(question);
    // Physics comes before maths because its exam is on 31 December and the other on 3 January.
    // Friday 12 Dey is 2 January, the day before the maths exam, so that row must be a review of
    // maths alone.
    expect(reply, question).toMatch(/فیزیک و ریاضی[^]*جمعه ۱۲ دی \| ریاضی: مرور/);
    // Chemistry has been studied but has no exam, so it must stay out, also for the second
    // question, which names no subject.
    expect(reply, question).not.toContain('شیمی');
  }
});

// Each sentence speaks of an exam as past. The pattern lists what would give a plan away: its
// heading, a learning step, or a remark about an assumed date. One of these in a reply means that
// the exam was taken as still to come.
test.each([
  'امتحان شیمی رو ۲۰ شدم',
  'دیروز امتحان داشتم سخت بود',
  'امتحان ریاضیمو خراب کردم',
  'امتحانم تموم شد حالا چی بخونم',
])('plans for no exam that is over: %s', async said =>
  expect((await answer(said)).reply).not.toMatch(/برنامه را برای|یادگیری|فرض کردم/),
);

// The first message is about tiredness, nerves or concentration, the second about grief. The
// second must not be read as a continuation of the first, which would bring more study advice.
test.each([
  ['خسته شدم دیگه نمیکشم', 'کسی درکم نمیکنه'],
  ['استرس کنکور دارم', 'شبا گریه میکنم'],
  ['چجوری تمرکز کنم', 'ذهنم درگیره مامان بابام دارن جدا میشن'],
])('after "%s", "%s" is heard before any study', async (before, sorrow) => {
  // Uses the writer's own reply as the middle turn, so the talk that the second message arrives in
  // is the one a student would really have had.
  const { reply } = await answer(before);
  const turns = [before, reply, sorrow].map((content, i) => {
    return { role: i % 2 ? ('assistant' as const) : ('user' as const), content };
  });
  const heard = await builtInWriter.reply(turns, facts, signal);
  expect(heard.reply).toContain('با کسی که به او اعتماد داری');
  // Neither minutes nor pages may be mentioned, so the reply can't slip in an amount to study
  // beside the words of comfort.
  expect(heard.reply).not.toMatch(/دقیقه|صفحه/);
});

test('a short question goes on from the one before', async () => {
  // Sends only the student's turns, with no assistant's turn between them. What a short question
  // leaves out must then be taken from the earlier question itself.
  const ask = async (...questions: string[]) => {
    const turns = questions.map(content => ({ role: 'user' as const, content }));
    return (await builtInWriter.reply(turns, facts, signal)).reply;
  };
  // Only the day changes and the question of how much is kept: two days before Saturday 6 Dey is
  // Thursday 4 Dey. The next line does the reverse, keeping yesterday and changing the subject.
  expect(await ask('دیروز چقدر خوندم؟', 'پریروز چی؟')).toMatch(/^پریروز، پنج‌شنبه ۴ دی، \*\*۱ ساعت/);
  expect(await ask('دیروز چقدر خوندم؟', 'شیمی چی؟')).toMatch(/^دیروز.*شیمی/);
  // The second question says only "for it", so chemistry has to come from the first.
  expect(await ask('امتحان شیمیم کیه', 'چقد واسش خوندم')).toContain('شیمی');
  // A single word is an answer to the request for questions and becomes the topic to enter, not a
  // question about chemistry in general.
  expect(await ask('ازم سوال بپرس', 'شیمی')).toContain('موضوع را «شیمی» بنویس');
  expect(await ask('فیزیکم ضعیفه چیکار کنم', 'از کجا شروع کنم')).toMatch(/فیزیک|مسئله/);
});

test.each([
  [['برای امتحان ریاضی برنامه بده', 'مرسی', 'از کجا شروع کنم'], '1. ریاضی'],
  [['امروز چقدر خوندم', 'کمه؟', 'دیروز چی'], 'دیروز، جمعه ۵ دی'],
])('what comes after an aside goes on from what was asked before: %j', async (asked, said) => {
  // The middle turn is a thank-you or a short doubt and carries no subject or period. The last
  // question must reach past it: to maths in the first row, to the amount studied in the second.
  const { reply } = await builtInWriter.reply(
    asked.map(text => turn('user', text)),
    facts,
    signal,
  );
  expect(reply).toContain(said);
});

/** What is asked first, what then, and what the answer to that must say. */
test.each([
  ['ضعیف ترین درسم کدومه', 'خب چیکارش کنم', '۸ ساعت و ۲۰ دقیقه** فیزیک'],
  ['ضعیف ترین درسم کدومه', 'خب چیکار کنم بهتر شه', '۸ ساعت و ۲۰ دقیقه** فیزیک'],
  ['ضعیف ترین درسم کدومه', 'چقدر خوندمش', 'فیزیک'],
  ['ضعیف ترین درسم کدومه', 'مرسی', 'خواهش می‌کنم'],
  ['ضعیف ترین درسم کدومه', 'فردا بارون میاد؟', 'نمی‌توانم کمکت کنم'],
  ['امتحان بعدیم چیه', 'براش چقدر خوندم؟', 'فیزیک'],
  ['برای امتحان فلسفه چند ساعت باید بخونم', 'از کی شروع کنم؟', 'شنبه ۶ دی | فلسفه: یادگیری'],
  ['یه آزمون بده', 'نه از شیمی باشه', 'موضوع را «شیمی» بنویس'],
  ['برنامه برای فیزیک بده', 'نه برای شیمی', 'امتحان شیمی را در تقویمت پیدا نکردم'],
  ['الان چی بخونم؟', 'اون نه یه چیز دیگه بگو', '- آماده‌شدن برای «امتحان فیزیک»'],
  ['الان چی بخونم؟', 'یه چیز راحت تر بگو', '- مرور ۱۲ [فلش‌کارت]'],
  ['الان چی بخونم؟', 'نه حوصله اونو ندارم یه چی دیگه بگو', '- آماده‌شدن برای «امتحان فیزیک»'],
  ['الان چی بخونم؟', 'فیزیک دوس ندارم یه چیز دیگه بگو', '- «تمرین'],
  ['تمرکز ندارم', 'اینو امتحان کردم نشد', 'ده دقیقه فقط یک کار'],
  ['الان چی بخونم؟', 'فقط یه ساعت وقت دارم', '**۳۵ دقیقه:** آماده‌شدن برای «امتحان فیزیک»'],
  ['سلام خوبی', 'منم خوبم', 'امروز چه درسی داری'],
  ['یه برنامه هفتگی بده', 'ممنون', 'خواهش می‌کنم'],
  ['چقدر ریاضی خوندم', 'و امروز؟', 'امروز، شنبه ۶ دی،'],
  ['امتحان بعدیم کیه', 'بعدیش چی', '- «امتحان ریاضی»: **۷ روز دیگر**'],
  ['چطور خلاصه نویسی کنم', 'یه راه دیگه بگو', 'پس نقشه بکش'],
  ['چطور خلاصه نویسی کنم', 'برای فیزیک چی', 'فیزیک'],
  ['یه برنامه هفتگی بده', 'یه برنامه دیگه بده', 'چه چیزش را عوض کنم'],
  ['فرمول محیط دایره', 'مساحتش چی', '$$A = \\pi r^2$$'],
  ['فرمول مساحت مثلث', 'محیطش چی', '$$P = a + b + c$$'],
  ['فرمول فشار تو علوم نهم', 'واحدش چیه', 'پاسکال'],
  ['واحد فشار چیه', 'فرمولش چیه', '$$P = \\frac{F}{A}$$'],
  ['یه برنامه هفتگی بده', 'کمترش کن زیاده', 'روزی **۱ ساعت و ۵ دقیقه**'],
  ['برنامه فردامو بچین', 'میشه سبک ترش کنین', '1. فیزیک، ۳۰ دقیقه'],
  ['برای امتحان ریاضی برنامه میخوام', 'روزی چند ساعت میشه', 'روزی **۱ ساعت و ۴۰ دقیقه**'],
  ['یه برنامه هفتگی بده', 'جمعه چی بخونم پس', 'جمعه ۱۲ دی به این ترتیب'],
  ['یه برنامه هفتگی بده', 'پنجشنبه جمعه چی؟', '| --- | --- |\n| پنج‌شنبه ۱۱ دی'],
  ['یه برنامه هفتگی بده', 'روزای دوشنبه تمرین فوتبال دارم', '| دوشنبه ۸ دی | آزاد'],
  ['یه برنامه هفتگی بده', 'فردا کلاس دارم', '| یکشنبه ۷ دی | آزاد'],
  ['برای امتحان ریاضی برنامه بده', 'فیزیکم هم بذار توش', 'شنبه ۶ دی | فیزیک و ریاضی'],
  ['یه برنامه هفتگی بده', 'دیروز چقدر خوندم', 'دیروز، جمعه ۵ دی'],
  ['امتحانام کی ان', 'برای کدومش کمتر آماده ام', 'برای **«امتحان فیزیک»** از همه کمتر آماده‌ای'],
  ['چند روز مونده تا امتحان ریاضی', 'خب تا اون موقع میرسم؟', 'پنج‌شنبه ۱۱ دی | ریاضی: رفع اشکال'],
  ['هدف روزانم چقدره', 'کمه؟', 'هدفت ۳ ساعت'],
  ['امروز چقدر خوندم', 'کافیه؟', 'هدفت ۳ ساعت'],
  ['امروز چقدر خوندم', 'واسه یه پشت کنکوری کافیه؟', 'هدفت ۳ ساعت'],
  ['فلسفه رو چطوری بخونم', 'روزی چقدر براش وقت بذارم', 'برای فلسفه'],
  ['چقدر ریاضی خوندم', 'از فیزیک بیشتره؟', 'ریاضی خوانده‌ای و مطالعه‌ای با نام فیزیک'],
  ['چند روز پشت سر هم خوندم', 'رکوردم چی', 'بلندترین زنجیره‌ات'],
  ['فلش کارت دارم؟', 'چجوری بسازم', 'یک دسته بساز'],
  ['برنامه فردامو بچین', 'نه فردا کلاس دارم تا ساعت ۲', 'بعد از ساعت ۲ شروع کن'],
  ['برنامه فردامو بچین', 'صبح مدرسه دارم', 'بعد از ظهر شروع کن'],
  ['برنامه فردامو بچین', 'ساعت ۴ از مدرسه میام', 'بعد از ساعت ۴ شروع کن'],
  ['هدف این هفتم چقدره', 'تا الان چقدشو خوندم', 'این هفته'],
  ['برنامه فردامو بچین', 'شیمیم بذار توش', 'فیزیک'],
  ['برنامه فردامو بچین', 'زیادش نکن من فقط ۴ ساعت وقت دارم', '1. فیزیک، ۱ ساعت'],
  ['خیلی تنهام', 'درسامم افت کرده', 'افت درس طبیعی است'],
  ['الان چی بخونم؟', 'خب پس زیست', '**زیست‌شناسی**'],
  ['چجوری شیمی رو بخونم که یادم نره', 'خب چندتا تست بزنم روزی', '۲۰ تا ۴۰ تست'],
  ['چطور خلاصه نویسی کنم', 'چرا', 'با کلمه‌های خودت می‌نویسی'],
  ['کنکور چه درسایی داره', 'مطمئنی؟', 'سال‌به‌سال عوض می‌شود'],
  ['فردا امتحان شیمی دارم', 'فصل یکه فقط', 'یک روز بس است'],
  ['هفته دیگه امتحان تاریخ دارم', '۳ درس اولشه', 'تاریخ: یادگیری، درس ۳'],
  ['پس فردا امتحان زیست دارم فصل ۱ و ۲', 'فصل ۱ رو بلدم', 'یادگیری، فصل ۲ |'],
  ['هفته دیگه امتحان تاریخ دارم', 'هنوز هیچیشو نخوندم', '1. تاریخ'],
  ['هفته دیگه ۴ تا امتحان دارم', 'منطق تاریخ عربی و ریاضی', 'منطق و تاریخ: یادگیری'],
  ['فردا چی بخونم', 'فقط دو ساعت وقت دارم', '1. **۱۵ دقیقه'],
  ['یه برنامه هفتگی بده', 'جمعه ها میریم خونه مادربزرگم', '| جمعه ۱۲ دی | آزاد'],
  ['یه برنامه هفتگی بده', 'جمعه ها نمیخوام درس بخونم', '| جمعه ۱۲ دی | آزاد'],
  ['روزی چند ساعت باید درس بخونم', 'اگه مدرسه تا ۳ باشه چی', 'از مدرسه که برگشتی'],
  ['یه برنامه هفتگی بده', 'خیلی سنگینه', 'روزی **۱ ساعت و ۵ دقیقه**'],
  ['هدفم چی بود؟', 'چقد باهاش فاصله دارم', '۳ نوبت ۴۵ دقیقه‌ای'],
  ['مشتق سینوس چیه', 'کسینوس چی', '-\\sin x'],
  ['فرمول دلتا', 'اگه منفی شد چی', 'ریشه‌ی حقیقی ندارد'],
  ['همش تو اینستام', 'حذفش کنم؟', 'پاکش کن'],
  ['بعد از ظهر خوابم میاد', 'چقد بخوابم', 'بیست دقیقه'],
  ['کتاب تست زیست چی بخرم', 'پول ندارم', 'دست‌دوم'],
  ['مامانم همش میگه درس بخون', 'چی بهش بگم', 'مثلاً: «'],
  ['هدف روزانم رو چند بذارم', '۸ ساعت چطوره', 'روزی ۸ ساعت فعلاً زیاد است'],
  ['برنامه فردامو بچین', 'فلسفه رو بذار اول', '1. فلسفه'],
  ['برنامه فردامو بچین', 'فیزیک نباشه', '1. ریاضی'],
  ['برنامه فردامو بچین', 'فیزیکو حذف کن جاش زیست بذار', '1. زیست‌شناسی'],
  ['برنامه فردامو بچین', 'فقط ۱۰۰ دقیقه وقت دارم', 'با این هم جور است'],
  ['یه برنامه هفتگی بده', 'تا ساعت ۳ مدرسم بعدشم کلاس زبان دارم سه شنبه ها', '| سه‌شنبه ۹ دی | آزاد'],
  ['چنتا فلش کارت مونده مرور کنم', 'بیشترش مال کدوم درسه', 'همه‌شان از دسته‌ی **«لغت»**'],
  ['تو کدوم درس پیشرفت کردم', 'چقد', '**ریاضی** از ۰ دقیقه به'],
  ['۲ ساعت شیمی خوندم', 'بعدش چی بخونم', '4. مرور ۱۲ [فلش‌کارت]'],
])('after «%s» takes over what «%s» leaves out', async (first, then, said) => {
  const turns = [{ role: 'user' as const, content: first }];
  const { reply } = await builtInWriter.reply(turns, facts, signal);
  // Question, reply and follow-up in the order they were said, ending with the student, whose last
  // turn is the one to be answered. A change to a first reply can thus break a row whose expected
  // text belongs to the second.
  const talk = [
    ...turns,
    { role: 'assistant' as const, content: reply },
    { role: 'user' as const, content: then },
  ];
  // Only the second reply is checked. After a question about the goal, asking how far off it is
  // must give 3 rounds of 45 minutes, the 135 that remain of 180 after 45.
  expect((await builtInWriter.reply(talk, facts, signal)).reply).toContain(said);
});

test('names no best or weakest subject that the tests do not show', async () => {
  // Four tests all correct and three all wrong would make 100 and 0 percent, but so few prove
  // nothing, so the reply must say that it can't be seen yet.
  const few = {
    ...facts,
    subjects: [subject('ریاضی', 700, '2025-12-27', 4, 4), subject('فیزیک', 500, '2025-12-26', 3, 0)],
  };
  expect((await answer('ضعیف‌ترین درسم چیه', few)).reply).toContain('هنوز پیدا نیست');
  // Free study has 1 of 50 correct, only 2 percent and far below physics, but it isn't a subject
  // to be weak in. Physics with 8 of 20, 40 percent, must still be named.
  const free = { ...facts, subjects: [...facts.subjects, subject('مطالعه آزاد', 900, '2025-12-27', 50, 1)] };
  expect((await answer('ضعیف‌ترین درسم چیه', free)).reply).toContain('از **فیزیک** کمترین را (۴۰ درصد)');
});

test('a subject may have a line in its name', async () => {
  const known = { ...facts, subjects: [subject('ریاضی | آمار', 700, '2025-12-27', 40, 30)] };
  // The reply holds a single backslash before the line in the name. Without it, Markdown would
  // read an extra cell there and the 40 tests would move out of their column.
  expect((await answer('درصد تست هام', known)).reply).toContain('| ریاضی \\| آمار | ۴۰ |');
});

test('a new student gets the subjects of the own track for the entrance exam', async () => {
  // The humanities track is the only source of subjects here, since the empty facts bring none.
  const { reply } = await answer('برای کنکور برنامه بده', { ...nothing, track: 'انسانی' });
  expect(reply).toContain('علوم و فنون ادبی و عربی');
  const science = (await answer('برای کنکور برنامه بده', { ...facts, track: 'علوم تجربی' })).reply;
  // This student has studied maths most and biology not at all, yet the track must weigh more:
  // biology has to appear more often than maths. The track is also written in its longer form
  // here. If biology were missing, match would give null and the test would fail at its length.
  expect(science.match(/زیست‌شناسی و/g)!.length).toBeGreaterThan(science.match(/ریاضی/g)!.length);
  // With neither a track nor any studied subject, the reply must admit that it doesn't know which
  // subjects to plan.
  expect((await answer('برای کنکور برنامه بده', nothing)).reply).toContain('نمی‌دانم کدام درس‌ها را داری');
});

test('an exam’s title names its subject, and its date may be told afterwards', async () => {
  // The subject is left null, so it can only be read from the title.
  const exam = (title: string, day: string) => ({
    title,
    subjectName: null,
    day,
    time: null,
    isExam: true,
  });
  // The Arabic exam is earlier, 31 December against 2 January, though it stands second in the
  // list. A plan for biology must mention it with its date, because it falls within the days being
  // planned.
  const events = [exam('امتحان زیست', '2026-01-02'), exam('امتحان عربی', '2025-12-31')];
  const { reply } = await answer('برای امتحان زیست برنامه بریز', { ...facts, events });
  expect(reply).toContain('«امتحان عربی» (چهارشنبه ۱۰ دی)');
  // Chemistry is among the studied subjects but has no exam here, so it has no place in the plan.
  expect(reply).not.toContain('شیمی');

  // The assistant's turn in the middle asks for the date and is written by hand; the student
  // answers with just "in three days", which makes sense only as a reply to that.
  const turns = ['برای امتحان زیست برنامه بریز', 'تاریخش را بگو', 'سه روز دیگه'].map((content, i) => {
    return { role: i % 2 ? ('assistant' as const) : ('user' as const), content };
  });
  // The calendar is emptied, so the date can come only from the talk: the exam and its subject
  // from the first turn, the three days from the last.
  const later = await builtInWriter.reply(turns, { ...facts, events: [] }, signal);
  expect(later.reply).toContain('امتحان زیست‌شناسی ۳ روز دیگر است');
});
