import { classifierFrom } from './classifier';
import { type QuestionKind, questionKinds } from './question-kind';

/** What a message may mean: "نشد" and "یه چیز دیگه بگو" want another answer, most messages are whole by themselves. */
export const meanings = [...questionKinds, 'another', 'whole'] as const;
export const followUpScale = { kinds: meanings.length, step: 1 / 2 };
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
export function kindAfter(earlier: QuestionKind, folded: string): QuestionKind | 'another' | null {
  const shares = classify(wordsAfter(earlier, folded));
  const meaning = meanings[shares.indexOf(Math.max(...shares))]!;
  return meaning === 'whole' ? null : meaning;
}
