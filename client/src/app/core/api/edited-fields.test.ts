/*
 * Checks that an edited field stays reported after it is changed back.
 */
import { expect, test } from 'vitest';
import { editedFields } from './edited-fields';

test('what was edited stays so when it is edited back, as the server may have the first try', () => {
  const before = { title: 'حد', notes: null, at: new Date(0) };
  expect(editedFields(before, { title: 'حد', at: new Date(0) })).toEqual([]);
  expect(editedFields(before, { ...before, notes: 'فصل ۲' })).toEqual(['notes']);
  // Nothing differs here, but the same `before` object still remembers `notes`.
  expect(editedFields(before, before)).toEqual(['notes']);
});
