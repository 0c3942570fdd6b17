/*
 * Holds the texts of the page for parents; its path also stands in `publicPages`, so change both
 * together.
 */
import type { PageText } from './page-text';

export const parentsPage: PageText = {
  path: '/landing-parents',
  title: 'پنل والدین کتاوو | از روند پیشرفت فرزندتان مطلع باشید',
  description:
    'با پنل والدین کتاوو، بدون اینکه مزاحم فرزندتان شوید، هر لحظه می‌بینید چقدر درس می‌خواند، کیفیت یادگیری‌اش چطور است و پیشرفت تحصیلی و عملکرد آموزشی‌اش به کجا رسیده است.',
};
