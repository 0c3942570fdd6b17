import { toPersianDigits } from '#contract/rules/digits';

/** Whole minutes: ۲س ۵د, or ۴۵ دقیقه */
export function formatMins(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  return toPersianDigits(hours ? `${hours}س ${minutes % 60}د` : `${minutes} دقیقه`);
}
