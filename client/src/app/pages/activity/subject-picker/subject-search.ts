/*
 * Finds subjects whose Persian or English name contains the typed text, both sides brought to a
 * comparable form first.
 */
import { comparableName } from '#contract/rules/persian-text';
import type { Subject } from '#contract/subjects';

export interface SubjectSearch {
  found: Subject[];
  /** No subject has the name that was typed. */
  isNewName: boolean;
}

export function searchSubjects(subjects: readonly Subject[], typed: string): SubjectSearch {
  const sought = comparableName(typed);
  const found = subjects.filter(({ name, nameEn = '' }) =>
    [name, nameEn].some(text => comparableName(text).includes(sought)),
  );
  // Looking through found is enough, as a name equal to the sought text also contains it.
  return { found, isNewName: !!sought && !found.some(({ name }) => comparableName(name) === sought) };
}
