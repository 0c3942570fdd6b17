/**
 * Maps the emoji at the very start of a room title to the name of an icon, and takes that emoji
 * off the text so that it does not show twice. Both exported functions find their entry through
 * leadingEmoji, so the icon and the shortened title agree on the same match. A title that begins
 * with a space or with an emoji outside the table has no match.
 */
interface RoomEmoji {
  emoji: string;
  icon: string;
  label: string;
}

/** What a title may begin with, and the icon that stands for it. */
export const roomEmojis: readonly RoomEmoji[] = [
  { emoji: '\u{1F4DA}', icon: 'books', label: 'کتاب‌ها' },
  { emoji: '\u{1F4D6}', icon: 'book', label: 'مطالعه' },
  { emoji: '\u270F\uFE0F', icon: 'pencil', label: 'مداد' },
  { emoji: '\u{1F3AF}', icon: 'target', label: 'هدف' },
  { emoji: '\u{1F525}', icon: 'streak', label: 'پرتلاش' },
  { emoji: '\u26A1', icon: 'energy', label: 'سریع' },
  { emoji: '\u{1F9E0}', icon: 'psychology', label: 'ذهن' },
  { emoji: '\u{1F4A1}', icon: 'idea', label: 'ایده' },
  { emoji: '\u{1F4D0}', icon: 'geometry', label: 'هندسه' },
  { emoji: '\u{1F52C}', icon: 'biology', label: 'آزمایشگاه' },
  { emoji: '\u{1F9EE}', icon: 'maths', label: 'ریاضی' },
  { emoji: '\u{1F4CA}', icon: 'chart', label: 'نمودار' },
  { emoji: '\u{1F393}', icon: 'course', label: 'دانش‌آموختگی' },
  { emoji: '\u{1F4DD}', icon: 'note', label: 'یادداشت' },
  { emoji: '\u{1F3C6}', icon: 'trophy', label: 'جام' },
  { emoji: '\u2B50', icon: 'star', label: 'ستاره' },
  { emoji: '\u{1F31F}', icon: 'sparkles', label: 'درخشان' },
  { emoji: '\u{1F4AA}', icon: 'strength', label: 'قدرت' },
  { emoji: '\u{1F680}', icon: 'rocket', label: 'موشک' },
  { emoji: '\u{1F3A8}', icon: 'art', label: 'هنر' },
  { emoji: '\u{1F58A}\uFE0F', icon: 'pen', label: 'خودکار' },
  { emoji: '\u{1F4BB}', icon: 'computing', label: 'رایانه' },
  { emoji: '\u{1F3B5}', icon: 'music', label: 'موسیقی' },
  { emoji: '\u{1F319}', icon: 'moon', label: 'شب' },
  { emoji: '\u2600\uFE0F', icon: 'sun', label: 'روز' },
  { emoji: '\u{1F308}', icon: 'rainbow', label: 'رنگین‌کمان' },
  { emoji: '\u{1F91D}', icon: 'handshake', label: 'همکاری' },
  { emoji: '\u{1F465}', icon: 'users', label: 'گروه' },
  { emoji: '\u{1F9E9}', icon: 'puzzle', label: 'پازل' },
  { emoji: '\u{1F3CB}\uFE0F', icon: 'strength', label: 'تمرین' },
  { emoji: '\u23F0', icon: 'alarm', label: 'ساعت' },
  { emoji: '\u{1F3AD}', icon: 'theatre', label: 'نمایش' },
];

/** The longest that the title begins with. */
function leadingEmoji(title: string): RoomEmoji | undefined {
  // The strict comparison keeps the earlier entry if an emoji were listed twice. With no match the
  // result stays undefined.
  return roomEmojis
    .filter(({ emoji }) => title.startsWith(emoji))
    .reduce<RoomEmoji | undefined>(
      (best, next) => (next.emoji.length > (best?.emoji.length ?? 0) ? next : best),
      undefined,
    );
}

export const roomIconForTitle = (title: string): string => leadingEmoji(title)?.icon ?? 'book';

/** The title without the emoji that an icon already shows. */
export function stripRoomEmoji(title: string): string {
  const found = leadingEmoji(title);
  return found ? title.slice(found.emoji.length).trimStart() : title;
}
