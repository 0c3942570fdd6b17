const PERSIAN = '۰۱۲۳۴۵۶۷۸۹';
const ARABIC = '٠١٢٣٤٥٦٧٨٩';

/** Persian and Arabic digits become 0 to 9; everything else stays. */
export function toLatinDigits(text: string | null | undefined): string {
  return (text ?? '').replace(/[۰-۹٠-٩]/g, digit =>
    String(digit >= '۰' ? PERSIAN.indexOf(digit) : ARABIC.indexOf(digit)),
  );
}

/** The digits of the text in Latin form, and nothing else. */
export function digitsOnly(text: string): string {
  return toLatinDigits(text).replace(/\D/g, '');
}

export function toPersianDigits(value: unknown): string {
  return String(value).replace(/\d/g, digit => PERSIAN[Number(digit)]!);
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** In Latin digits: 09:05 for 9 and 5 */
export const clockText = (...parts: number[]): string => parts.map(twoDigits).join(':');
