import type { StudyFacts } from '../study-facts';
import { advice, noAdvice } from './advice';
import { places } from './app-guide';
import { classifierFrom } from './classifier';
import { wordsAfter } from './kind-after';
import { methods } from './methods';
import type { Question } from './question';
import { smallTalk } from './small-talk';

type Text = string | ((facts: StudyFacts) => string);

/** What is said word for word, by kind of question. */
const tables = { advice: { ...advice, ...methods }, place: places, greeting: smallTalk };
type ReadyKind = keyof typeof tables;

const answers = Object.entries(tables).flatMap(([kind, table]) =>
  Object.entries<Text>(table).map(([name, text]) => ({ kind, name: `${kind} ${name}`, text })),
);
/** `tools/coach/questions/` holds examples of what each answers. */
export const readyAnswers = answers.map(({ name }) => name);

/** Said where no other is likely. */
const otherwise: Record<ReadyKind, string> = {
  advice: noAdvice,
  place: places.overview,
  greeting: smallTalk['anything-else'],
};
/** Said to whom no other answer would help. */
const noOther: Record<ReadyKind, string> = {
  advice:
    'راه مطمئن دیگری نمی‌شناسم. همان را چند روز و هر بار کوتاه‌تر امتحان کن؛ اگر باز هم نشد، از مشاور مدرسه‌ات بپرس.',
  place: places.overview,
  greeting: smallTalk['a-question-follows'],
};
const LIKELY = 0.2;
const SURE = 0.4;
/** For whom the best answer was of no use. */
const POSSIBLE = 0.015;

export const readyScale = { kinds: answers.length, step: 1 };
const classify = classifierFrom('./ready-answers.weights', readyScale);

/** The answer of this kind that fits best, or the next one after it, if it is likely enough. */
function likeliest(kind: ReadyKind, words: string[], least = LIKELY, after = 0): Text | undefined {
  const shares = classify(words);
  const own = answers.flatMap((answer, at) =>
    answer.kind === kind ? [{ ...answer, share: shares[at]! }] : [],
  );
  const all = own.reduce((sum, { share }) => sum + share, 0);
  const found = own.sort((one, other) => other.share - one.share)[after];
  return found && found.share >= least * all ? found.text : undefined;
}

/** A question that leans on another may say enough by itself, or only together with it. */
export const readyAnswer =
  (kind: ReadyKind) =>
  ({ folded, before, suggestion, isRefused }: Question, facts: StudyFacts): string => {
    const own = before ? wordsAfter(before.kind, folded) : folded.split(' ');
    const whole = `${before?.folded ?? ''} ${folded}`.trim().split(' ');
    const text =
      (suggestion
        ? likeliest(kind, whole, POSSIBLE, suggestion)
        : (likeliest(kind, own, before ? SURE : LIKELY) ?? likeliest(kind, whole))) ??
      (isRefused || (suggestion && kind === 'greeting')
        ? noOther[kind]
        : (likeliest(kind, whole) ?? otherwise[kind]));
    return typeof text === 'string' ? text : text(facts);
  };
