import { digitsOnly, toLatinDigits } from '#contract/rules/digits';

export const OTP_LENGTH = 6;

/** The code in a typed or pasted text, such as the whole message: up to six Latin digits. */
export function extractOtp(text: string | null | undefined): string {
  const latin = toLatinDigits(text);
  const [code] = /(?<!\d)\d{6}(?!\d)/.exec(latin) ?? [];
  return code ?? digitsOnly(latin).slice(0, OTP_LENGTH);
}
