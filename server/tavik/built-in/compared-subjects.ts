import { NO_SUBJECT } from '#contract/rules/activity';
import type { SubjectProgress } from '../../study/progress';
import { daysBetween } from './words';

/** Fewer tests say nothing about a subject. */
export const ENOUGH_TESTS = 10;
/** After so many days without it, a subject is neglected. */
export const NEGLECTED_DAYS = 4;

interface Subjects {
  subjects: readonly SubjectProgress[];
}

export const named = ({ subjects }: Subjects) =>
  subjects.filter(({ subjectName }) => subjectName !== NO_SUBJECT);

/** Of the tests that were solved. */
export const share = ({ tests, correctTests }: Pick<SubjectProgress, 'tests' | 'correctTests'>) =>
  correctTests / tests;

/** Those with enough tests to compare, the weakest first. */
export const testedSubjects = (facts: Subjects) =>
  named(facts)
    .filter(({ tests }) => tests >= ENOUGH_TESTS)
    .sort((one, other) => share(one) - share(other));

export const isWeak = (subject: SubjectProgress) => share(subject) < 0.6;

/** Those that were studied before and have waited for days, the longest first. */
export const neglectedSubjects = (facts: Subjects & { today: string }) =>
  named(facts)
    .map(({ subjectName, lastDay }) => ({ name: subjectName, days: daysBetween(lastDay, facts.today) }))
    .filter(({ days }) => days >= NEGLECTED_DAYS)
    .sort((one, other) => other.days - one.days);
