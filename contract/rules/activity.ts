/** Who measured a stretch of study: its student by hand, or one of the app's timers. */
export const ActivitySource = { Manual: 0, Timer: 1 } as const;
export type ActivitySource = (typeof ActivitySource)[keyof typeof ActivitySource];

export const MAX_TEST_COUNT = 5000;
export const MAX_NOTE_LENGTH = 500;
export const MAX_SUBJECT_LENGTH = 100;

export const activityLabels = {
  learning: 'یادگیری',
  test: 'تست‌زنی',
  review: 'مرور',
  summary: 'جمع‌بندی',
  exam: 'آزمون',
};
/** What study without a subject is called. */
export const NO_SUBJECT = 'مطالعه آزاد';
