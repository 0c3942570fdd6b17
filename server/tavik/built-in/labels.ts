import type { Guess } from './classifier';
import { wordsOf } from './message-features';
import { fold } from './spoken-text';

/** A label is a kind of question and mostly what is wanted of it: "plan", "past-study best-day", "advice sleep". */
export const kindOf = (label: string) => label.split(' ')[0]!;
export const wantedOf = (label: string) => label.split(' ')[1];

export const ofKind = (kind: string, guesses: readonly Guess[]) =>
  guesses.filter(({ label }) => kindOf(label) === kind);
export const shareOf = (guesses: readonly Guess[]) => guesses.reduce((sum, { share }) => sum + share, 0);

/** Before a question, "سلام خسته نباشید" says nothing of what is wanted. */
const greeting =
  /^(?:سلام|خسته نباشی[دن]?)(?: (?:خوبی[دن]?|خسته نباشی[دن]?|(?:وقت|روز|صبح|شب)\S* ?بخیر))* (?=\S+ \S+)/;

/** A question mark says as much as a word. */
export const questionWords = (text: string) => [
  ...wordsOf(fold(text).replace(greeting, '')),
  ...(/[?؟]/.test(text) ? ['؟'] : []),
];
