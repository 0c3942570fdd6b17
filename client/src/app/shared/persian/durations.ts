import { toPersianDigits, twoDigits } from '#contract/rules/digits';
import { formatMinutesText, splitMinutes } from '#contract/rules/minutes-text';

export { formatMinutesText };

/** For a big number with its unit in small letters beside it: ۲:۰۵ ساعت */
export function minutesValueUnit(minutes: number | null | undefined): { value: string; unit: string } {
  const { hours, rest } = splitMinutes(minutes);
  if (!hours) return { value: toPersianDigits(rest), unit: 'دقیقه' };
  const value = hours >= 10 || !rest ? `${hours}` : `${hours}:${twoDigits(rest)}`;
  return { value: toPersianDigits(value), unit: 'ساعت' };
}
