/*
 * Pins down the shared rules for days in Tehran and for mobile numbers by examples at their edges.
 * The field is tested as a browser would drive it: each edit passes the new text, the caret and
 * the digits from before, and the result feeds the next edit.
 */
import { expect, test } from 'vitest';
import {
  editMobileInput,
  formatMobile,
  isValidMobile,
  mobileValidationMessage,
  normalizeMobile,
} from '#contract/rules/mobile';
import {
  nextTehranMidnight,
  tehranDayKey,
  tehranDayKeyPlus,
  tehranDayStart,
} from '#contract/rules/tehran-day';

test('a study day begins at half past eight in the evening, UTC', () => {
  // Tehran is three and a half hours ahead of UTC, so these two, a millisecond apart, lie on
  // different days.
  const [before, midnight] = [new Date('2024-03-19T20:29:59.999Z'), new Date('2024-03-19T20:30:00Z')];
  expect([before, midnight].map(tehranDayKey)).toEqual(['2024-03-19', '2024-03-20']);
  expect(nextTehranMidnight(before)).toEqual(midnight);
  // Midnight itself already belongs to the new day, so the next one is a full day later.
  expect(nextTehranMidnight(midnight)).toEqual(new Date('2024-03-20T20:30:00Z'));
  expect(tehranDayStart('2024-03-20')).toEqual(midnight);
  expect(tehranDayKeyPlus(new Date('2025-01-01T12:00:00Z'), -1)).toBe('2024-12-31');
});

// Unfinished numbers are read too: a bare 98 gets a 0 in front and is not taken for the country.
test.each([
  ['+98 912 345 6789', '09123456789'],
  ['0098 912 345 6789', '09123456789'],
  ['912 345 6789', '09123456789'],
  ['۰۹۱۲۳۴۵۶۷۸۹', '09123456789'],
  ['٠٩١٢', '0912'],
  ['98', '098'],
])('reads the mobile number %s', (text, digits) => {
  expect(normalizeMobile(text)).toBe(digits);
});

/** Types the keys one after the other, each at the caret. */
function type(keys: string) {
  let field = { digits: '', display: '', caret: 0 };
  for (const key of keys) {
    const text = field.display.slice(0, field.caret) + key + field.display.slice(field.caret);
    field = editMobileInput(text, field.caret + 1, field.digits);
  }
  return field;
}

test('the mobile field takes a number key by key, with or without the country', () => {
  // The last one has a digit too many, which is dropped. The caret ends at 13: eleven digits and
  // two spaces.
  for (const keys of ['09123456789', '+989123456789', '00989123456789', '9123456789', '۰۹۱۲۳۴۵۶۷۸۹۹']) {
    expect(type(keys)).toEqual({ digits: '09123456789', display: '۰۹۱۲ ۳۴۵ ۶۷۸۹', caret: 13 });
  }
});

test('deleting a space in the mobile field deletes the digit beside it', () => {
  // The space after ۰۹۱۲ is gone but the digits are unchanged, so the 2 before the caret goes as
  // well; forward, it is the 3 behind it.
  expect(editMobileInput('۰۹۱۲۳۴۵', 4, '0912345', 'backward')).toEqual({
    digits: '091345',
    display: '۰۹۱۳ ۴۵',
    caret: 3,
  });
  expect(editMobileInput('۰۹۱۲۳۴۵', 4, '0912345', 'forward').digits).toBe('091245');
});

test('says what is wrong with a mobile number only when it is time', () => {
  expect(isValidMobile('091234567890')).toBe(false);
  expect(formatMobile('0912')).toBe('۰۹۱۲');
  expect(mobileValidationMessage('12', 'typing')).not.toBe('');
  // This can still become a valid number, so nothing is said until the field is left; 12 cannot.
  expect(mobileValidationMessage('0912', 'typing')).toBe('');
  expect(mobileValidationMessage('0912', 'left')).not.toBe('');
  expect(mobileValidationMessage('', 'left')).toBe('');
  expect(mobileValidationMessage('', 'submitted')).not.toBe('');
});
