/*
 * Lists the switches for what the student is notified about, with the text, icon and colour of
 * each. It is plain data: a row holds no state, only the key of the preference that it stands for.
 */
import type { NotificationPreferences } from '#contract/settings';
import type { SwitchRow } from '../switch-rows/switch-rows';

/**
 * The type refuses a key that is not a preference, but it does not notice a preference without a
 * row. One added to the contract needs its row added by hand.
 */
export const notificationRows: SwitchRow<keyof NotificationPreferences>[] = [
  {
    key: 'calendarReminder',
    tone: 'var(--color-primary)',
    icon: 'calendar',
    title: 'یادآور رویدادهای تقویم',
    desc: 'یادآوری که خودت روی یک رویداد تقویم تنظیم کرده‌ای، سر وقت بهت می‌رسه',
  },
  {
    key: 'studyReminder',
    tone: 'var(--color-warning)',
    icon: 'clock',
    title: 'یادآور مطالعه',
    desc: 'اگر در روز مطالعه‌ای ثبت نکردی، یادآوری می‌کنیم',
  },
  {
    key: 'followers',
    tone: 'var(--color-purple)',
    icon: 'user-plus',
    title: 'دنبال‌کننده‌های جدید',
    desc: 'وقتی کسی دنبالت می‌کند یا درخواست می‌فرستد',
  },
  {
    key: 'leaderboard',
    tone: 'var(--color-warning)',
    icon: 'trend-up',
    title: 'تغییر رتبه',
    desc: 'وقتی جایگاهت در جدول برترین‌ها جابه‌جا می‌شود',
  },
  {
    key: 'dailyRoom',
    tone: 'var(--color-success)',
    icon: 'users',
    title: 'اتاق مطالعه روزانه',
    desc: 'وقتی اتاق روزانه باز می‌شود',
  },
];
