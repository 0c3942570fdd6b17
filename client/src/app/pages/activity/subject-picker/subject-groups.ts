/*
 * Sorts subjects into groups by category for display. Subjects keep their incoming order within a
 * group, and the groups follow a fixed list.
 */
import type { Subject } from '#contract/subjects';

export interface SubjectGroup {
  category: string;
  items: Subject[];
}

const OTHERS = 'سایر';
const CATEGORY_ORDER = [
  'دروس عمومی',
  'علوم پایه',
  'علوم انسانی',
  'علوم کامپیوتر',
  'مهندسی',
  'علوم پزشکی',
  'کسب‌وکار',
  'هنر',
  'مهارت‌های فردی',
  'سلامت',
  'آمادگی آزمون',
  'فعالیت‌های آزاد',
  'دلخواه',
  OTHERS,
];

export function groupSubjects(subjects: readonly Subject[]): SubjectGroup[] {
  const groups = new Map<string, SubjectGroup>();
  for (const subject of subjects) {
    // A missing or blank category joins OTHERS; trimming keeps « دروس عمومی» from forming a second
    // group.
    const category = subject.category?.trim() || OTHERS;
    const group = groups.get(category) ?? { category, items: [] };
    groups.set(category, group);
    group.items.push(subject);
  }
  return [...groups.values()].sort((a, b) => place(a) - place(b));
}

/**
 * Categories outside the list share the place after OTHERS, 14 against 13; as the sort is stable,
 * they stay in the order they were first met.
 */
function place({ category }: SubjectGroup): number {
  const index = CATEGORY_ORDER.indexOf(category);
  return index < 0 ? CATEGORY_ORDER.length : index;
}
