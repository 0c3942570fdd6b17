/*
 * Pins the order in which a subject finds its picture: English name, Persian name, category, then
 * the open book. Names are trimmed and English ones lowercased.
 */
import { expect, it } from 'vitest';
import { activityTypeLabel } from './activity-types';
import { subjectGlyph } from './subject-glyph';
import { pictures, SUBJECT_GLYPHS } from './subject-glyphs';

it.each([
  [{ nameEn: ' Physics ', category: 'هنر' }, pictures.atom],
  [{ nameEn: 'pottery', name: ' برنامه‌ریزی ' }, SUBJECT_GLYPHS['planning']],
  [{ name: 'تست‌زنی' }, pictures.target],
  [{ name: 'تست زنی' }, pictures.openBook],
  [{ name: 'سفال', category: 'هنر' }, pictures.palette],
  [{ name: 'سفال', category: 'سایر' }, pictures.openBook],
  [{ nameEn: 'constructor', name: 'toString' }, pictures.openBook],
])('%o has a picture', (subject, picture) => expect(subjectGlyph(subject)).toBe(picture));

// 'Summary' and 'toString' get an empty label, so ids match by exact case and inherited object
// keys don't count.
it('names the kinds of study it knows', () => {
  expect(['summary', 'Summary', 'toString', null].map(activityTypeLabel)).toEqual(['جمع‌بندی', '', '', '']);
});
