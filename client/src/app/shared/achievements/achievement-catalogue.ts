/*
 * Joins what a badge looks like to what it takes to earn it. The list here holds names, icons,
 * colours and wording, while the threshold and the input it is measured on come from the shared
 * goals, looked up by the badge's key. Both halves meet once, when the module loads, and what
 * comes out serves as the fixed list that is evaluated and shown. Its order matters, because
 * badges with equal progress keep it.
 */
import { achievementGoals, type AchievementInputs } from '#contract/rules/achievement-goals';
import { toPersianDigits } from '#contract/rules/digits';

export type { AchievementInputs };

export interface Achievement {
  key: keyof typeof achievementGoals;
  name: string;
  icon: string;
  color: string;
  target: number;
  /**
   * Names the one input that is compared with the target, so a single evaluation handles minutes,
   * streaks, levels and counts alike.
   */
  of: keyof AchievementInputs;
  describe: (target: number) => string;
}

/**
 * The target is in minutes but the text speaks of hours: 30000 / 60 reads as ۵۰۰. A target that is
 * no multiple of 60 would show a fraction.
 */
const hours = (target: number) => `${toPersianDigits(target / 60)} ساعت مطالعه`;
const streak = (target: number) => `${toPersianDigits(target)} روز پیاپی درس خواندن`;
const level = (target: number) => `رسیدن به سطح ${toPersianDigits(target)}`;
const days = (target: number) => `${toPersianDigits(target)} روز فعال در سال`;
const milestones = (target: number) => `ثبت ${toPersianDigits(target)} لحظه‌ی مهم`;
const followers = (target: number) => `${toPersianDigits(target)} دنبال‌کننده`;

// prettier-ignore
const badges: Omit<Achievement, 'target' | 'of'>[] = [
  { key: 'first-hour', name: 'اولین ساعت', icon: 'timer', color: '#2563EB', describe: hours },
  { key: 'ten-hours', name: 'ده ساعته', icon: 'book', color: '#0D9488', describe: hours },
  { key: 'century', name: 'صد ساعتی', icon: 'century', color: '#7C3AED', describe: hours },
  { key: 'marathon', name: 'ماراتن‌کار', icon: 'marathon', color: '#DB2777', describe: hours },
  { key: 'streak-3', name: 'سه‌گانه', icon: 'streak', color: '#F97316', describe: streak },
  { key: 'streak-7', name: 'هفته کامل', icon: 'calendar-days', color: '#EA580C', describe: streak },
  { key: 'streak-30', name: 'ماه بی‌وقفه', icon: 'star', color: '#D97706', describe: streak },
  { key: 'streak-100', name: 'صد روز پیاپی', icon: 'crown', color: '#B45309', describe: streak },
  { key: 'level-5', name: 'سطح پنج', icon: 'energy', color: '#4F46E5', describe: level },
  { key: 'level-10', name: 'سطح ده', icon: 'gem', color: '#0891B2', describe: level },
  { key: 'level-25', name: 'کهنه‌کار', icon: 'shield', color: '#1E40AF', describe: level },
  { key: 'days-30', name: 'سی روز فعال', icon: 'calendar', color: '#16A34A', describe: days },
  { key: 'days-100', name: 'صد روز فعال', icon: 'tree', color: '#15803D', describe: days },
  { key: 'roadmap-1', name: 'شروع مسیر', icon: 'compass', color: '#8B5CF6', describe: milestones },
  { key: 'roadmap-10', name: 'نقشه‌کش', icon: 'map', color: '#6D28D9', describe: milestones },
  { key: 'social-10', name: 'محبوب', icon: 'handshake', color: '#DC2626', describe: followers },
  { key: 'social-100', name: 'الهام‌بخش', icon: 'megaphone', color: '#BE123C', describe: followers },
];

/**
 * The goal is spread last, so its fields would win over any of the same name in the badge.
 */
export const achievementCatalogue: readonly Achievement[] = badges.map(badge => ({
  ...badge,
  ...achievementGoals[badge.key],
}));
