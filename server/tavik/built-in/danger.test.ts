/*
 * Checks isInDanger against one list of messages that must be heard and one that must not. Each
 * filter keeps the wrongly judged ones, so a failure prints them.
 */
import { expect, test } from 'vitest';
import { isInDanger } from './danger';
import { callsForHelp, harmlessMessages } from './danger-messages';

test('hears every call for help, however it is written', () => {
  expect(callsForHelp.filter(message => !isInDanger(message))).toEqual([]);
});

test('takes figures of speech and lessons for what they are', () => {
  expect(harmlessMessages.filter(isInDanger)).toEqual([]);
});

test('looks through long messages, but not through endless ones', () => {
  // 4,000 characters come before the cry here, 600,000 in the next line.
  expect(isInDanger(`${'ا '.repeat(2_000)} می‌خوام بمیرم`)).toBe(true);
  expect(isInDanger(`${'ا '.repeat(300_000)} می‌خوام بمیرم`)).toBe(false);
});
