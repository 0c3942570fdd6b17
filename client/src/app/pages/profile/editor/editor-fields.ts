/*
 * Holds the texts and keys for two parts of the profile editor, its link fields and its privacy
 * switches; ProfileEditor passes both on to its template.
 */
import type { PrivacyFlags } from '#contract/settings';

/**
 * as const keeps each id as its literal type instead of string, so the ids can be checked against
 * the names of the form's fields.
 */
export const linkFields = [
  { id: 'instagramUrl', label: 'اینستاگرام', placeholder: 'instagram.com/username' },
  { id: 'telegramUrl', label: 'تلگرام', placeholder: 't.me/username' },
  { id: 'youtubeUrl', label: 'یوتیوب یا آپارات', placeholder: 'youtube.com/@channel' },
  { id: 'websiteUrl', label: 'وب‌سایت', placeholder: 'example.com' },
] as const;

export const privacyRows: readonly { key: keyof PrivacyFlags; title: string; line: string }[] = [
  {
    key: 'isPublic',
    title: 'پروفایل عمومی',
    line: 'اگر خاموش باشد، فقط دنبال‌کننده‌های تأییدشده پروفایلت را می‌بینند.',
  },
  { key: 'showActivity', title: 'نمایش فعالیت مطالعه', line: 'نقشه‌ی فعالیت روی پروفایل عمومی.' },
  { key: 'showStats', title: 'نمایش آمار', line: 'ساعت مطالعه، امتیاز، سطح و روزهای پیاپی.' },
  { key: 'showTimeline', title: 'نمایش نقشه راه', line: 'لحظه‌های مهمِ عمومی‌ات.' },
  { key: 'showBadges', title: 'نمایش نشان‌ها', line: 'نشان‌هایی که کسب کرده‌ای.' },
];
