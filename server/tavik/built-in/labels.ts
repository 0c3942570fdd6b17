import type { Guess } from './classifier';
import { wordsOf } from './message-features';
import type { QuestionKind } from './topics';

/** A label is a kind of question and mostly what is wanted of it: "plan", "past-study best-day", "advice sleep". */
export const kindOf = (label: string) => label.split(' ')[0] as QuestionKind;
export const wantedOf = (label: string) => label.split(' ')[1];

/** These are answered from the student's own figures, goals, tasks and exams. */
export const isOwn = (label: string) => own.has(kindOf(label));
const own = new Set<QuestionKind>([
  ...(['past-study', 'sittings', 'best-hours', 'tests', 'overview', 'mistakes', 'goal'] as const),
  ...(['streak', 'agenda', 'exam-days', 'cards'] as const),
]);

export const ofKind = (kind: QuestionKind, guesses: readonly Guess[]) =>
  guesses.filter(({ label }) => kindOf(label) === kind);
export const shareOf = (guesses: readonly Guess[]) => guesses.reduce((sum, { share }) => sum + share, 0);

/** A question mark says as much as a word. */
export const questionWords = (text: string) => [...wordsOf(text), ...(/[?؟]/.test(text) ? ['؟'] : [])];

/** What the question before was about stands before the words, marked as none of them. */
export const wordsAfter = (before: string, words: readonly string[]) => [
  ...before.split(' ').map(part => `<${part}>`),
  ...words,
];
