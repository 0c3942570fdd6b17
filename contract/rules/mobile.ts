import { digitsOnly, toPersianDigits } from './digits';

export const MOBILE_LENGTH = 11;

/** A phone number as it is typed, with a caret that stays beside the digit it stood at. */
interface Typed {
  digits: string;
  caret: number;
}

/** Brings any way of writing an Iranian mobile number to the form 09123456789. */
export function normalizeMobile(text: string, cut = true): string {
  return withLeadingZero({ digits: digitsOnly(text), caret: 0 }, cut).digits;
}

export function isValidMobile(text: string): boolean {
  return /^09\d{9}$/.test(normalizeMobile(text, false));
}

/** In groups of 4, 3 and the rest, in Persian digits. */
export function formatMobile(digits: string): string {
  const groups = [digits.slice(0, 4), digits.slice(4, 7), digits.slice(7)];
  return toPersianDigits(groups.filter(Boolean).join(' '));
}

function withLeadingZero({ digits, caret }: Typed, cut: boolean): Typed {
  // "0989" is what is left of +98 9… typed key by key, since the first 9 got its zero at once.
  const prefix = digits.startsWith('0098') ? 4 : (/^0?98(?=9)/.exec(digits)?.[0].length ?? 0);
  digits = digits.slice(prefix);
  caret = Math.max(0, caret - prefix);
  if (digits.startsWith('9')) {
    digits = '0' + digits;
    caret++;
  }
  if (cut) digits = digits.slice(0, MOBILE_LENGTH);
  return { digits, caret: Math.min(caret, digits.length) };
}

export type Deletion = 'backward' | 'forward' | null;

/** What the mobile field shows after an edit, and where its caret stands then. */
export function editMobileInput(text: string, caret: number, previous = '', deletion: Deletion = null) {
  const typed: Typed = { digits: digitsOnly(text), caret: digitsOnly(text.slice(0, caret)).length };
  // A deleted space gives the digits of before: then the digit beside it was meant.
  const meant = deletion && typed.digits && typed.digits === previous ? deleteBeside(typed, deletion) : typed;
  const { digits, caret: index } = withLeadingZero(meant, true);
  return { digits, display: formatMobile(digits), caret: index + Number(index > 4) + Number(index > 7) };
}

function deleteBeside({ digits, caret }: Typed, deletion: 'backward' | 'forward'): Typed {
  const at = deletion === 'backward' ? caret - 1 : caret;
  if (at < 0) return { digits, caret };
  return { digits: digits.slice(0, at) + digits.slice(at + 1), caret: Math.min(caret, at) };
}

export function mobileValidationMessage(digits: string, phase: 'typing' | 'left' | 'submitted'): string {
  if (digits.length >= 2 && !digits.startsWith('09')) return 'شماره موبایل با ۰۹ شروع می‌شود.';
  if (!digits) return phase === 'submitted' ? 'شماره موبایل را وارد کنید.' : '';
  return digits.length < MOBILE_LENGTH && phase !== 'typing' ? 'شماره باید ۱۱ رقم باشد.' : '';
}
