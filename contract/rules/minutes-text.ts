/*
 * Words a count of minutes in Persian, splitting it into hours and rest and dropping whichever is
 * zero.
 */
import { toPersianDigits } from './digits';

/** ۲ ساعت و ۱۵ دقیقه */
export function formatMinutesText(minutes: number | null | undefined): string {
  const { hours, rest } = splitMinutes(minutes);
  const text = [hours && `${hours} ساعت`, rest && `${rest} دقیقه`].filter(Boolean).join(' و ');
  return toPersianDigits(text || '0 دقیقه');
}

export function splitMinutes(minutes: number | null | undefined) {
  // Null, NaN and negative counts become 0.
  const whole = minutes && minutes > 0 ? minutes : 0;
  return { hours: Math.floor(whole / 60), rest: whole % 60 };
}
