import type { ActivityRequest } from '#contract/study';

/** Apart from the drawings that go with them, which weigh much more. */
export const activityLabels: Record<ActivityRequest['activityType'], string> = {
  learning: 'یادگیری',
  test: 'تست‌زنی',
  review: 'مرور',
  summary: 'جمع‌بندی',
  exam: 'آزمون',
};
