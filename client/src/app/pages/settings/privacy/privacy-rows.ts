/*
 * Lists the switches for what others may see of a profile, with the text, icon and colour of each.
 * It is plain data, and the current values are kept elsewhere.
 */
import type { PrivacyFlags } from '#contract/settings';
import type { SwitchRow } from '../switch-rows/switch-rows';

/**
 * A key that is not a privacy flag does not compile, but a flag without a row does, and would then
 * have no switch in this list.
 */
export const privacyRows: SwitchRow<keyof PrivacyFlags>[] = [
  {
    key: 'isPublic',
    tone: 'var(--color-success)',
    icon: 'eye',
    title: 'پروفایل عمومی',
    desc: 'اگر خاموش باشد فقط دنبال‌کننده‌های تأییدشده پروفایلت را می‌بینند',
  },
  {
    key: 'showActivity',
    tone: 'var(--color-primary)',
    icon: 'analytics',
    title: 'نمایش فعالیت مطالعه',
    desc: 'جدول کاشی‌های مطالعه روی پروفایل عمومی',
  },
  {
    key: 'showStats',
    tone: 'var(--color-purple)',
    icon: 'bar-chart',
    title: 'نمایش آمار',
    desc: 'ساعت مطالعه، امتیاز، سطح و استریک',
  },
  {
    key: 'showTimeline',
    tone: 'var(--color-warning)',
    icon: 'map',
    title: 'نمایش نقشه راه',
    desc: 'تایم‌لاین نقطه عطف‌های عمومی',
  },
  {
    key: 'showBadges',
    tone: 'var(--color-warning)',
    icon: 'century',
    title: 'نمایش نشان‌ها',
    desc: 'نشان‌هایی که کسب کرده‌ای',
  },
];
