import { toPersianDigits } from '#contract/rules/digits';
import type { Direction } from './reply-tree';

const RTL_SCRIPTS = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF]/;

/** The first letter decides. A text without letters is Persian, as the page is. */
export function textDirection(text: string): Direction {
  const letter = /\p{L}/u.exec(text)?.[0];
  return !letter || RTL_SCRIPTS.test(letter) ? 'rtl' : 'ltr';
}

/** Words with Latin letters, such as formulas and names with an index, keep their digits. */
export function persianDigitsInText(text: string): string {
  if (!/\d/.test(text)) return text;
  return text.replace(/\S+/g, word => (/[a-z]/i.test(word) ? word : toPersianDigits(word)));
}

export const listNumber = (number: number, rtl: boolean) =>
  rtl ? persianDigitsInText(String(number)) : String(number);
