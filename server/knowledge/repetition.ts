import { fsrs, Rating, type Card } from 'ts-fsrs';

/** What is remembered of a card and when it comes back. */
export type Memory = Omit<Card, 'elapsed_days' | 'scheduled_days' | 'learning_steps' | 'last_review'> & {
  scheduledDays: number;
  learningSteps: number;
  lastReview: Date | null;
};

const scheduler = fsrs();

/** A right answer takes the card further away than it was before, a wrong one brings it back within minutes. */
export function remember(memory: Memory, correct: boolean, now: Date): Memory {
  const { scheduledDays, learningSteps, lastReview, ...rest } = memory;
  const card = {
    ...rest,
    elapsed_days: 0, // reckoned from the last review
    scheduled_days: scheduledDays,
    learning_steps: learningSteps,
    last_review: lastReview,
  };
  const { card: next } = scheduler.next(card, now, correct ? Rating.Good : Rating.Again);
  const { due, stability, difficulty, state, reps, lapses } = next;
  return {
    due,
    stability,
    difficulty,
    state,
    reps,
    lapses,
    scheduledDays: next.scheduled_days,
    learningSteps: next.learning_steps,
    lastReview: now,
  };
}
