import type { StudyFacts } from '../study-facts';
import type { Question } from './question';
import { fa, paragraphs, quote, table } from './words';

const SHOWN = 6;

/** Of the exams that were taken here; those of the school are not known. */
export async function examResults(_: Question, { history }: StudyFacts): Promise<string> {
  const taken = (await history.exams()).flatMap(({ title, bestScore, questionCount }) =>
    bestScore === null ? [] : [{ title, score: bestScore, count: questionCount }],
  );
  const [latest] = taken;
  const notKept = 'نمره‌های مدرسه را نگه نمی‌دارم.';
  if (!latest) return `هنوز آزمونی اینجا نداده‌ای. از بخش «آزمون» بالای همین صفحه شروع کن. ${notKept}`;
  const scoreText = ({ score, count }: typeof latest) => `${fa(score)} از ${fa(count)}`;
  const weakest = taken.reduce((one, other) =>
    other.score / other.count < one.score / one.count ? other : one,
  );
  return paragraphs(
    `اینجا **${fa(taken.length)} آزمون** داده‌ای. آخرینش ${quote(latest.title)} بود: **${scoreText(latest)}**.`,
    taken.length > 1 && `ضعیف‌ترینش ${quote(weakest.title)} بوده، با ${scoreText(weakest)}.`,
    taken.length > 1 &&
      table(
        ['آزمون', 'بهترین نتیجه'],
        taken.slice(0, SHOWN).map(each => [quote(each.title), scoreText(each)]),
      ),
    `همه‌شان در بخش «آزمون» بالای همین صفحه هستند. ${notKept}`,
  );
}
