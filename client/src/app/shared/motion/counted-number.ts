/*
 * Finds the first run of digits in a text and keeps its style: the digits' script, the grouping
 * sign, the decimal mark and the count of decimals. The returned function writes other values in
 * that style.
 */
import { toLatinDigits, toPersianDigits } from '#contract/rules/digits';

const NUMBER = /[۰-۹\d][۰-۹\d٬,٫.]*/;

/** The first number in a text, as a function that writes the same text with another value in its place. */
export function findNumber(text: string) {
  const [run] = NUMBER.exec(text) ?? [];
  if (!run) return undefined;
  const persian = /[۰-۹]/.test(run);
  const [separator = ''] = /[٬,]/.exec(run) ?? [];
  const [mark = '٫'] = /[٫.]/.exec(run) ?? [];
  const plain = toLatinDigits(run).replace(/[٬,]/g, '').replaceAll('٫', '.');
  const value = Number(plain);
  if (!Number.isFinite(value)) return undefined;

  // Kept at each step, so that 12.50 starts as 0.00 and has 6.25 halfway, without changing its
  // number of decimals.
  const decimals = plain.split('.')[1]?.length ?? 0;
  const start = text.indexOf(run);
  const write = (other: number) => {
    const [whole = '', fraction] = other.toFixed(decimals).split('.');
    const grouped = separator ? whole.replace(/\B(?=(\d{3})+$)/g, separator) : whole;
    const number = fraction ? grouped + mark + fraction : grouped;
    return (
      text.slice(0, start) + (persian ? toPersianDigits(number) : number) + text.slice(start + run.length)
    );
  };
  return { value, write };
}
