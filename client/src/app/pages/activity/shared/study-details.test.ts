/*
 * Pins down how the details of a study session are checked, collected for sending and sized for
 * display. The cases run on plain values and a bare StudyDetails, with no component or injector.
 */
import { expect, test } from 'vitest';
import { noteRows, StudyDetails, testCountsError } from './study-details';

// An empty count is taken as 0, so 3 right of an empty total is too many, while two empty counts
// pass.
test.each([
  [0, 0, ''],
  [null, null, ''],
  [30, 30, ''],
  [null, 3, 'تعداد درست نمی‌تواند از کل تست‌ها بیشتر باشد.'],
  [5001, 1, 'حداکثر ۵۰۰۰ تست مجاز است.'],
  [12.5, null, 'عدد کامل و مثبت وارد کنید.'],
])('of %s tests %s were right: “%s”', (total, correct, error) => {
  expect(testCountsError(total, correct)).toBe(error);
});

// A total of 20 stays out until hasTest is on, and 0 right answers are left out even then. The
// leading blank is trimmed before the cut, so 500 letters remain.
test('sends only what was filled in', () => {
  const details = new StudyDetails();
  details.notes.set('   ');
  details.totalTests.set(20);
  expect(details.fields()).toEqual({});
  details.hasTest.set(true);
  details.correctTests.set(0);
  details.notes.set(` ${'ن'.repeat(600)}`);
  expect(details.fields()).toEqual({ notes: 'ن'.repeat(500), totalTests: 20 });
});

test('gives a note one to four rows', () => {
  expect(['', 'ن'.repeat(35), 'الف\nب\nپ\nت\nث'].map(noteRows)).toEqual([1, 2, 4]);
});
