/*
 * Checks the order of the groups, the trimming of category names, and that subjects keep their
 * given order within a group.
 */
import { expect, test } from 'vitest';
import type { Subject } from '#contract/subjects';
import { groupSubjects } from './subject-groups';

// A blank category falls under «سایر», and «فناوری», which has no fixed place, comes after it.
test('groups subjects by category, in an order of its own', () => {
  const subjects = [
    ['رباتیک', 'فناوری'],
    ['آشپزی', ' '],
    ['فیزیک', 'علوم پایه'],
    ['عربی', ' دروس عمومی'],
    ['شیمی', 'علوم پایه'],
  ].map(([name, category]) => ({ name, category }) as Subject);
  expect(
    groupSubjects(subjects).map(({ category, items }) => [category, items.map(({ name }) => name)]),
  ).toEqual([
    ['دروس عمومی', ['عربی']],
    ['علوم پایه', ['فیزیک', 'شیمی']],
    ['سایر', ['آشپزی']],
    ['فناوری', ['رباتیک']],
  ]);
});
