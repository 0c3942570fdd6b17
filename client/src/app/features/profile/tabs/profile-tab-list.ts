/**
 * Fixes the parts a profile is divided into, and the order, label and icon of their tabs.
 */
export type ProfileTab = 'overview' | 'activity' | 'roadmap' | 'badges';

export const profileTabList: readonly { id: ProfileTab; label: string; icon: string }[] = [
  { id: 'overview', label: 'نمای کلی', icon: 'home' },
  { id: 'activity', label: 'فعالیت', icon: 'chart-line' },
  { id: 'roadmap', label: 'نقشه راه', icon: 'map' },
  { id: 'badges', label: 'نشان‌ها', icon: 'medal' },
];
