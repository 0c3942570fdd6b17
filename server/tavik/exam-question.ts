import { randomInt } from 'node:crypto';

/** A question with its answer, which the student gets to see only after an attempt. */
export interface ExamQuestion {
  text: string;
  choices: string[];
  correctIndex: number;
  explanation?: string | undefined;
}

export interface QuestionDraft {
  text: string;
  answer: string;
  /** Other than the answer and each other. */
  wrong: string[];
  explanation?: string | undefined;
}

export interface Exam {
  title: string;
  questions: ExamQuestion[];
}

/** Texts of questions from the latest exams, each with the number of the last one that held it. */
export type AskedBefore = ReadonlyMap<string, number>;

/** Questions that were never asked come first; otherwise they keep their order. */
export const longestAgoFirst = <T extends { text: string }>(
  questions: readonly T[],
  asked: AskedBefore,
): T[] => [...questions].sort((one, other) => (asked.get(one.text) ?? 0) - (asked.get(other.text) ?? 0));

export function shuffled<T>(items: readonly T[]): T[] {
  const result = [...items];
  for (let i = result.length - 1; i > 0; i--) {
    const other = randomInt(i + 1);
    [result[i], result[other]] = [result[other]!, result[i]!];
  }
  return result;
}

/** Puts the answer anywhere among the choices. */
export function withChoices({ text, answer, wrong, explanation }: QuestionDraft): ExamQuestion {
  const choices = shuffled([answer, ...wrong]);
  return { text, choices, correctIndex: choices.indexOf(answer), ...(explanation && { explanation }) };
}
