import { toPersianDigits } from '#contract/rules/digits';

const LEFT_TO_RIGHT = '\u2066';
const END_OF_DIRECTION = '\u2069';
const MINUS = '\u2212';

/** The floor of a positive number, or of a text that reads as one; 0 for everything else. */
export function toNonNegativeInt(value: unknown): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) && number > 0 ? Math.floor(number) : 0;
}

/** Grouped by three: ۱٬۲۳۴٬۵۶۷ */
export function formatCount(value: unknown): string {
  return group(toNonNegativeInt(value));
}

/** Kept in one piece inside right-to-left text. */
export function formatXp(amount: unknown, plus = false): string {
  return `${LEFT_TO_RIGHT}${plus ? '+' : ''}${formatCount(amount)}XP${END_OF_DIRECTION}`;
}

export function formatSignedNumber(value: number): string {
  const rounded = Number.isFinite(value) ? Math.round(value) : 0;
  return (rounded < 0 ? MINUS : '') + group(Math.abs(rounded));
}

function group(whole: number): string {
  const digits = BigInt(whole).toString(); // large numbers would turn to 1e+21
  return toPersianDigits(digits.replace(/\B(?=(\d{3})+$)/g, '٬'));
}
