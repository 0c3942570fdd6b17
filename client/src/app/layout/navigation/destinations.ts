/**
 * Describes the destinations of the app's navigation as plain data, in one list each for the dock,
 * the sheet with more entries and the sidebar. The lists are independent: a route may carry
 * another label or icon in each, as '/home' does in the dock and the sidebar, so a changed route
 * has to be changed in every list that has it. The dock's slots run 0, 1 and 3, because 2 is kept
 * for the start button.
 */
export interface NavEntry {
  label: string;
  route: string;
  icon: string;
  /** A line below the label. */
  hint?: string;
  /** Shown, but cannot be opened yet. */
  soon?: boolean;
}

/** The dock's slots but for the start button, which stands in the middle, and the one that opens the sheet. */
export const dockEntries: readonly (NavEntry & { slot: number })[] = [
  { slot: 0, label: 'خانه', route: '/home', icon: 'home' },
  { slot: 1, label: 'جستجو', route: '/search', icon: 'search' },
  { slot: 3, label: 'میدان', route: '/leaderboard', icon: 'trophy' },
];

/**
 * None of these routes is in the dock, so the two lists complement each other. Each entry has a
 * hint, which the sidebar's entries go without.
 */
export const moreSheetEntries: readonly NavEntry[] = [
  { label: 'تاویک', route: '/tavik', icon: 'tavik', hint: 'مربی هوشمند کتاوو' },
  { label: 'اتاق مطالعه', route: '/rooms', icon: 'room', hint: 'مطالعه گروهی زنده' },
  { label: 'تقویم', route: '/calendar', icon: 'calendar', hint: 'رویدادها و یادآورها' },
  { label: 'برنامه‌ریزی', route: '/planning', icon: 'planning', hint: 'وظایف و اهداف' },
  { label: 'آمار فعالیت', route: '/analytics', icon: 'analytics', hint: 'تحلیل عملکرد' },
  { label: 'کارگاه', route: '/tools', icon: 'tools', hint: 'ابزارهای مطالعه' },
  { label: 'دعوت دوستان', route: '/invite', icon: 'invite', hint: 'دعوت دوستان و جایزه' },
  { label: 'پروفایل', route: '/profile', icon: 'profile', hint: 'حساب و نقشه راه' },
  { label: 'تنظیمات', route: '/settings', icon: 'settings', hint: 'ترجیحات برنامه' },
];

/**
 * Holds the routes of the dock and the sheet together, and adds '/activity' and '/knowledge',
 * which neither of those lists has.
 */
export const sidebarEntries: readonly NavEntry[] = [
  { label: 'داشبورد', route: '/home', icon: 'grid' },
  { label: 'جستجو', route: '/search', icon: 'search' },
  { label: 'ثبت فعالیت', route: '/activity', icon: 'edit' },
  { label: 'میدان', route: '/leaderboard', icon: 'trophy' },
  { label: 'اتاق مطالعه', route: '/rooms', icon: 'users' },
  { label: 'تقویم', route: '/calendar', icon: 'calendar' },
  { label: 'برنامه‌ریزی', route: '/planning', icon: 'planning' },
  { label: 'آمار فعالیت', route: '/analytics', icon: 'bar-chart' },
  { label: 'تاویک', route: '/tavik', icon: 'tavik' },
  { label: 'کارگاه', route: '/tools', icon: 'tool' },
  { label: 'دانشنامه', route: '/knowledge', icon: 'knowledge' },
  { label: 'دعوت دوستان', route: '/invite', icon: 'gift' },
  { label: 'پروفایل', route: '/profile', icon: 'user' },
  { label: 'تنظیمات', route: '/settings', icon: 'settings' },
];
