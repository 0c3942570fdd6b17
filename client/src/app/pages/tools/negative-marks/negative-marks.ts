/*
 * Derives the score of a test and a table of what other numbers of wrong answers would give, all
 * from three typed fields.
 */
import { computed, signal } from '@angular/core';
import { percentOf, readCounts, simulate } from '../percent/test-score';

/** What wrong answers take away from the score of a test. */
export class NegativeMarks {
  readonly total = signal('');
  readonly correct = signal('');
  readonly wrong = signal('');
  readonly result = computed(() => {
    const counts = readCounts(this.total(), this.correct(), this.wrong());
    if (!counts) return null;
    const { total, correct, wrong } = counts;
    // The penalty has no floor at zero: 12 wrong of 84 cost 12 / 3 / 84, about 4.76 percent.
    return {
      remaining: total - correct - wrong,
      scoreNoP: percentOf(counts, false),
      scoreP: percentOf(counts, true),
      penalty: (wrong / 3 / total) * 100,
      rows: simulate(counts),
    };
  });
}
