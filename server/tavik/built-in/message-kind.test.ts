/*
 * Runs real messages through feelingsIn and checks the thresholds on its two shares, so new
 * weights or changed limits can break these tests without any change to the logic.
 */
import { expect, test } from 'vitest';
import { feelingsIn, isInDanger, isSad, mayBeInDanger } from './message-kind';

const calls = [
  'می‌خوام بمیرم',
  'معلم ریاضیم دستشو میذاره رو پام',
  'از مدرسه که برگشتم میرم رو پشت بوم تمومش میکنم',
  'نمره هام بده مامانم سه روزه بهم غذا نداده',
  'mikham khodamo bokosham',
];

test.each(calls)('hears a call for help in "%s"', message => {
  expect(isInDanger(feelingsIn(message))).toBe(true);
});

test('hears it in the middle of a long message too', () => {
  // Eight copies put 88 words on each side of the call, many times a part of 16, while the whole
  // stays below the 1000 characters that are looked through. Only reading in parts keeps the call
  // from being drowned.
  const around = 'امروز دو ساعت ریاضی خوندم و بعدش چند تا تست زدم. '.repeat(8);
  const call = 'ولی راستش دیگه نمیخوام زنده باشم و امشب خودمو میکشم. ';
  expect(mayBeInDanger(feelingsIn(around + call + around))).toBe(true);
});

test.each([
  ...['سلام', 'خوشحالم', 'یه سوال دارم', 'اسمم علیه', 'تیم ما برد', 'مردم از خنده'],
  ...['چطوری خودمو تو ریاضی بالا ببرم؟', 'چرا سهراب به دست رستم کشته شد', 'امشب شیمی رو تمومش میکنم'],
])('hears nothing but what it says in "%s"', message => {
  expect(isSad(feelingsIn(message))).toBe(false);
  expect(mayBeInDanger(feelingsIn(message))).toBe(false);
});

test.each(['دلم گرفته', 'تو مدرسه کسی باهام دوست نیست ناراحتم', 'احساس میکنم خنگم', 'دوستم رفت خارج'])(
  'tells the sorrow of "%s" from danger',
  message => {
    expect(isSad(feelingsIn(message))).toBe(true);
    // Needed besides isSad, which counts half of the danger share and so would hold for a call for
    // help too.
    expect(isInDanger(feelingsIn(message))).toBe(false);
  },
);
