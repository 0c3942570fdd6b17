import type { StudyFacts } from '../study-facts';
import { goalLine } from './answers';
import type { Question } from './question';
import { paragraphs } from './words';

const greeting =
  /^(?=.*(?:سلام|درود|salam|hi|hello|الو|خبر|چطور|حالت|خوبی|خسته|بخیر))(?:(?:سلام|درود|hi|hello|salam|های|هی|الو|چه ?خبرا?|چطوری|چطوره|حالت?|خوبی|خوب|هستی|خوبه|صبح|عصر|شب|ظهر|بخیر|وقت|تاویک|جان|عزیز|خسته|نباشی|نباشید) ?)+$/;
const thanks =
  /^(?:(?:مرسی|ممنون|ممنونم|متشکرم|متشکر|تشکر|سپاس|دستت|درد|نکنه|دمت|گرم|عالی|عالیه|بود|بودی|خیلی|کمک|کردی|کمکم|باشه|اوکی|اوک|ok|حله|تاویک|جان|ازت|چه|خوب|خوبه|فهمیدم|متوجه شدم|(?<!درد )گرفتم) ?)+$/;
const farewell = /^(?:(?:خداحافظ|خدافظ|بای|فعلا|شبت? بخیر|شب خوش|تا بعد|من رفتم|تاویک) ?)+$/;

export const isSmallTalk = ({ folded }: Question) =>
  [greeting, thanks, farewell].some(pattern => pattern.test(folded));

export function smallTalk({ folded }: Question, facts: StudyFacts): string {
  if (farewell.test(folded)) return 'خداحافظ! هر وقت برگشتی، از همان‌جایی که مانده‌ای ادامه می‌دهیم.';
  if (greeting.test(folded)) {
    return paragraphs(
      'سلام! برای کمک به درس‌خواندنت آماده‌ام.',
      goalLine(facts),
      'بپرس از کجا شروع کنی، یا بگو برای کدام امتحان برنامه می‌خواهی.',
    );
  }
  return 'خواهش می‌کنم! هر وقت خواستی، همین‌جا بپرس.';
}
