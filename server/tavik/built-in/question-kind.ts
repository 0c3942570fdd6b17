import { classifierFrom } from './classifier';
import { wordsOf } from './message-features';

/** What a student may want to hear. `tools/coach/questions/` holds examples of each. */
export const questionKinds = [
  ...(['greeting', 'place', 'exam-results', 'past-study', 'complaint', 'abilities', 'identity'] as const),
  ...(['others', 'past-exam', 'arena-rank', 'prediction', 'order-exam', 'teach', 'motivation'] as const),
  ...(['formula', 'mistakes', 'cards', 'best-hours', 'exam-days'] as const),
  ...(['sittings', 'how-much', 'grades', 'plan', 'tests', 'come-back', 'agenda', 'subject'] as const),
  ...(['goal', 'streak', 'level', 'overview', 'advice', 'what-now', 'unrelated'] as const),
];
export type QuestionKind = (typeof questionKinds)[number];

export interface KindOfQuestion {
  kind: QuestionKind;
  share: number;
}

export const questionScale = { kinds: questionKinds.length, step: 1 };
const classify = classifierFrom('./question-kind.weights', questionScale);

/** A question mark says as much as a word. */
export const questionWords = (text: string) => [...wordsOf(text), ...(/[?؟]/.test(text) ? ['؟'] : [])];

/** All kinds, the likeliest first. */
export const likelyKinds = (text: string): KindOfQuestion[] =>
  classify(questionWords(text))
    .map((share, place) => ({ kind: questionKinds[place]!, share }))
    .sort((one, other) => other.share - one.share);
