/*
 * Table-driven checks of the small pure functions behind the sign-in forms, both those in the
 * shared contract and those of these pages. Nothing is rendered or sent, so inputs and expected
 * results stand side by side.
 */
import { expect, it } from 'vitest';
import { isPasswordValid, passwordRules, validateName } from '#contract/rules/credentials';
import { extractOtp } from './code/one-time-code';
import { formatCountdown, secondsLeft } from './code/resend-wait';
import { hasPersianScript, passwordStrength } from './form/password-strength';

// Six digits standing alone win over longer or shorter runs before them, so the eight of 09123456
// are skipped. Without such a run all digits are joined and cut to six: 1234567 gives 123456.
it.each([
  ['کد تأیید شما: ۱۲۳۴۵۶\n@ketavo.app #123456', '123456'],
  ['12 34 56', '123456'],
  ['٦٥٤٣٢١', '654321'],
  ['1234567', '123456'],
  ['سفارش 12345 کد 654321', '654321'],
  ['09123456 سپس 654321', '654321'],
  ['12a', '12'],
  ['سلام', ''],
  [undefined, ''],
])('finds in %j the code %j', (text, code) => {
  expect(extractOtp(text)).toBe(code);
});

// Strength and validity are separate: abcd1! reaches 3 with only six characters, yet fails the
// length rule.
it.each([
  ['', 0, [false, false, false]],
  ['a', 1, [false, true, false]],
  ['abcdefgh1', 3, [true, true, true]],
  ['abcdefghijkl1', 4, [true, true, true]],
  ['abcd1!', 3, [false, true, true]],
  ['۱۲۳۴۵۶۷۸', 2, [true, false, false]],
  ['correct horse', 3, [true, true, false]],
])('a password %j has strength %i', (password, strength, fulfilled) => {
  expect(passwordStrength(password)).toBe(strength);
  expect(passwordRules(password).map(({ ok }) => ok)).toEqual(fulfilled);
  expect(isPasswordValid(password)).toBe(!fulfilled.includes(false));
});

it('notices the Persian keyboard by its letters, digits and marks', () => {
  expect(['رمز', '۱', '؟', 'abc 1!', '\u200c'].map(hasPersianScript)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});

it.each([
  ['  ', 'نام را وارد کنید.'],
  [' ع ', 'نام باید حداقل ۲ حرف باشد.'],
  ['علی\u200cرضا', ''],
  ["O'Neil-Smith Jr.", ''],
  ['علی ۲', 'نام فقط باید حرف داشته باشد.'],
  ['ب'.repeat(51), 'نام نباید بیشتر از ۵۰ حرف باشد.'],
])('says about the name %j: %s', (name, message) => {
  expect(validateName(name, 'نام', true)).toBe(message);
});

// Parts of a second round up: 59,001 ms still shows a full minute.
it('counts down in whole seconds', () => {
  expect([60_000, 59_001, 4_500, 0, -5].map(left => formatCountdown(secondsLeft(left, 0)))).toEqual([
    '۱:۰۰',
    '۱:۰۰',
    '۰:۰۵',
    '۰:۰۰',
    '۰:۰۰',
  ]);
});
