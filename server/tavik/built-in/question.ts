import { searchableText } from '#contract/rules/persian-text';
import type { StudyFacts } from '../study-facts';
import { subjectTable } from '../../study/subject-table';

/**
 * However a student types it: with or without spaces, half-spaces and signs, in writing or as it is spoken.
 */
export function fold(text: string): string {
  return searchableText(text)
    .replace(/[^\p{L}\p{N}]/gu, '')
    .replace(/خوان/g, 'خون')
    .replace(/توان/g, 'تون')
    .replace(/کدام/g, 'کدوم')
    .replace(/امتحون/g, 'امتحان')
    .replace(/چهقدر|چقد(?!ر)/g, 'چقدر')
    .replace(/چهکار|چیکار/g, 'چکار')
    .replace(/هایم/g, 'هام');
}

/** Tells whether a folded question holds one of the phrases. A … in a phrase stands for a few other words. */
export function asks(...phrases: string[]): (question: Question) => boolean {
  const patterns = phrases.map(phrase => phrase.split('…').map(fold).join('.{0,24}'));
  const pattern = new RegExp(patterns.join('|'));
  return ({ folded }) => pattern.test(folded);
}

export interface Question {
  folded: string;
  /** The first subject that it names. */
  subject: string | null;
}

/** What students call a subject for short. */
const shortNames: [string, string][] = [
  ['زیست', 'زیست‌شناسی'],
  ['ادبیات', 'ادبیات فارسی'],
  ['زبان انگلیسی', 'زبان انگلیسی'],
  ['انگلیسی', 'زبان انگلیسی'],
  ['دینی', 'معارف اسلامی'],
  ['زمین شناسی', 'زمین‌شناسی'],
];
/** They also mean something else in a question about one's study. */
const ambiguous = new Set(['آمار', 'منطق', 'شبکه', 'حقوق', 'احتمال', 'مدیریت']);
const known = Object.values(subjectTable)
  .flat()
  .map(([, name]) => name)
  .filter(name => !ambiguous.has(name));

export function readQuestion(text: string, { subjects }: StudyFacts): Question {
  const folded = fold(text);
  const own = subjects.map(({ subjectName }) => subjectName);
  const names: [string, string][] = [
    ...[...own.filter(name => !ambiguous.has(name)), ...known].map((name): [string, string] => [name, name]),
    ...shortNames,
  ];
  // The longest name wins: that of a subject may be part of another's.
  const named = names
    .map(([words, name]) => ({ words: fold(words), name }))
    .filter(({ words }) => words.length > 2 && folded.includes(words))
    .sort((one, other) => other.words.length - one.words.length);
  return { folded, subject: named[0]?.name ?? null };
}
