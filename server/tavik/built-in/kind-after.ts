import { classifierFrom } from './classifier';
import { type QuestionKind, questionKinds } from './question-kind';

export const followUpScale = { kinds: questionKinds.length + 1, step: 1 / 2 };
const classify = classifierFrom('./follow-up.weights', followUpScale);

/** The kind of the question before is one word more. */
export const wordsAfter = (earlier: QuestionKind, folded: string) => [
  String.fromCodePoint(0xe000 + questionKinds.indexOf(earlier)),
  ...folded.split(' '),
];

/**
 * What a message asks that leans on the question before it; null where it says by itself what it means.
 * `tools/coach/follow-ups/` holds examples.
 */
export function kindAfter(earlier: QuestionKind, folded: string): QuestionKind | null {
  const shares = classify(wordsAfter(earlier, folded));
  return questionKinds[shares.indexOf(Math.max(...shares))] ?? null;
}
