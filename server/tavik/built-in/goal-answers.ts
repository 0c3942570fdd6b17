import { formatMinutesText } from '#contract/rules/minutes-text';
import type { StudyFacts } from '../study-facts';
import { goalLine } from './answers';
import { usualMinutes, verdict } from './exam-plan';
import { asksWhetherRight, howMuch } from './habits';
import type { Question } from './question';
import { ALL_TIME, findSpans, lastDays, type Span } from './spans';
import { holds } from './spoken-text';
import { daysWith, minutesOf, when } from './study-figures';
import { catchUp } from './study-progress';
import { daysBetween, dayText, fa, paragraphs } from './words';

const isForWeek = holds('هفتگی', 'هفته');
const asksForDays = holds('چند روز', 'چند بار', 'چند دفعه', 'چند تا روز', 'تعداد روز', 'روزایی', 'روزهایی');
/** "با این وضع به هدفم میرسم؟" */
const asksForOutlook = holds('میرسم', 'نمیرسم', 'میتونم … برسم', 'این وضع', 'این سرعت', 'این روند');
const asksHowMuch = holds('چند', 'چقدر', 'کی');

/** The goal is one for each day. */
export async function goal(question: Question, facts: StudyFacts): Promise<string> {
  const { folded, study } = question;
  const { today } = facts;
  if (study.kind === 'catch up') return catchUp(study, question.subject, facts);
  if (asksWhetherRight.test(folded) && !study.spans.length) return rightGoal(question, facts);
  const [named] = study.spans.length || !isForWeek(folded) ? study.spans : findSpans('این هفته', today);
  if (!named && asksForOutlook(folded) && !asksHowMuch(folded)) {
    return paragraphs(verdict(facts), await reached(lastDays(today, 30), question, facts));
  }
  const span = named ?? (asksForDays(folded) ? lastDays(today, 30) : null);
  return span && span.name !== 'امروز'
    ? reached(span, question, facts)
    : paragraphs(goalLine(facts), 'هدف روزانه‌ات را هر وقت خواستی می‌توانی عوض کنی.');
}

/** How a day, the running week or the days of another span compare with the goal. */
async function reached(span: Span, { folded }: Question, facts: StudyFacts): Promise<string> {
  const { history, dailyGoalMinutes, today } = facts;
  const rows = await history.days(span);
  const sum = minutesOf(rows);
  const goalText = formatMinutesText(dailyGoalMinutes);
  if (span.end && !asksForDays(folded)) {
    const days = daysBetween(span.from, span.end) + 1;
    const left = days * dailyGoalMinutes - sum;
    const aDay = Math.ceil(left / (daysBetween(today, span.end) + 1));
    return `هدفت روزی ${goalText} است، برای ${fa(days)} روز ${formatMinutesText(days * dailyGoalMinutes)}. ${span.name} ${formatMinutesText(sum)} خوانده‌ای${
      left > 0
        ? `؛ **${formatMinutesText(left)}** مانده، یعنی تا ${dayText(span.end)} روزی ${formatMinutesText(aDay)}.`
        : '، پس به آن رسیده‌ای.'
    }`;
  }
  if (span.from === span.to) {
    const difference = Math.abs(sum - dailyGoalMinutes);
    const compared = sum < dailyGoalMinutes ? 'کمتر از هدفت' : 'بیشتر از هدفت';
    return `${when(span)} ${formatMinutesText(sum)} خوانده‌ای، ${
      difference ? `**${formatMinutesText(difference)} ${compared}**` : 'درست به اندازه‌ی هدفت'
    }. هدفت روزی ${goalText} است.`;
  }
  const days = daysWith(dailyGoalMinutes, rows);
  const length =
    span.from === ALL_TIME(today).from ? '' : ` از ${fa(daysBetween(span.from, span.to) + 1)} روز`;
  return days
    ? `${when(span)} **${fa(days)} روز**${length} به هدف روزانه‌ات رسیده‌ای، که ${goalText} است.`
    : `${when(span)} هیچ روزی به هدف روزانه‌ات نرسیده‌ای، که ${goalText} است.`;
}

/** Whether the goal fits what the student usually does. */
function rightGoal(question: Question, facts: StudyFacts): string | Promise<string> {
  const { dailyGoalMinutes } = facts;
  const usual = usualMinutes(facts);
  if (usual === null) return howMuch(question, facts);
  const fit =
    usual >= dailyGoalMinutes
      ? 'هدفت کم است و می‌توانی بالاترش ببری'
      : usual >= dailyGoalMinutes / 2
        ? 'هدفت خوب است: کمی بیشتر از روزهای معمولت'
        : 'هدفت فعلاً زیاد است؛ اول کمترش کن و کم‌کم بالا ببر';
  return `${fit}. روزهایی که درس می‌خوانی معمولاً **${formatMinutesText(usual)}** می‌خوانی و هدفت ${formatMinutesText(dailyGoalMinutes)} است.`;
}
