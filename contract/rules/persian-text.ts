import { toLatinDigits } from './digits';

/** Letters as Arabic keyboards write them become Persian, and digits Latin, each in its place. */
export function foldPersianText(text: string): string {
  return toLatinDigits(text)
    .replace(/[\u064A\u0649]/g, '\u06CC')
    .replace(/\u0643/g, '\u06A9');
}
