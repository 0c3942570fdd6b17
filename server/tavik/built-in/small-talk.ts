import type { StudyFacts } from '../study-facts';
import { goalLine } from './answers';
import type { Question } from './question';
import { holds } from './spoken-text';
import { paragraphs } from './words';

const greeting = (facts: StudyFacts) =>
  paragraphs(
    'سلام! برای کمک به درس‌خواندنت آماده‌ام.',
    goalLine(facts),
    'بپرس از کجا شروع کنی، یا بگو برای کدام امتحان برنامه می‌خواهی.',
  );

/** What students say without asking for anything, and what a friend would say to it. */
const replies: [isSaid: (folded: string) => boolean, reply: string | typeof greeting][] = [
  [
    holds(
      'خداحافظ',
      'خدافظ',
      'بای',
      'شب بخیر',
      'شبت',
      'شب خوش',
      'تا بعد',
      'تا فردا',
      'فعلا',
      'من رفتم',
      'bye',
    ),
    'خداحافظ! هر وقت برگشتی، از همان‌جایی که مانده‌ای ادامه می‌دهیم.',
  ],
  [holds('تولدمه', 'تولد منه', 'تولدم'), 'تولدت مبارک! امیدوارم سال خوبی در پیش داشته باشی.'],
  [
    holds(
      '۲۰ شدم',
      '۱۹ شدم',
      'بیست شدم',
      'نوزده شدم',
      'اول شدم',
      'قبول شدم',
      'موفق شدم',
      'تونستم',
      'کلی درس',
    ),
    'آفرین! این نتیجه‌ی زحمت خودت است.',
  ],
  [
    holds(
      'خوشحال',
      'ذوق',
      'برنده شد',
      'حالم خوب',
      'حالم عالی',
      'خوش گذشت',
      'مبارک',
      'بردیم',
      '… برد',
      '… بردن',
    ),
    'چه خوب! همیشه شاد باشی.',
  ],
  [holds('باختیم', '… باخت'), 'حیف شد! دفعه‌ی بعد جبران می‌شود.'],
  [
    holds('جوک', 'لطیفه', 'قصه بگو', 'شعر بگو'),
    'این یکی را بلد نیستم! ولی اگر بخواهی، با یک آزمون کوتاه سرگرمت می‌کنم.',
  ],
  [holds('سوال دارم', 'سوالی دارم', 'سوال بپرسم'), 'بپرس، گوش می‌کنم.'],
  [
    holds(
      ...[
        'مرسی',
        'ممنون',
        'متشکر',
        'مچکر',
        'تشکر',
        'سپاس',
        'دستت',
        'دمت',
        'عالی',
        'باشه',
        'اوک',
        'ok',
        'حله',
        'چشم',
      ],
      ...['فهمیدم', 'متوجه شدم', 'گرفتم', 'کمکم کردی', 'merci', 'mersi', 'thank'],
    ),
    'خواهش می‌کنم! هر وقت خواستی، همین‌جا بپرس.',
  ],
  [
    holds(
      ...[
        'سلام',
        'درود',
        'کسی … هست',
        'الو',
        'خبر',
        'چطوری',
        'حالت',
        'خوبی',
        'صبح',
        'عصر',
        'ظهر',
        'وقت بخیر',
      ],
      ...['خسته نباش', 'salam', 'hi', 'hello', 'هی', 'های'],
    ),
    greeting,
  ],
];

export function smallTalk({ folded }: Question, facts: StudyFacts): string {
  const reply = replies.find(([isSaid]) => isSaid(folded))?.[1];
  if (typeof reply === 'function') return reply(facts);
  return reply ?? 'ممنون که گفتی. هر وقت خواستی سراغ درس برویم، همین‌جا هستم.';
}
