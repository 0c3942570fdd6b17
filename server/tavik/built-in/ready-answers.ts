import type { StudyFacts } from '../study-facts';
import { advice, noAdvice } from './advice';
import { places } from './app-guide';
import { classifierFrom } from './classifier';
import { markOf, wordsAfter } from './kind-after';
import { methods } from './methods';
import type { Question } from './question';
import { smallTalk } from './small-talk';

type Text = string | ((facts: StudyFacts) => string);

/** What is said word for word, by kind of question. */
const tables = { advice: { ...advice, ...methods }, place: places, greeting: smallTalk };
type ReadyKind = keyof typeof tables;

interface Entry {
  kind: string;
  name: string;
  text: Text;
}
const answers = Object.entries(tables).flatMap(([kind, table]) =>
  Object.entries<Text>(table).map(([name, text]): Entry => ({ kind, name: `${kind} ${name}`, text })),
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
function likeliest(kind: ReadyKind, words: string[], least = LIKELY, after = 0): Entry | undefined {
  const shares = classify(words);
  const own = answers.flatMap((answer, at) =>
    answer.kind === kind ? [{ ...answer, share: shares[at]! }] : [],
  );
  const all = own.reduce((sum, { share }) => sum + share, 0);
  const found = own.sort((one, other) => other.share - one.share)[after];
  return found && found.share >= least * all ? answers[readyAnswers.indexOf(found.name)] : undefined;
}

/** A question that leans on another may say enough by itself, or only together with it. */
function entryFor(kind: ReadyKind, { folded, before, suggestion, isRefused }: Question): Entry | undefined {
  const own = before ? wordsAfter(before.marks, folded) : folded.split(' ');
  const whole = `${before?.folded ?? ''} ${folded}`.trim().split(' ');
  if (!suggestion) return likeliest(kind, own, before ? SURE : LIKELY) ?? likeliest(kind, whole);
  const next = likeliest(kind, whole, POSSIBLE, suggestion);
  return next ?? (isRefused || kind === 'greeting' ? undefined : likeliest(kind, whole));
}

export const readyAnswer =
  (kind: ReadyKind) =>
  (question: Question, facts: StudyFacts): string => {
    const text =
      entryFor(kind, question)?.text ??
      (question.suggestion || question.isRefused ? noOther : otherwise)[kind];
    return typeof text === 'string' ? text : text(facts);
  };

/** Which text a question has got, for what is asked after it. */
export function entryMark(question: Question): string[] {
  const { kind } = question.kinds[0]!;
  const entry = kind in tables && entryFor(kind as ReadyKind, question);
  return entry ? [markOf('entry', answers.indexOf(entry))] : [];
}
