import type { StudyFacts } from '../study-facts';
import { goalLine } from './answers';
import type { Question } from './question';
import { holds } from './spoken-text';
import { paragraphs } from './words';

const greeting =
  /^(?=.*(?:سلام|درود|salam|hi|hello|الو|خبر|چطور|حالت|خوبی|خسته|بخیر))(?:(?:سلام|درود|hi|hello|salam|های|هی|الو|چه ?خبرا?|چطوری|چطوره|حالت?|خوبی|خوب|هستی|خوبه|صبح|عصر|شب|ظهر|بخیر|وقت|تاویک|جان|عزیز|خسته|نباشی|نباشید) ?)+$/;
const thanks =
  /^(?:(?:مرسی|ممنون|ممنونم|متشکرم|متشکر|تشکر|سپاس|دستت|درد|نکنه|دمت|گرم|عالی|عالیه|بود|بودی|خیلی|کمک|کردی|کمکم|باشه|اوکی|اوک|ok|حله|تاویک|جان|ازت|چه|خوب|خوبه|فهمیدم|متوجه شدم|خوبی|باحالی|هستی|(?<!درد )گرفتم) ?)+$/;
const farewell = /^(?:(?:خداحافظ|خدافظ|بای|فعلا|شبت? بخیر|شب خوش|تا بعد|من رفتم|تاویک) ?)+$/;

const asksSomething =
  /(?:^| )(?:چه|چی\S*|چرا|چطور\S*|چجور\S*|چگونه|چند\S*|چقدر\S*|چکار\S*|کی|کیه|کجا\S*|کدوم\S*|ایا|مگه|یعنی|بگو|بده|بنویس|بساز|بگیر|بپرس|بزن|کن|کمک\S*|معنی\S*|لطفا|ن?می ?(?:خوام|شه|تونی|تونم|دونم|دانم)|باید|بلدی|برنامه\S*)(?![^ ])/;
/** A verb, or an end like one, by which a sentence tells of something. */
const telling =
  /(?:^| )(?:(?:ن?(?:شد|بود|کرد|رفت|گرفت|خورد|خرید|دید|داد|زد|گفت|برگشت|رسید|موند|داشت)|اومد|افتاد|باخت)(?:م|یم|ن|ه)?|ن?دار(?:م|ه|یم|ن)|ن?می ?(?:رم|ره|ریم|ام|اد|کنم|کنه|خورم|گه|گن)|خیلی)(?![^ ])|(?:^| )(?:\S{2,}(?:م|مه)|خوبه|سرده|گرمه|قشنگه|باحاله|جالبه|عالیه|تعطیله)$/;
/** They end as verbs do. */
const nouns =
  /(?:^| )(?:علوم|علم|حجم|جرم|قلم|معلم|اسم|رسم|فیلم|ترم|نظام|اسلام|سیستم|اتم|مفهوم|ژنوم|کروموزوم|لگاریتم|سدیم|پتاسیم|کلسیم|منیزیم|انزیم|الومینیوم|رقم|(?:کیلو|میلی)?گرم|مستقیم|تقسیم|دوم|سوم|چهارم|پنجم|ششم|هفتم|هشتم|نهم|دهم|یازدهم|دوازدهم)$/;

const isTold = ({ folded, isQuestion }: Question) => !isQuestion && !asksSomething.test(folded);

/** What students tell, and what a friend would say to it. */
const news: [isTold: (folded: string) => boolean, reply: string][] = [
  [holds('تولدمه', 'تولد منه', 'تولدم'), 'تولدت مبارک! امیدوارم سال خوبی در پیش داشته باشی.'],
  [
    holds(
      'خیلی … درس خوندم',
      'کلی درس خوندم',
      '۲۰ شدم',
      '۱۹ شدم',
      'بیست شدم',
      'نوزده شدم',
      'اول شدم',
      'قبول شدم',
      'موفق شدم',
      'تونستم',
    ),
    'آفرین! این نتیجه‌ی زحمت خودت است.',
  ],
  [
    holds('خوشحال', 'ذوق', 'برنده شد', 'حالم خوب', 'حالم عالی', 'چه روز خوبی', 'خوش گذشت', 'عیدت مبارک'),
    'چه خوب! همیشه شاد باشی.',
  ],
  [folded => /(?:^| )بردیم$|. برد(?:ن|ه)?$/.test(folded), 'چه خوب! مبارک باشد.'],
  [folded => /(?:^| )باخت(?:یم|ن|م|ه)?$/.test(folded), 'حیف شد! دفعه‌ی بعد جبران می‌شود.'],
  [folded => /^(?:من )?اسمم \S+$/.test(folded), 'خوشبختم! من هم تاویک هستم.'],
  [holds('سوال دارم', 'سوالی دارم'), 'بپرس، گوش می‌کنم.'],
  [folded => /^(?:اره|نه|عجب|اها|خب|چشم|هیچی)$/.test(folded), 'هر وقت خواستی، همین‌جا بپرس.'],
];
const replyTo = (question: Question) =>
  isTold(question) ? news.find(([isMeant]) => isMeant(question.folded))?.[1] : undefined;

const asksForFun = holds('جوک', 'لطیفه', 'قصه بگو', 'داستان بگو', 'شعر بگو', 'بازی کنیم');

/** A message that asks for nothing and has no answer of its own. */
export const isRemark = (question: Question) =>
  isTold(question) && telling.test(question.folded) && !nouns.test(question.folded);
export const remarkHeard = () => 'ممنون که گفتی. هر وقت خواستی سراغ درس برویم، همین‌جا هستم.';

export const isSmallTalk = (question: Question) =>
  [greeting, thanks, farewell].some(pattern => pattern.test(question.folded)) ||
  asksForFun(question.folded) ||
  replyTo(question) !== undefined;

export function smallTalk(question: Question, facts: StudyFacts): string {
  const { folded } = question;
  if (farewell.test(folded)) return 'خداحافظ! هر وقت برگشتی، از همان‌جایی که مانده‌ای ادامه می‌دهیم.';
  if (greeting.test(folded)) {
    return paragraphs(
      'سلام! برای کمک به درس‌خواندنت آماده‌ام.',
      goalLine(facts),
      'بپرس از کجا شروع کنی، یا بگو برای کدام امتحان برنامه می‌خواهی.',
    );
  }
  if (asksForFun(folded)) return 'این یکی را بلد نیستم! ولی اگر بخواهی، با یک آزمون کوتاه سرگرمت می‌کنم.';
  return replyTo(question) ?? 'خواهش می‌کنم! هر وقت خواستی، همین‌جا بپرس.';
}
