/*
 * Answers how much to study a day and how to raise grades. An amount named in the question is
 * judged by fixed limits, and the advice then depends on whether a usual amount is known: without
 * one it gives general ranges, with one it suggests a small step up towards the goal.
 */
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { StudyFacts } from '../study-facts';
import { tests } from './fact-answers';
import { isEntranceExam, timeForSubject } from './exam-plan';
import { usualMinutes, usualText, verdict } from './usual-study';
import type { Question } from './question';
import { minutesNamed } from './question-day';
import { holds } from './spoken-text';
import { paragraphs } from './words';

const asksHowMuch = holds('چند', 'چقدر');
/**
 * The word counts only at the end of the text or before a word that does not begin with "ن".
 */
export const asksWhetherRight = /(?:^| )(?:کمه?|زیاده?|خوبه?|مناسبه?|منطقیه?|درسته?|کافیه?|بسه?)(?: (?!ن)|$)/;

/** In minutes a day. */
function judge(asked: number): string {
  // Exactly 8 hours still passes as good, and so do exactly 90 minutes.
  if (asked > 8 * 60) return 'را کمتر کسی می‌تواند نگه دارد؛ کمتر و هر روز بهتر است.';
  return asked < 90
    ? 'برای شروع خوب است؛ بعد کم‌کم زیادش کن.'
    : 'خوب است، به شرطی که بتوانی هر روز تکرارش کنی. به دو سه نوبت تقسیمش کن.';
}

export function howMuch(question: Question, facts: StudyFacts): string {
  // An entrance exam is about all study, so a subject named beside it does not lead to advice for
  // that subject.
  if (question.subject && !isEntranceExam(question.folded)) return timeForSubject(question, facts);
  const { dailyGoalMinutes } = facts;
  const usual = usualMinutes(facts);
  const asked = minutesNamed(question.folded);
  const judged = asked !== null && `روزی ${formatMinutesText(asked)} ${judge(asked)}`;
  if (judged && question.isAskedOn) return paragraphs(judged, usual !== null && usualText(facts));
  if (usual === null) {
    const [atSchool, free] =
      isEntranceExam(question.folded) || facts.schoolYear === 12
        ? ['۳ تا ۴', '۶ تا ۸']
        : ['۲ تا ۳', '۳ تا ۵'];
    return paragraphs(
      judged,
      `**توصیه‌ی کلی:** روزهای مدرسه **${atSchool} ساعت** و روزهای آزاد **${free} ساعت**، هر بار ۲۵ تا ۵۰ دقیقه با ده دقیقه استراحت. اگر الان کمتر می‌خوانی، هر هفته کمی زیادش کن؛ مقداری خوب است که هر روز بتوانی تکرارش کنی و خوابت را کم نکند.`,
      usualText(facts),
    );
  }
  // The step is 15 minutes but stops at the goal: from a usual 120, a goal of 180 gives 135 and a
  // goal of 125 gives 125. With a goal at or below the usual amount, no step is suggested.
  const next = Math.min(dailyGoalMinutes, usual + 15);
  return paragraphs(
    judged,
    asksWhetherRight.test(question.folded) && !asksHowMuch(question.folded)
      ? verdict(facts)
      : usualText(facts),
    next > usual
      ? `یک‌باره زیادش نکن: این هفته روزی **${formatMinutesText(next)}**، و اگر سه روز پشت سر هم شد، ۱۵ دقیقه‌ی دیگر.`
      : null,
    `**توصیه‌ی کلی:** عدد ثابتی برای همه وجود ندارد. مقداری خوب است که بتوانی هر روز تکرارش کنی.`,
  );
}

/**
 * The part on tests is added only if some subject has any.
 */
export const grades = (question: Question, facts: StudyFacts) =>
  paragraphs(
    'کتاب درسی را کامل بخوان، همه‌ی تمرین‌هایش را بنویس و از هر درس چند نمونه‌سؤال امتحانی را با زمان حل کن؛ بعد غلط‌هایت را دوباره. برای معدل، از درسی شروع کن که نمره‌اش کم و واحدش زیاد است. نمره‌هایت را نمی‌بینم، پس خودت انتخابش کن.',
    facts.subjects.some(subject => subject.tests > 0) && tests(question, facts),
  );
