import { toPersianDigits } from '#contract/rules/digits';

/** ۲ ساعت و ۱۵ دقیقه */
export function formatMinutesText(minutes: number | null | undefined): string {
  const { hours, rest } = split(minutes);
  const text = [hours && `${hours} ساعت`, rest && `${rest} دقیقه`].filter(Boolean).join(' و ');
  return toPersianDigits(text || '0 دقیقه');
}

/** For a big number with its unit in small letters beside it: ۲:۰۵ ساعت */
export function minutesValueUnit(minutes: number | null | undefined): { value: string; unit: string } {
  const { hours, rest } = split(minutes);
  if (!hours) return { value: toPersianDigits(rest), unit: 'دقیقه' };
  const value = hours >= 10 || !rest ? `${hours}` : `${hours}:${String(rest).padStart(2, '0')}`;
  return { value: toPersianDigits(value), unit: 'ساعت' };
}

function split(minutes: number | null | undefined) {
  const whole = minutes && minutes > 0 ? minutes : 0;
  return { hours: Math.floor(whole / 60), rest: whole % 60 };
}
