/**
 * Holds the Persian texts of the chat and names its categories: 'general' is looked up in capitals
 * and gives 'عمومی', while an id without a label is shown as it is.
 */
export const quickMessageCopy = {
  title: 'پیام‌های آماده',
  send: 'ارسال پیام',
  sent: 'ارسال شد',
  sending: 'در حال ارسال...',
  failed: 'ارسال نشد',
  retry: 'دوباره تلاش کنید',
  offline: 'اینترنت وصل نیست. وقتی وصل شد دوباره تلاش کنید.',
  restricted: 'پیام‌های این اتاق از میان گزینه‌های آماده انتخاب می‌شوند.',
} as const;

const CATEGORY_LABELS = new Map([
  ['GENERAL', 'عمومی'],
  ['CLASS', 'کلاس و درس'],
  ['STUDY', 'مطالعه'],
  ['UNIVERSITY', 'دانشگاه'],
  ['SCHOOL', 'مدرسه'],
]);

export const presetCategoryLabel = (id: string): string => CATEGORY_LABELS.get(id.toUpperCase()) ?? id;
