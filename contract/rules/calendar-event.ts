/** What an event of the calendar is about. The words are also what is stored. */
export const actTypes = ['مطالعه', 'تمرین', 'مرور', 'حل مسئله', 'تست', 'پروژه', 'سخنرانی', 'سایر'] as const;
export type CalendarActivityType = (typeof actTypes)[number];

/** The first is that of new events, and of those that have none. */
export const evColors = [
  '#2563EB',
  '#EF4444',
  '#22C55E',
  '#F59E0B',
  '#8B5CF6',
  '#F97316',
  '#14B8A6',
  '#EC4899',
] as const;

/** In minutes before the start; 0 for none. */
export const remindOpts = [
  { value: 0, label: 'بدون یادآور' },
  { value: 5, label: '۵ دقیقه قبل' },
  { value: 10, label: '۱۰ دقیقه قبل' },
  { value: 15, label: '۱۵ دقیقه قبل' },
  { value: 30, label: '۳۰ دقیقه قبل' },
  { value: 60, label: '۱ ساعت قبل' },
] as const;
export const DEFAULT_REMINDER = 15;
