/*
 * Checks the written question banks together for mistakes that the types can't catch, such as a
 * repeated question or choice.
 */
import { expect, test } from 'vitest';
import { arabicBank } from './arabic';
import { biology } from './biology';
import { englishBank } from './english';
import { geology } from './geology';
import { literature } from './literature';
import { religion } from './religion';
import { science } from './science';

// Texts have to differ across all banks, not just within one. The text is passed to `expect` as
// its message, so that a failure names the question.
test('each question is asked once, has four different choices and says why', () => {
  const banks = [arabicBank, biology, englishBank, geology, literature, religion, science];
  const questions = banks.flat().flatMap(each => each.questions);
  expect(new Set(questions.map(({ text }) => text)).size).toBe(questions.length);
  for (const { text, answer, wrong, explanation } of questions) {
    expect(new Set([answer, ...wrong]).size, text).toBe(4);
    // One Persian letter is enough, so an explanation may quote English or Arabic, but not consist
    // of English alone.
    expect(explanation, text).toMatch(/[آ-ی]/);
  }
});
