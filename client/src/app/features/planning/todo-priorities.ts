import type { TodoPriority } from '#contract/planning';

interface PriorityLook {
  label: string;
  /** Where it stands alone, as in the planner's form. */
  longLabel: string;
  color: string;
  /** In the workshop, where it differs. */
  toolColor?: string;
}

export const priorityLooks: Readonly<Record<TodoPriority, PriorityLook>> = {
  Low: { label: 'کم', longLabel: 'کم‌اولویت', color: 'var(--color-success)' },
  Medium: { label: 'متوسط', longLabel: 'متوسط', color: 'var(--color-warning)' },
  High: {
    label: 'زیاد',
    longLabel: 'پراولویت',
    color: 'var(--color-error)',
    toolColor: 'var(--color-orange)',
  },
  Urgent: { label: 'فوری', longLabel: 'فوری', color: 'var(--color-error)' },
};
