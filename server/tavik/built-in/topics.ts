/*
 * Joins each kind of question to the function that answers it and to the questions offered after
 * it. A label is reduced to its kind by kindOf, topicFor finds the row of that kind, and the first
 * element of the row is called with the question and the facts. The other elements are keys of
 * ask, which holds the wording shown to the student. ask also has entries without a row of their
 * own, such as 'focus' and 'sleep', so its keys and the kinds of questions are two different sets.
 */
import * as answers from './fact-answers';
import { examResults } from './exam-results';
import { formulaAnswer } from './formulas';
import * as habits from './habits';
import { kindOf } from './labels';
import * as limits from './limits';
import { ownAnswer } from './own-answers';
import type { Answer } from './question';
import { readyAnswer } from './ready-answers';
import { adviceFor, comeBack } from './subject-answers';
import { bullets, paragraphs } from './words';

/** How each kind of question is answered, and which come to mind next. `tools/coach/questions/` holds examples. */
export const topics = {
  greeting: [readyAnswer, 'what-now', 'past-study', 'plan'],
  place: [readyAnswer, 'what-now', 'past-study', 'goal'],
  'exam-results': [examResults, 'tests', 'mistakes', 'what-now'],
  'past-study': [ownAnswer, 'best-hours', 'tests', 'what-now'],
  complaint: [limits.apology, 'what-now', 'plan', 'past-study'],
  abilities: [
    ({ suggestion }) => (suggestion ? examples() : limits.abilities),
    'what-now',
    'past-study',
    'plan',
  ],
  identity: [limits.identity, 'what-now', 'past-study', 'plan'],
  others: [limits.othersStudy, 'past-study', 'streak', 'what-now'],
  'past-exam': [answers.pastExam, 'mistakes', 'tests', 'what-now'],
  'arena-rank': [limits.arenaRank, 'past-study', 'streak', 'what-now'],
  prediction: [limits.prediction, 'what-now', 'tests', 'plan'],
  'order-exam': [limits.exams, 'tests', 'mistakes', 'what-now'],
  teach: [limits.notMyJob, 'formula', 'what-now', 'plan'],
  motivation: [answers.encouragement, 'what-now', 'streak', 'focus'],
  sorrow: [limits.sorrow, 'what-now'],
  formula: [
    (question, facts) => (question.suggestion ? limits.notMyJob(question, facts) : formulaAnswer(question)),
    'formula',
    'what-now',
  ],
  mistakes: [ownAnswer, 'tests', 'what-now', 'cards'],
  cards: [ownAnswer, 'what-now', 'mistakes', 'goal'],
  'best-hours': [ownAnswer, 'sittings', 'focus', 'what-now'],
  'exam-days': [ownAnswer, 'plan', 'what-now', 'tests'],
  sittings: [ownAnswer, 'focus', 'best-hours', 'past-study'],
  'how-much': [habits.howMuch, 'past-study', 'best-hours', 'plan'],
  grades: [habits.grades, 'mistakes', 'what-now', 'plan'],
  plan: [answers.plan, 'what-now', 'tests', 'mistakes'],
  tests: [ownAnswer, 'mistakes', 'what-now', 'plan'],
  'come-back': [comeBack, 'what-now', 'plan', 'streak'],
  agenda: [ownAnswer, 'what-now', 'plan', 'goal'],
  goal: [ownAnswer, 'what-now', 'streak', 'past-study'],
  streak: [ownAnswer, 'goal', 'past-study', 'what-now'],
  level: [answers.level, 'past-study', 'streak', 'what-now'],
  overview: [ownAnswer, 'best-hours', 'tests', 'what-now'],
  advice: [adviceFor, 'what-now', 'plan', 'how-much'],
  'what-now': [answers.whatNow, 'goal', 'plan', 'cards'],
  unrelated: [limits.unrelated, 'what-now', 'past-study', 'formula'],
} satisfies Record<string, [answer: Answer, ...next: (keyof typeof ask)[]]>;
/**
 * Taken from the keys of the table, so a new row adds a kind here by itself.
 */
export type QuestionKind = keyof typeof topics;

/**
 * The cast isn't checked: a label whose kind has no row gives undefined at run time, although the
 * type says otherwise.
 */
export const topicFor = (label: string) => topics[kindOf(label) as QuestionKind];
/** Answered from the student's own figures, goals, tasks and exams. */
export const isOwn = (label: string) => own.has(kindOf(label));
/**
 * A kind belongs here only if its row holds ownAnswer itself. Wrapping ownAnswer in an arrow
 * function, as the 'formula' row does with its answer, would silently take the kind out. isOwn
 * reads this set only when called, so it may stand above it, but calling isOwn before this line
 * has run would throw.
 */
const own = new Set(Object.keys(topics).filter(kind => topicFor(kind)[0] === ownAnswer));

/** A question of each kind that can be offered. */
export const ask = {
  'what-now': 'امروز از کدام درس شروع کنم؟',
  focus: 'چرا تمرکزم بعد از یک ساعت می‌پرد؟',
  plan: 'برای امتحان هفته‌ی بعد چطور برنامه بریزم؟',
  'past-study': 'این هفته چقدر درس خواندم؟',
  goal: 'تا هدف امروزم چقدر مانده؟',
  streak: 'چند روز پشت سر هم درس خوانده‌ام؟',
  'best-hours': 'بهترین ساعت درس‌خواندنم کی است؟',
  sittings: 'جلسه‌هایم چقدر طول می‌کشند؟',
  mistakes: 'بیشتر کجاها اشتباه می‌کنم؟',
  cards: 'کدام فلش‌کارت‌ها را امروز مرور کنم؟',
  tests: 'درصد تست‌هایم در هر درس چقدر است؟',
  formula: 'چه فرمول‌هایی بلدی؟',
  'exam-days': 'امتحان بعدی‌ام کی است؟',
  'exam-results': 'در آزمون‌هایی که اینجا دادم چند شدم؟',
  agenda: 'فردا چه کارهایی دارم؟',
  overview: 'وضعیت درس‌خواندنم چطور است؟',
  'how-much': 'روزی چند ساعت درس بخوانم؟',
  grades: 'چطور معدلم را بالا ببرم؟',
  memory: 'چطور درس‌ها یادم بماند؟',
  sleep: 'شب‌ها چقدر بخوابم؟',
  motivation: 'حوصله‌ی درس ندارم؛ چه کار کنم؟',
  'come-back': 'چند روز درس نخوانده‌ام؛ چطور برگردم؟',
  level: 'سطحم چند است؟',
  'arena-rank': 'رتبه‌ام در میدان چند است؟',
  'order-exam': 'از من آزمون بگیر',
  abilities: 'چه کارهایی بلدی؟',
};

/**
 * Shows the first eight questions in the order they are written in ask, from 'what-now' to
 * 'sittings', so moving entries there changes these examples. The 'abilities' row may use it
 * further up because it calls it only when answering.
 */
const examples = () => paragraphs('مثلاً این‌ها را بپرس:', bullets(Object.values(ask).slice(0, 8)));
