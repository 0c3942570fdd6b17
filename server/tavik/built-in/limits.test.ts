/*
 * Tests careFor by whether its text contains the condolence word; the second table holds near
 * misses such as lost jobs, the noun for a man, and a reported wish.
 */
import { expect, test } from 'vitest';
import { careFor } from './limits';

test.each([
  ...['دوستم مرد', 'مادربزرگم هفته پیش فوت کرد', 'مادرمو از دست دادم', 'چهلم پدربزرگمه', 'گربم مرد 😔'],
  'دوست صمیمیم تصادف کرد و مرد چطوری درس بخونم',
])('hears of a death in "%s"', message => {
  expect(careFor(message)).toContain('تسلیت');
});

test.each([
  ...['انگیزم مرد', 'احساس تنهایی میکنم', 'بابام نمیذاره برم فوتبال', 'بابام کارشو از دست داده'],
  ...['بابام گفت مرد که گریه نمیکنه', 'مامانم میگه کاش مرده بودی'],
])('hears of none in "%s"', message => {
  expect(careFor(message)).not.toContain('تسلیت');
});
