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
