/*
 * Turns a 24-hour time into a spoken Persian label on the 12-hour clock.
 */
import { twoDigits } from '#contract/rules/digits';
import { faNumber } from '#app/features/rooms/room-display';

/** «ساعت ۹:۴۵ شب», given 21:45 or 21:45:00. */
export function openingTimeLabel(time: string | null | undefined): string {
  // Number('') is 0, so a blank part is made NaN; otherwise a missing time would read as midnight.
  const [hour, minute] = (time ?? '').split(':').map(part => (part.trim() ? Number(part) : NaN)) as [
    number,
    number?,
  ];
  if (Number.isNaN(hour)) return 'به‌زودی';
  const minutes = minute && minute > 0 ? `:${twoDigits(minute)}` : '';
  // Hours 0 and 12 both leave remainder 0 and show as 12.
  return `ساعت ${faNumber(`${hour % 12 || 12}${minutes}`)} ${partOfDay(hour)}`;
}

function partOfDay(hour: number): string {
  if (hour < 12) return 'صبح';
  if (hour === 12) return 'ظهر';
  if (hour < 17) return 'بعدازظهر';
  return hour < 20 ? 'عصر' : 'شب';
}
