import type { TavikSuggestion } from '#contract/tavik';
import type { CoachWriter } from '../coach-writer';
import type { StudyFacts } from '../study-facts';
import * as answers from './answers';
import { writeExam } from './exam';
import { examPlan } from './exam-plan';
import { formulaAnswer, formulasIn } from './formulas';
import { asks, fold, readQuestion, type Question } from './question';
import { reportWords } from './report-words';
import { bullets, fa, paragraphs } from './words';

interface Topic {
  isAsked(question: Question): boolean;
  answer(question: Question, facts: StudyFacts): string;
  /** Which questions come to mind next. */
  next: string[];
}

const ask = {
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

const isGreeting = /^(سلام|درود|مرسی|ممنون|متشکرم|خستهنباشی|چطوری|خوبی|صبحبخیر|شببخیر|تاویک|جان)+$/;

/** The first that is asked for is answered. */
const topics: Topic[] = [
  {
    isAsked: ({ folded }) => isGreeting.test(folded),
    answer: ({ folded }) =>
      `${/ممنون|مرسی|متشکر/.test(folded) ? 'خواهش می‌کنم!' : 'سلام!'} بپرس از کجا شروع کنی، یا بگو برای کدام امتحان برنامه می‌خواهی.`,
    next: [ask.start, ask.totals, ask.plan],
  },
  {
    isAsked: asks(
      'چه کار می‌توانی',
      'چکار می‌کنی',
      'چکار بلدی',
      'چی بلدی',
      'چه کمکی',
      'تو کی هستی',
      'چه سوال',
    ),
    answer: () => abilities,
    next: [ask.start, ask.totals, ask.plan],
  },
  {
    isAsked: asks('انگیزه', 'حوصله', 'ناامید', 'استرس', 'اضطراب', 'خوابم می', 'خسته‌ام', 'خسته شدم'),
    answer: answers.encouragement,
    next: [ask.start, ask.streak, ask.focus],
  },
  {
    isAsked: question => asks('فرمول')(question) || formulasIn(question).length > 0,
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
      'استراحت',
      'چطور درس بخوانم',
      'چطوری درس بخوانم',
      'چجوری درس بخوانم',
      'بهتر درس بخوانم',
      'تمرکز',
      'حواسم',
      'حواس‌پرتی',
      'خسته می‌شوم',
      'خسته میشم',
      'زود خسته',
    ),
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
    isAsked: asks('جلسه', 'چند دقیقه … پشت سر هم', 'یک‌سره', 'بدون وقفه'),
    answer: answers.sittings,
    next: [ask.focus, ask.hours, ask.totals],
  },
  {
    isAsked: asks(
      'امتحان',
      'آزمون',
      'کنکور',
      'کوییز',
      'برنامه هفت',
      'برنامه فردا',
      'برنامه برای',
      'یه برنامه',
      'برنامه بریز',
      'برنامه بچین',
      'برنامه‌ریزی',
      'برنامه بده',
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
    isAsked: asks('کارهای', 'چه کارها', 'وظیفه', 'وظایف', 'فردا چی', 'فردا چه', 'تقویم', 'قرارهام'),
    answer: answers.agenda,
    next: [ask.start, ask.plan, ask.goal],
  },
  {
    isAsked: ({ subject }) => subject !== null,
    answer: answers.subjectProgress,
    next: [ask.tests, ask.start, ask.totals],
  },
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
    isAsked: asks(
      'چقدر … خوند',
      'چقدر … مطالعه',
      'چقدر مطالعه',
      'چند ساعت',
      'چند دقیقه',
      'سطحم',
      'امتیازم',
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
];

const abilities = paragraphs(
  'من از روی مطالعه‌ی ثبت‌شده‌ی خودت جواب می‌دهم. می‌توانی این‌ها را بپرسی:',
  bullets([
    'الان چه بخوانی',
    'چقدر و کی درس خوانده‌ای، و هر درس چطور پیش می‌رود',
    'برنامه‌ی روزبه‌روز تا امتحانی که در تقویمت هست',
    'اشتباه‌ها، تست‌ها و فلش‌کارت‌هایت',
    'فرمول‌های پرکاربرد ریاضی، فیزیک، شیمی و زیست',
  ]),
);

const unknown: Omit<Topic, 'isAsked'> = {
  answer: () => paragraphs('به این سؤال نمی‌توانم جواب بدهم.', abilities),
  next: [ask.start, ask.totals, ask.formulas],
};

/** Answers by rules, from the student's own figures, and says so where it has no answer. */
export const builtInWriter: CoachWriter = {
  reply(turns, facts) {
    const text = turns.at(-1)?.content ?? '';
    const question = readQuestion(text, facts);
    const topic = topics.find(each => each.isAsked(question)) ?? unknown;
    return Promise.resolve({
      reply: topic.answer(question, facts),
      followUps: topic.next.filter(next => fold(next) !== question.folded),
    });
  },

  exam: writeExam,
  reportWords: figures => Promise.resolve(reportWords(figures)),

  starters(facts) {
    const neglected = answers.neglectedSubject(facts);
    const starters: (TavikSuggestion | false)[] = [
      starter('start-today', ask.start, 'start'),
      neglected !== null &&
        starter(
          'return-to-subject',
          `${fa(neglected.days)} روز است ${neglected.name} نخوانده‌ام؛ از کجا برگردم؟`,
          'review',
        ),
      facts.decks.some(({ dueCards }) => dueCards) && starter('due-cards', ask.cards, 'review'),
      starter('exam-plan', ask.plan, 'plan'),
      starter('focus', ask.focus, 'explain'),
      starter('totals', ask.totals, 'report'),
    ];
    return starters.filter(each => each !== false).slice(0, 4);
  },
};

const starter = (id: string, text: string, category: TavikSuggestion['category']): TavikSuggestion => ({
  id,
  text,
  category,
  source: 'library',
});
