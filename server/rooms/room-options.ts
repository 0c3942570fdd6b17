/*
 * Holds the fixed choices that the room routes hand out unchanged: icons and colours for a room,
 * and the categories of a report.
 */
import type { ReportCategory, RoomOptions } from '#contract/rooms';

/**
 * Icons are names rather than pictures, so whoever shows them needs a picture for each name.
 */
export const roomOptions: RoomOptions = {
  icons: [
    'books',
    'open-book',
    'exam',
    'target',
    'idea',
    'review',
    'timer',
    'streak',
    'energy',
    'rocket',
    'strength',
    'marathon',
    'trophy',
    'star',
    'gem',
    'tree',
    'headphones',
    'handshake',
  ],
  palette: [
    '#2563EB',
    '#0E7490',
    '#0D9488',
    '#15803D',
    '#A16207',
    '#C2410C',
    '#BE123C',
    '#A21CAF',
    '#7C3AED',
    '#475569',
  ],
};

/**
 * The label is Persian text for the screen. It can be reworded while the id stays the same.
 */
export const reportCategories: ReportCategory[] = [
  { id: 'harassment', label: 'توهین، تهدید یا آزار' },
  { id: 'contact', label: 'اصرار به گرفتن شماره یا قرار بیرون از کتاوو' },
  { id: 'name-or-picture', label: 'نام یا عکس نامناسب' },
  { id: 'voice', label: 'حرف یا صدای نامناسب در گفتگوی صوتی' },
  { id: 'spam', label: 'پیام‌های پشت‌سرهم و به‌هم زدن تمرکز' },
  { id: 'impersonation', label: 'خودش را کس دیگری جا می‌زند' },
  { id: 'ads', label: 'تبلیغ یا فروش' },
  { id: 'other', label: 'چیز دیگری است' },
];
