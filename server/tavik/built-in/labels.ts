import type { Guess } from './classifier';
import { wordsOf } from './message-features';

/** A label is a kind of question and mostly what is wanted of it: "plan", "past-study best-day", "advice sleep". */
export const kindOf = (label: string) => label.split(' ')[0]!;
export const wantedOf = (label: string) => label.split(' ')[1];

export const ofKind = (kind: string, guesses: readonly Guess[]) =>
  guesses.filter(({ label }) => kindOf(label) === kind);
export const shareOf = (guesses: readonly Guess[]) => guesses.reduce((sum, { share }) => sum + share, 0);

/** A question mark says as much as a word. */
export const questionWords = (text: string) => [...wordsOf(text), ...(/[?؟]/.test(text) ? ['؟'] : [])];
