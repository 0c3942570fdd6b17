import type { Subject } from '#contract/subjects';
import type { Query } from '../core/database';
import { subjectTable } from './subject-table';

const COLORS = [
  '#2563eb',
  '#0d9488',
  '#c2410c',
  '#7c3aed',
  '#15803d',
  '#be123c',
  '#0369a1',
  '#b45309',
  '#a21caf',
  '#4d7c0f',
  '#4338ca',
  '#0e7490',
];
const ICON = '◆'; // the pen dot, as everywhere for study

const systemSubjects: Subject[] = Object.entries(subjectTable).flatMap(([category, names]) =>
  names.map(([nameEn, name], i) => ({
    id: nameEn.replace(/\W+/g, '-'),
    name,
    nameEn,
    category,
    color: COLORS[i % COLORS.length]!,
    icon: ICON,
  })),
);
const systemColors = new Map(systemSubjects.map(({ name, color }) => [name, color]));
const byId = new Map(systemSubjects.map(subject => [subject.id, subject]));

export const findSubject = (id = ''): Subject | undefined => byId.get(id);

/** A subject that the student has added gets its colour from its name, and so always the same. */
export function subjectColor(name: string): string {
  const sum = [...name].reduce((hash, letter) => (hash * 31 + letter.codePointAt(0)!) % 9973, 0);
  return systemColors.get(name) ?? COLORS[sum % COLORS.length]!;
}

/** A name that a student has added is its own id. */
export const subjectIdOf = (name: string) =>
  systemSubjects.find(subject => subject.name === name)?.id ?? name;

/** All that the app offers and, unless `systemOnly`, the names that the student has added. */
export async function listSubjects(sql: Query, userId: string, systemOnly: boolean): Promise<Subject[]> {
  if (systemOnly) return systemSubjects;
  const added = await sql<{ name: string }[]>`
    select subject_name as name from study.activities
    where user_id = ${userId} and subject_name is not null
      and subject_name <> all (${systemSubjects.map(({ name }) => name)})
    group by subject_name order by max(started_at) desc limit 100`;
  const own = added.map(({ name }) => ({
    id: name,
    name,
    category: 'دلخواه',
    color: subjectColor(name),
    icon: ICON,
  }));
  return [...systemSubjects, ...own];
}
