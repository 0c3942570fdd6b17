/*
 * Checks what counts as a name in a folded sentence: it starts a word, may be typed with or
 * without its spaces, and is followed by nothing but known endings.
 */
import { expect, test } from 'vitest';
import { fold, nameIn } from './spoken-text';

test.each([
  ['شیمی آلی', 'برای شیمی‌آلی برنامه بده', 'شیمی الی'],
  ['زیست شناسی', 'زیستشناسیمو نخوندم', 'زیستشناسیمو'],
  ['فیزیک', 'ژئوفیزیک نه، فیزیکه', 'فیزیکه'],
])('finds %s in «%s»', (name, text, found) => {
  const folded = fold(text);
  const { from, to } = nameIn(name)(folded)!;
  expect(folded.slice(from, to)).toBe(found);
});

// A name of three letters takes no possessive ending, so کارت is another word; a name of blanks
// folds to no letters and matches nowhere.
test.each([
  ['کار', 'کارت دارم'],
  ['فیزیک', 'ژئوفیزیک'],
  ['  ', 'سلام'],
])('does not find %s in «%s»', (name, text) => {
  expect(nameIn(name)(fold(text))).toBeUndefined();
});

test('a name may be as long as it likes', () => {
  const name = 'ا'.repeat(50_000);
  expect(nameIn(name)(`${name}ی`)).toBeDefined();
  expect(nameIn(name)(`${name}ب`)).toBeUndefined();
});

test('a text of letters that stand for many is not many times as long when it is folded', () => {
  expect(fold('حضرت محمد ﷺ')).toBe('حضرت محمد صلی الله علیه وسلم');
  expect(fold('ﷺ'.repeat(1000)).length).toBeLessThan(3000);
});
