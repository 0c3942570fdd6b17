import { toPersianDigits } from '#contract/rules/digits';

/** What badges are earned by. Who doesn't know a count passes 0. */
export interface AchievementInputs {
  totalStudyMinutes: number;
  streak: number;
  level: number;
  /** In the year shown. */
  activeDays: number;
  milestonesCount: number;
  followersCount: number;
  totalXp: number;
}

export interface Achievement {
  key: string;
  name: string;
  icon: string;
  color: string;
  target: number;
  of: keyof AchievementInputs;
  describe: (target: number) => string;
}

const hours = (target: number) => `${toPersianDigits(target / 60)} ساعت مطالعه`;
const streak = (target: number) => `${toPersianDigits(target)} روز پیاپی درس خواندن`;
const level = (target: number) => `رسیدن به سطح ${toPersianDigits(target)}`;
const days = (target: number) => `${toPersianDigits(target)} روز فعال در سال`;
const milestones = (target: number) => `ثبت ${toPersianDigits(target)} لحظه‌ی مهم`;
const followers = (target: number) => `${toPersianDigits(target)} دنبال‌کننده`;

// prettier-ignore
export const achievementCatalogue: readonly Achievement[] = [
  { key: 'first-hour', name: 'اولین ساعت', icon: 'timer', color: '#2563EB', target: 60, of: 'totalStudyMinutes', describe: hours },
  { key: 'ten-hours', name: 'ده ساعته', icon: 'book', color: '#0D9488', target: 600, of: 'totalStudyMinutes', describe: hours },
  { key: 'century', name: 'صد ساعتی', icon: 'century', color: '#7C3AED', target: 6000, of: 'totalStudyMinutes', describe: hours },
  { key: 'marathon', name: 'ماراتن‌کار', icon: 'marathon', color: '#DB2777', target: 30000, of: 'totalStudyMinutes', describe: hours },
  { key: 'streak-3', name: 'سه‌گانه', icon: 'streak', color: '#F97316', target: 3, of: 'streak', describe: streak },
  { key: 'streak-7', name: 'هفته کامل', icon: 'calendar-days', color: '#EA580C', target: 7, of: 'streak', describe: streak },
  { key: 'streak-30', name: 'ماه بی‌وقفه', icon: 'star', color: '#D97706', target: 30, of: 'streak', describe: streak },
  { key: 'streak-100', name: 'صد روز پیاپی', icon: 'crown', color: '#B45309', target: 100, of: 'streak', describe: streak },
  { key: 'level-5', name: 'سطح پنج', icon: 'energy', color: '#4F46E5', target: 5, of: 'level', describe: level },
  { key: 'level-10', name: 'سطح ده', icon: 'gem', color: '#0891B2', target: 10, of: 'level', describe: level },
  { key: 'level-25', name: 'کهنه‌کار', icon: 'shield', color: '#1E40AF', target: 25, of: 'level', describe: level },
  { key: 'days-30', name: 'سی روز فعال', icon: 'calendar', color: '#16A34A', target: 30, of: 'activeDays', describe: days },
  { key: 'days-100', name: 'صد روز فعال', icon: 'tree', color: '#15803D', target: 100, of: 'activeDays', describe: days },
  { key: 'roadmap-1', name: 'شروع مسیر', icon: 'compass', color: '#8B5CF6', target: 1, of: 'milestonesCount', describe: milestones },
  { key: 'roadmap-10', name: 'نقشه‌کش', icon: 'map', color: '#6D28D9', target: 10, of: 'milestonesCount', describe: milestones },
  { key: 'social-10', name: 'محبوب', icon: 'handshake', color: '#DC2626', target: 10, of: 'followersCount', describe: followers },
  { key: 'social-100', name: 'الهام‌بخش', icon: 'megaphone', color: '#BE123C', target: 100, of: 'followersCount', describe: followers },
];
