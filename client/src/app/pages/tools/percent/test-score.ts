import { typedNumber } from '../frame/figures';

export interface TestCounts {
  total: number;
  correct: number;
  wrong: number;
}

/** Null where no score can come of what was typed. */
export function readCounts(total: string, correct: string, wrong: string): TestCounts | null {
  const counts = { total: typedNumber(total), correct: typedNumber(correct), wrong: typedNumber(wrong) || 0 };
  const { total: all, correct: right, wrong: bad } = counts;
  const areWhole = [all, right, bad].every(count => Number.isInteger(count) && count >= 0);
  return areWhole && all >= 1 && right + bad <= all ? counts : null;
}

/** In percent. With the penalty, three wrong answers take away a right one. */
export function percentOf({ total, correct, wrong }: TestCounts, withPenalty: boolean): number {
  const points = withPenalty ? correct - wrong / 3 : correct;
  return Math.max(0, (points / total) * 100);
}

/** With so many more right answers, which come out of the unanswered questions. */
export function calcWhatIf(counts: TestCounts, extra: number, withPenalty: boolean): number {
  const correct = Math.min(counts.correct + extra, counts.total - counts.wrong);
  return percentOf({ ...counts, correct }, withPenalty);
}

interface Grade {
  least: number;
  label: string;
  color: string;
  icon: string;
}

const grades: Grade[] = [
  { least: 85, label: 'عالی', color: 'var(--color-success)', icon: 'trophy' },
  { least: 75, label: 'خیلی خوب', color: 'var(--color-accent)', icon: 'star' },
  { least: 65, label: 'خوب', color: 'var(--color-primary)', icon: 'thumbs-up' },
  { least: 50, label: 'متوسط', color: 'var(--color-warning)', icon: 'books' },
  { least: 35, label: 'ضعیف', color: 'var(--color-orange)', icon: 'warning' },
  { least: 0, label: 'خیلی ضعیف', color: 'var(--color-error)', icon: 'close-circle' },
];

/** By the percentage as it is, not as it is shown. */
export const gradeOf = (percent: number) => grades.find(({ least }) => percent >= least)!;

export interface SimulatedRow {
  /** How many more wrong answers than there were. */
  adj: number;
  w: number;
  score: number;
  isCurrent: boolean;
}

/** The score with fewer and with more wrong answers. */
export function simulate(counts: TestCounts): SimulatedRow[] {
  const { total, correct, wrong } = counts;
  const offsets = new Set([-wrong, -5, -3, 0, 3, 5, 10]); // -0 and 0 are one
  return [...offsets]
    .filter(adj => wrong + adj >= 0 && wrong + adj <= total - correct)
    .sort((one, other) => one - other)
    .map(adj => {
      const w = wrong + adj;
      return { adj, w, score: percentOf({ ...counts, wrong: w }, true), isCurrent: adj === 0 };
    });
}
