/*
 * Holds what a form gathers about tests and a note, as signals that the form's fields write into.
 * fill loads stored values, fields gives back the part worth sending, and testsError judges the
 * counts in between. The functions below are pure, so the checks and the sizing of a note work
 * without an instance. fields doesn't consult testsError, so a caller has to look at that first.
 */
import { computed, signal } from '@angular/core';
import { MAX_NOTE_LENGTH, MAX_TEST_COUNT } from '#contract/rules/activity';
import { toPersianDigits } from '#contract/rules/digits';
import type { ActivityFields } from '#app/features/study/activity-record';

const LETTERS_IN_A_ROW = 34;

/** By the server's names. */
export const detailFields: Record<string, string> = {
  totalTests: 'tests',
  correctTests: 'tests',
  notes: 'notes',
  subjectName: 'subject',
};

/** What a student may tell of a stretch of study besides its subject and kind. */
export class StudyDetails {
  readonly hasTest = signal(false);
  readonly totalTests = signal<number | null>(null);
  readonly correctTests = signal<number | null>(null);
  readonly notes = signal('');
  /**
   * With hasTest off the counts are not judged, so a wrong number left behind can't block a save.
   */
  readonly testsError = computed(() =>
    this.hasTest() ? testCountsError(this.totalTests(), this.correctTests()) : '',
  );

  /** Only what was filled in. */
  fields(): Pick<ActivityFields, 'notes' | 'totalTests' | 'correctTests'> {
    const notes = trimNote(this.notes());
    // With hasTest off both come out undefined, though the signals keep their numbers for when it
    // is turned on again. The spreads below also drop null, 0 and an empty note, so those keys are
    // absent rather than empty.
    const [totalTests, correctTests] = this.hasTest() ? [this.totalTests(), this.correctTests()] : [];
    return {
      ...(notes && { notes }),
      ...(totalTests && { totalTests }),
      ...(correctTests && { correctTests }),
    };
  }

  fill({ notes = '', totalTests, correctTests }: Partial<ActivityFields>) {
    // The tests count as given when there is a total above 0; a correctTests without one is stored
    // but stays out of fields().
    this.hasTest.set(!!totalTests);
    this.totalTests.set(totalTests ?? null);
    this.correctTests.set(correctTests ?? null);
    this.notes.set(notes);
  }

  clear() {
    this.fill({});
  }
}

/** What is wrong with the numbers of tests, or nothing. */
export function testCountsError(total: number | null, correct: number | null): string {
  // An empty box counts as 0, so a right count without a total fails the last check: 3 > 0.
  const counts = [total ?? 0, correct ?? 0];
  if (counts.some(count => !Number.isInteger(count) || count < 0)) return 'عدد کامل و مثبت وارد کنید.';
  if (Math.max(...counts) > MAX_TEST_COUNT) {
    return `حداکثر ${toPersianDigits(MAX_TEST_COUNT)} تست مجاز است.`;
  }
  return counts[1]! > counts[0]! ? 'تعداد درست نمی‌تواند از کل تست‌ها بیشتر باشد.' : '';
}

export function trimNote(note: string): string {
  return note.trim().slice(0, MAX_NOTE_LENGTH);
}

/** How many rows a note is shown in. */
export function noteRows(note: string): number {
  // A line takes at least one row, even when empty, and 35 letters take ceil(35 / 34) = 2. The sum
  // is capped at 4.
  const rows = note
    .split('\n')
    .reduce((sum, line) => sum + Math.max(1, Math.ceil(line.length / LETTERS_IN_A_ROW)), 0);
  return Math.min(4, rows);
}
