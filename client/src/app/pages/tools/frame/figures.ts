import { toLatinDigits, toPersianDigits, twoDigits } from '#contract/rules/digits';

/** At least two digits: ۰۷ */
export const padP = (value: number) => toPersianDigits(twoDigits(value));

/** To one decimal at most, with a full stop: ۶۶.۷ */
export const oneDecimal = (value: number) => toPersianDigits(Math.floor(value * 10 + 0.5) / 10);

/** What was typed as a number, in any digits. An empty field counts as 0, and a word as NaN. */
export const typedNumber = (typed: string) => Number(toLatinDigits(typed).replace('٫', '.'));
