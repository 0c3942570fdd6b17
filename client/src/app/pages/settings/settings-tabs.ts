/** In the order in which they stand. The id is the address's `tab`. */
export const tabs = [
  { id: 'appearance', label: 'ظاهر و تم' },
  { id: 'account', label: 'حساب کاربری' },
  { id: 'notifications', label: 'اعلان‌ها' },
  { id: 'privacy', label: 'حریم خصوصی' },
  { id: 'study', label: 'مطالعه' },
  { id: 'data', label: 'داده‌ها' },
  { id: 'about', label: 'درباره و به‌روزرسانی' },
] as const;

export type TabId = (typeof tabs)[number]['id'];

export const tabIcons: Record<TabId, string> = {
  appearance: 'palette',
  account: 'user',
  notifications: 'bell',
  privacy: 'shield',
  study: 'open-book',
  data: 'database',
  about: 'info',
};
