/*
 * Checks which subjects a typed name finds and when it counts as new.
 */
import { expect, test } from 'vitest';
import type { Subject } from '#contract/subjects';
import { searchSubjects } from './subject-search';

const subjects = [
  { name: 'زیست‌شناسی', nameEn: 'Biology' },
  { name: 'زبان انگلیسی', nameEn: 'English' },
] as Subject[];

// Half-spaces, spaces and Arabic letter forms make no difference. «english» finds its subject yet
// counts as new, since only the Persian name is compared for that; an empty search finds all and
// offers nothing.
test.each([
  ['زیست‌شناسی', ['زیست‌شناسی'], false],
  ['زیست شناسی', ['زیست‌شناسی'], false],
  ['زيستشناسي', ['زیست‌شناسی'], false],
  ['زبان‌انگلیسی', ['زبان انگلیسی'], false],
  ['english', ['زبان انگلیسی'], true],
  ['زیست', ['زیست‌شناسی'], true],
  ['نجوم', [], true],
  ['', ['زیست‌شناسی', 'زبان انگلیسی'], false],
])('finds the subject meant by «%s», and offers to add only a new name', (typed, names, isNewName) => {
  const search = searchSubjects(subjects, typed);
  expect([search.found.map(({ name }) => name), search.isNewName]).toEqual([names, isNewName]);
});
