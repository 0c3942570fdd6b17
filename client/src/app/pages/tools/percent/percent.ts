/*
 * Computes a result from typed counts and the penalty switch: null as long as the counts make no
 * test, else the percentage, its grade and two forecasts under the same switch.
 */
import { computed, signal } from '@angular/core';
import { calcWhatIf, gradeOf, percentOf, readCounts } from './test-score';

/** The percentage of a test. */
export class Percent {
  readonly total = signal('');
  readonly correct = signal('');
  readonly wrong = signal('۰');
  readonly negative = signal(false);
  readonly result = computed(() => {
    const counts = readCounts(this.total(), this.correct(), this.wrong());
    if (!counts) return null;
    // For 56 right and 12 wrong of 84: 66.7, or (56 - 4) / 84 = 61.9 with the penalty.
    const percent = percentOf(counts, this.negative());
    return {
      ...counts,
      percent,
      unanswered: counts.total - counts.correct - counts.wrong,
      grade: gradeOf(percent),
      whatIf: [
        { text: 'اگر ۵ پاسخ بیشتر درست بود:', percent: calcWhatIf(counts, 5, this.negative()) },
        { text: 'اگر ۱۰ پاسخ بیشتر درست بود:', percent: calcWhatIf(counts, 10, this.negative()) },
      ],
    };
  });
}
