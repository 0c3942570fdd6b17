import { randomInt } from 'node:crypto';
import { type AskedBefore, longestAgoFirst, type QuestionDraft, shuffled } from '../../exam-question';
import { fa } from '../words';

export interface Problem {
  text: string;
  answer: number | string;
  /** What common mistakes lead to. Some may be the answer after all. */
  wrong: (number | string)[];
  explanation: string;
}

interface Topics {
  /** What it is asked for by, besides its subject. */
  topics: string[];
  /** The first and the last school year that it is for. Where nothing is said, it is for the last three. */
  years?: [first: number, last: number];
}

export interface ProblemPattern extends Topics {
  /** A new problem each time, with other numbers or words. */
  make(): Problem;
}

export interface QuestionBank extends Topics {
  questions: QuestionDraft[];
}

export type QuestionSource = ProblemPattern | QuestionBank;

export const pick = (from: number, to: number) => randomInt(from, to + 1);
export const oneOf = <T>(items: readonly T[]): T => items[randomInt(items.length)]!;

/** Text in Latin letters keeps its order of reading inside a Persian sentence. */
export const latin = (text: string) => `\u2066${text}\u2069`;

/** A formula stays on one line, too. Browsers would also break one between a prime and its bracket. */
export const formula = (text: string) =>
  latin(fa(text).replaceAll(' ', '\u00a0').replaceAll('′(', '′\u2060('));

export const superscript = (number: number) =>
  [...String(number)].map(digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'[Number(digit)]).join('');

const WRONG_CHOICES = 3;

export function draftProblem({ make }: ProblemPattern): QuestionDraft {
  const { text, answer, wrong, explanation } = make();
  const near = typeof answer === 'number' ? [answer + 2, answer + 3, answer + 5, answer + 4] : [];
  const isUsable = (choice: number | string) => typeof choice === 'string' || choice > 0;
  const others = new Set([...wrong, ...near].filter(choice => choice !== answer && isUsable(choice)));
  return {
    text,
    answer: fa(answer),
    wrong: [...others].slice(0, WRONG_CHOICES).map(fa),
    explanation,
  };
}

/** So many times in a row the numbers of a problem may come up again before no others are expected. */
const MAX_REPEATS = 30;

/** At most so many different ones, of which as many as possible were not asked before. */
function draftProblems(pattern: ProblemPattern, count: number, asked: AskedBefore): QuestionDraft[] {
  const different = new Map<string, QuestionDraft>();
  for (let fresh = 0, repeats = 0; fresh < count && repeats < MAX_REPEATS; repeats++) {
    const problem = draftProblem(pattern);
    if (different.has(problem.text)) continue;
    different.set(problem.text, problem);
    repeats = 0;
    if (!asked.has(problem.text)) fresh++;
  }
  return longestAgoFirst([...different.values()], asked).slice(0, count);
}

/** Enough for an exam of so many questions. Second ones of a pattern come after all that are of another kind. */
export function draftFrom(
  sources: readonly QuestionSource[],
  count: number,
  asked: AskedBefore,
): QuestionDraft[] {
  const drafts = sources.flatMap(source =>
    'make' in source
      ? draftProblems(source, count, asked).map((draft, place) => ({ draft, place }))
      : source.questions.map(draft => ({ draft, place: 0 })),
  );
  return shuffled(drafts)
    .sort((one, other) => one.place - other.place)
    .map(({ draft }) => draft);
}
