/*
 * Answers how the student did in the exams taken here, from the history and the wanted kind of
 * answer. Exams without a score are dropped first; then come a comparison of the two latest or a
 * summary with a table. Where there are too few exams, the answer falls back on progress in test
 * questions.
 */
import type { StudyFacts } from '../study-facts';
import { testedSubjects } from './compared-subjects';
import { wantedOf } from './labels';
import type { Question } from './question';
import { progress } from './study-progress';
import { subjectProgress } from './subject-answers';
import { fa, paragraphs, quote, table } from './words';

const SHOWN = 6;

/** Of the exams that were taken here; those of the school are not known. */
export async function examResults(question: Question, facts: StudyFacts): Promise<string> {
  const { history } = facts;
  const { subject } = question;
  // Only null is dropped; a score of 0 counts as taken. The order is kept, and the first entry is
  // read as the latest.
  const taken = (await history.exams()).flatMap(({ title, bestScore, questionCount }) =>
    bestScore === null ? [] : [{ title, score: bestScore, count: questionCount }],
  );
  const [latest, former] = taken;
  if (wantedOf(question.label) === 'compared' && !former) {
    return paragraphs(
      'دو آزمون اینجا نداده‌ای که مقایسه کنم، ولی تست‌هایت را می‌دانم.',
      await progress(false)(question, facts),
    );
  }
  const notKept = 'نمره‌های مدرسه را نگه نمی‌دارم.';
  if (!latest) {
    return paragraphs(
      `هنوز آزمونی اینجا نداده‌ای. از بخش «آزمون» بالای همین صفحه شروع کن. ${notKept}`,
      testedSubjects(facts).some(({ subjectName }) => !subject || subjectName === subject) &&
        subjectProgress(question, facts),
    );
  }
  const scoreText = ({ score, count }: typeof latest) => `${fa(score)} از ${fa(count)}`;
  if (wantedOf(question.label) === 'compared') {
    // The early return above guarantees `former` here. Shares are compared, not points: 8 of 10
    // beats 15 of 20.
    const [now, before] = [latest, former!].map(({ score, count }) => score / count) as [number, number];
    const change = now > before ? 'بهتر از' : now < before ? 'ضعیف‌تر از' : 'به خوبیِ';
    return `آخرین آزمونت **${change} قبلی** بود: ${quote(latest.title)} ${scoreText(latest)}، و ${quote(former!.title)} ${scoreText(former!)}.`;
  }
  // The list isn't empty here, so reduce needs no start value. On equal shares the entry nearer
  // the front stays.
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
