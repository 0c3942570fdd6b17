import { classifierFrom } from './classifier';
import { type QuestionKind, questionKinds } from './question-kind';

/** What a message may mean: "نشد" and "یه چیز دیگه بگو" want another answer, most messages are whole by themselves. */
export const meanings = [...questionKinds, 'another', 'whole'] as const;
export const followUpScale = { kinds: meanings.length, step: 1 / 2 };
const classify = classifierFrom('./follow-up.weights', followUpScale);

/** What the question before was about, as words of their own: its kind, and what was wanted or said. */
export const markOf = (sort: 'kind' | 'wish' | 'entry', place: number) =>
  String.fromCodePoint({ kind: 0xe000, wish: 0xe100, entry: 0xe200 }[sort] + place);
export const wordsAfter = (marks: readonly string[], folded: string) => [...marks, ...folded.split(' ')];

/**
 * What a message asks that leans on the question before it; null where it says by itself what it means.
 * `tools/coach/follow-ups/` holds examples.
 */
export function kindAfter(marks: readonly string[], folded: string): QuestionKind | 'another' | null {
  const shares = classify(wordsAfter(marks, folded));
  const meaning = meanings[shares.indexOf(Math.max(...shares))]!;
  return meaning === 'whole' ? null : meaning;
}
