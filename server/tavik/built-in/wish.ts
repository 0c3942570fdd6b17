import { classifierFrom } from './classifier';
import { wordsAfter } from './kind-after';
import { type QuestionKind, questionWords } from './question-kind';

/** What may be wanted of the student's own figures, goals, tasks and exams. `tools/coach/questions/` holds examples. */
export const wishes = [
  ...(['time', 'compared', 'subjects', 'each-day', 'day-average', 'week-average', 'study-days'] as const),
  ...(['free-days', 'regularity', 'first', 'last', 'most-subject', 'least-subject', 'best-day'] as const),
  ...(['worst-day', 'best-week', 'worst-week', 'best-month', 'worst-month', 'best-weekday'] as const),
  ...(['worst-weekday', 'neglected', 'not-studied', 'enough', 'progress', 'forecast', 'catch-up'] as const),
  ...(['time-share', 'overview', 'hours', 'start-hour', 'when-to-study'] as const),
  ...(['sessions', 'longest-session', 'session-advice', 'tests', 'tests-right', 'tests-wrong'] as const),
  ...(['best-tests', 'weak-tests', 'compared-tests', 'tests-progress', 'test-speed', 'mistakes'] as const),
  ...(['careless', 'fewer-mistakes', 'goal-today', 'goal-days', 'goal-span', 'goal-fit'] as const),
  ...(['goal-outlook', 'goal-change', 'streak', 'longest-streak', 'streak-rules', 'todos', 'done'] as const),
  ...(['late', 'date', 'clock', 'exams', 'exam-after', 'exam-gap', 'least-ready', 'exam-ready'] as const),
  ...([
    'not-kept',
    'subject-progress',
    'days-over',
    'target',
    'part-of-day',
    'last-tests',
    'weak-point',
  ] as const),
  ...(['cards-due', 'cards-known', 'cards-reviewed'] as const),
  /** What the question before it has wanted, of something else: "ریاضی چی؟" */
  'same',
] as const;
export type Wish = (typeof wishes)[number];

export const wishScale = { kinds: wishes.length, step: 1 / 2 };
const classify = classifierFrom('./wish.weights', wishScale);

function likeliest(words: string[]): Wish {
  const shares = classify(words);
  return wishes[shares.indexOf(Math.max(...shares))]!;
}

export const wishIn = (text: string) => likeliest(questionWords(text));

/** What is wanted by a message that leans on the question before it. */
export const wishAfter = (marks: readonly string[], folded: string) => likeliest(wordsAfter(marks, folded));

/** What is asked in these kinds of questions is told by the wish. */
export const isOwn = new Set<QuestionKind>([
  ...(['past-study', 'sittings', 'best-hours', 'subject', 'tests', 'overview', 'mistakes', 'goal'] as const),
  ...(['streak', 'agenda', 'exam-days', 'cards'] as const),
]);
