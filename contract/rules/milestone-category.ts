/**
 * Defines the categories of a milestone as fixed numbers and pairs each with the label, icon and
 * colour it is shown with. The lookup turns a number back into its entry and always yields one, so
 * callers need no check for a missing category.
 */
export const MilestoneCategory = {
  Achievement: 0,
  Exam: 1,
  Course: 2,
  Goal: 3,
  Book: 4,
  Project: 5,
  Personal: 6,
  Other: 7,
} as const;
export type MilestoneCategory = (typeof MilestoneCategory)[keyof typeof MilestoneCategory];

/** In the order in which they are offered. */
export const milestoneCategories = [
  { value: MilestoneCategory.Achievement, label: 'دستاورد', icon: 'trophy', color: '#F59E0B' },
  { value: MilestoneCategory.Exam, label: 'آزمون', icon: 'exam', color: '#2563EB' },
  { value: MilestoneCategory.Course, label: 'دوره', icon: 'course', color: '#8B5CF6' },
  { value: MilestoneCategory.Goal, label: 'هدف', icon: 'target', color: '#EF4444' },
  { value: MilestoneCategory.Book, label: 'کتاب', icon: 'books', color: '#0D9488' },
  { value: MilestoneCategory.Project, label: 'پروژه', icon: 'rocket', color: '#F97316' },
  { value: MilestoneCategory.Personal, label: 'شخصی', icon: 'growth', color: '#22C55E' },
  { value: MilestoneCategory.Other, label: 'سایر', icon: 'sparkles', color: '#64748B' },
] as const;
export type MilestoneCategoryEntry = (typeof milestoneCategories)[number];

export function milestoneCategoryOf(value: number | null | undefined): MilestoneCategoryEntry {
  // Strict equality lets 0 find Achievement, while null, undefined or an unlisted number such as 8
  // gets Other. That fallback is picked by position, so Other has to stay at index 7 if the list
  // is reordered.
  return milestoneCategories.find(category => category.value === value) ?? milestoneCategories[7];
}
