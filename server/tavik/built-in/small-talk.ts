/*
 * Replies to remarks that need no lookup, keyed by the kind of remark. They are fixed strings,
 * except hello, which is a function of the student's facts, so a caller has to tell the two apart
 * before it sends one.
 */
import type { StudyFacts } from '../study-facts';
import { goalLine } from './fact-answers';
import { paragraphs } from './words';

/** What students say without asking for anything, and what a friend would say to it. */
export const smallTalk = {
  // Built anew for a greeting, because the goal line depends on the facts passed in.
  hello: (facts: StudyFacts) =>
    paragraphs(
      'سلام! برای کمک به درس‌خواندنت آماده‌ام.',
      goalLine(facts),
      'بپرس از کجا شروع کنی، یا بگو برای کدام امتحان برنامه می‌خواهی.',
    ),
  goodbye: 'خداحافظ! هر وقت برگشتی، از همان‌جایی که مانده‌ای ادامه می‌دهیم.',
  thanks: 'خواهش می‌کنم! هر وقت خواستی، همین‌جا بپرس.',
  success: 'آفرین! این نتیجه‌ی زحمت خودت است.',
  studied:
    'آفرین! اگر با زمان‌سنج نخوانده‌ای، در [مطالعه](/activity) دستی واردش کن تا حساب شود. حالا کمی استراحت کن.',
  joy: 'چه خوب! همیشه شاد باشی.',
  birthday: 'تولدت مبارک! امیدوارم سال خوبی در پیش داشته باشی.',
  'lost-match': 'حیف شد! دفعه‌ی بعد جبران می‌شود.',
  jokes: 'این یکی را بلد نیستم! ولی اگر بخواهی، با یک آزمون کوتاه سرگرمت می‌کنم.',
  'my-name': 'اسمت را نمی‌دانم؛ فقط مطالعه‌ای را می‌بینم که ثبت کرده‌ای.',
  'a-question-follows': 'بپرس، گوش می‌کنم.',
  'anything-else': 'ممنون که گفتی. هر وقت خواستی سراغ درس برویم، همین‌جا هستم.',
};
