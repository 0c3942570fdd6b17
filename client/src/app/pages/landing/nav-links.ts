/** The sections that the page's navigation jumps to; `id` is the section's element. */
export const navLinks = [
  { id: 'top', label: 'خانه', icon: 'home' },
  { id: 'features', label: 'ویژگی‌ها', icon: 'grid' },
  { id: 'showcase', label: 'اتاق و میدان', icon: 'mic' },
  { id: 'game', label: 'پیشرفت', icon: 'trophy' },
  { id: 'download', label: 'دانلود', icon: 'tray' },
];
