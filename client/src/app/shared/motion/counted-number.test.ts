/*
 * Checks that a found number can be rewritten at zero, halfway and in full, the last giving back
 * the very text.
 */
import { expect, test } from 'vitest';
import { findNumber } from './counted-number';

test.each([
  ['۱٬۲۳۴ دقیقه', '۰ دقیقه', '۶۱۷ دقیقه'],
  ['12.50%', '0.00%', '6.25%'],
  ['در ۲٬۰۰۰٬۰۰۰ روز', 'در ۰ روز', 'در ۱٬۰۰۰٬۰۰۰ روز'],
  ['۹۲٫۵٪', '۰٫۰٪', '۴۶٫۳٪'],
])('%s is counted through %s and %s', (text, start, middle) => {
  const { value, write } = findNumber(text)!;
  expect([write(0), write(value / 2), write(value)]).toEqual([start, middle, text]);
});

// The run 1.2.3 matches as a whole, but is no finite number.
test('a text without a number is left alone', () => {
  expect([findNumber('هنوز هیچ'), findNumber('نسخه 1.2.3')]).toEqual([undefined, undefined]);
});
