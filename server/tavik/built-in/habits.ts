import { formatMinutesText } from '#contract/rules/minutes-text';
import type { StudyFacts } from '../study-facts';
import { tests } from './answers';
import { isEntranceExam, timeForSubject, usualMinutes, verdict } from './exam-plan';
import type { Question } from './question';
import { holds } from './spoken-text';
import { paragraphs } from './words';

const asksHowMuch = holds('چند', 'چقدر');
export const asksWhetherRight = /(?:^| )(?:کمه?|زیاده?|خوبه?|مناسبه?|منطقیه?|درسته?|کافیه?|بسه?)(?: |$)/;

export function howMuch(question: Question, facts: StudyFacts): string {
  if (question.subject && !isEntranceExam(question.folded)) return timeForSubject(question, facts);
  const { dailyGoalMinutes } = facts;
  const usual = usualMinutes(facts);
  const next = usual !== null && Math.min(dailyGoalMinutes, usual + 15);
  return paragraphs(
    usual === null
      ? `هنوز آن‌قدر مطالعه ثبت نکرده‌ای که بگویم چقدر برایت شدنی است. هدف روزانه‌ات ${formatMinutesText(dailyGoalMinutes)} است.`
      : asksWhetherRight.test(question.folded) && !asksHowMuch(question.folded)
        ? verdict(facts)
        : `روزهایی که درس می‌خوانی معمولاً **${formatMinutesText(usual)}** می‌خوانی و هدف روزانه‌ات ${formatMinutesText(dailyGoalMinutes)} است.`,
    usual !== null && next !== false && next > usual
      ? `یک‌باره زیادش نکن: این هفته روزی **${formatMinutesText(next)}**، و اگر سه روز پشت سر هم شد، ۱۵ دقیقه‌ی دیگر.`
      : null,
    `**توصیه‌ی کلی:** عدد ثابتی برای همه وجود ندارد. مقداری خوب است که بتوانی هر روز تکرارش کنی${usual === null ? '؛ با روزی یک ساعت شروع کن و هر هفته ۱۵ دقیقه زیادش کن' : ''}.`,
  );
}

export const grades = (question: Question, facts: StudyFacts) =>
  paragraphs(
    'نمره‌ها و معدلت را نمی‌بینم. **توصیه‌ی کلی:** از درسی شروع کن که نمره‌اش کم و واحدش زیاد است، هفته‌ای دو سه بار بخوانش و نمونه‌سؤال امتحانی‌اش را بنویس.',
    facts.subjects.some(subject => subject.tests > 0) && tests(question, facts),
  );
