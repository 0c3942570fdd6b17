import type { StudyFacts } from '../study-facts';
import { advice, noAdvice } from './advice';
import { places } from './app-guide';
import { kindOf } from './labels';
import { methods } from './methods';
import type { Question } from './question';
import { smallTalk } from './small-talk';

type Text = string | ((facts: StudyFacts, question: Question) => string);

/** What is said word for word, by kind of question. */
const tables = { advice: { ...advice, ...methods }, place: places, greeting: smallTalk };
/** By the label of the questions that they answer. */
export const readyTexts = new Map(
  Object.entries(tables).flatMap(([kind, table]) =>
    Object.entries<Text>(table).map(([name, text]): [string, Text] => [`${kind} ${name}`, text]),
  ),
);

/** Said where no other is likely. */
const otherwise = { advice: noAdvice, place: places.overview, greeting: smallTalk['anything-else'] };
/** Said to whom no other answer would help. */
const noOther = {
  ...otherwise,
  advice:
    'راه مطمئن دیگری نمی‌شناسم. همان را چند روز و هر بار کوتاه‌تر امتحان کن؛ اگر باز هم نشد، از مشاور مدرسه‌ات بپرس.',
};

export function readyAnswer(question: Question, facts: StudyFacts): string {
  const { label, isRefused } = question;
  const text =
    readyTexts.get(label) ?? (isRefused ? noOther : otherwise)[kindOf(label) as keyof typeof otherwise];
  return typeof text === 'string' ? text : text(facts, question);
}
