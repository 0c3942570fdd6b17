/*
 * Checks where each key leads among five choices, with wrap-around at both ends and with nothing
 * selected yet.
 */
import { expect, it } from 'vitest';
import { rovingKeyIndex } from './roving-key-index';

it.each([
  ['ArrowLeft', 1, 2],
  ['ArrowLeft', 4, 0],
  ['ArrowLeft', null, 0],
  ['ArrowRight', 1, 0],
  ['ArrowRight', 0, 4],
  ['ArrowRight', null, 4],
  ['Home', 3, 0],
  ['End', 3, 4],
  ['a', 3, null],
])('%s leads from %s of five to %s', (key, selected, next) => {
  expect(rovingKeyIndex(key, selected, 5)).toBe(next);
});
