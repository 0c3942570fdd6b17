import { NO_SUBJECT } from '#contract/rules/activity';
import { subjectTable } from '../../study/subject-table';
import type { StudyFacts } from '../study-facts';
import { daysUntilNamed } from './question-day';
import { fold, holds, nameIn } from './spoken-text';
import { findSpans } from './spans';
import { readStudyQuestion, type StudyQuestion } from './study-question';

export interface Question {
  folded: string;
  /** It has a question mark. */
  isQuestion: boolean;
  /** Those that it names, in its order. */
  subjects: string[];
  subject: string | null;
  /** Until the exam that it speaks of; null where it names no day. */
  inDays: number | null;
  /** It says that the subject was left alone for days. */
  isLeft: boolean;
  /** Null where it asks for something else than past study. */
  study: StudyQuestion | null;
}

/** Tells whether a question holds one of the phrases. */
export function asks(...phrases: string[]): (question: Question) => boolean {
  const isHeld = holds(...phrases);
  return ({ folded }) => isHeld(folded);
}

/** What students call a subject for short. */
const shortNames: [string, string][] = [
  ['زیست', 'زیست‌شناسی'],
  ['ادبیات', 'ادبیات فارسی'],
  ['زبان', 'زبان انگلیسی'],
  ['انگلیسی', 'زبان انگلیسی'],
  ['دینی', 'معارف اسلامی'],
  ['ریاضیات', 'ریاضی'],
];

const namesOf = (...groups: string[]) =>
  groups.flatMap(group => subjectTable[group]!.map(([, name]) => name));
/** Ways to study and aims of it, which hold many subjects. */
const general = new Set([NO_SUBJECT, ...namesOf('آمادگی آزمون', 'فعالیت‌های آزاد')]);
export const isSubject = (name: string) => !general.has(name);

/** They mostly mean something else in a question about one's study. */
const ambiguous = new Set([
  ...['آمار', 'منطق', 'شبکه', 'حقوق', 'احتمال', 'مدیریت', 'طراحی', 'فروش'],
  ...namesOf('مهارت‌های فردی', 'سلامت'),
]);
const isNamed = (name: string) => isSubject(name) && !ambiguous.has(name);

const named = (names: [string, string][]) => names.map(([words, name]) => ({ name, find: nameIn(words) }));
const known = named([
  ...namesOf(...Object.keys(subjectTable))
    .filter(isNamed)
    .map((name): [string, string] => [name, name]),
  ...shortNames,
]);

/** "امتحان تاریخ" is one in history, "تاریخ امتحان" its date. */
const dateOfExam = /تاریخ(?= (?:امتحان|ازمون|کنکور|کوییز))/g;
const left = /(?:^| )(?:روز|هفته|ماه|مدتی?) ?(?:ه|ست|است|هست)? (?:که )?(.{1,100}?) (?:رو |را )?نخوند/;

/** The subjects that a text names. The longest name wins: that of a subject may be part of another's. */
export function findSubjects(folded: string, own: readonly string[]): string[] {
  const names = [...named(own.filter(isNamed).map(name => [name, name])), ...known];
  const found = names.flatMap(({ name, find }) => {
    const place = find(folded);
    return place ? [{ name, ...place }] : [];
  });
  const longest = found.sort((one, other) => other.to - other.from - (one.to - one.from));
  const chosen: typeof found = [];
  for (const each of longest) {
    if (chosen.every(({ from, to }) => each.to <= from || each.from >= to)) chosen.push(each);
  }
  // A student who studies "فیزیک ۲" may ask for "فیزیک".
  const asStudied = (name: string) =>
    own.includes(name) ? name : (own.find(each => isNamed(each) && nameIn(name)(fold(each))) ?? name);
  return [...new Set(chosen.sort((one, other) => one.from - other.from).map(({ name }) => asStudied(name)))];
}

const comparison = { kind: 'amount', measure: 'time', group: null, isCompared: true } as const;

export function readQuestion(text: string, { subjects: studied, today }: StudyFacts): Question {
  const folded = fold(text);
  const own = studied.map(({ subjectName }) => subjectName);
  // Here a name means the subject, whatever else it may mean.
  const named = left.exec(folded)?.[1];
  const leftSubject = named && own.find(name => fold(name) === named);
  const subjects = leftSubject ? [leftSubject] : findSubjects(folded.replace(dateOfExam, ''), own);
  const isQuestion = /[?؟]/.test(text);
  const study = readStudyQuestion(folded, isQuestion, today);
  const isCompared = subjects.length > 1 && /(?:^| )مقایسه/.test(folded);
  return {
    folded,
    isQuestion,
    subjects,
    subject: subjects[0] ?? null,
    inDays: daysUntilNamed(folded, today),
    isLeft: Boolean(leftSubject) && !/(?:^| )چند/.test(folded),
    study: study ?? (isCompared ? { ...comparison, spans: findSpans(folded, today) } : null),
  };
}

/** In words: a longer question says all that it means. */
const SHORT = 4;

const namesExam = holds('امتحان', 'آزمون', 'کوییز', 'کنکور');

/** "دیروز چی؟" asks for yesterday what the question before it has asked for another day. */
export function continued(earlier: Question, question: Question, today: string): Question | null {
  const { folded, subjects, subject } = question;
  // The day of the exam that was spoken of: "سه روز دیگه"
  const inDays = daysUntilNamed(`امتحان ${folded}`, today);
  if (!earlier.study && inDays !== null && namesExam(earlier.folded) && folded.split(' ').length <= SHORT) {
    return { ...earlier, inDays };
  }
  const spans = findSpans(folded, today);
  if (!earlier.study || folded.split(' ').length > SHORT || !(spans.length || subject)) return null;
  return {
    ...question,
    ...(subject ? { subjects, subject } : { subjects: earlier.subjects, subject: earlier.subject }),
    study: { ...earlier.study, isCompared: false, ...(spans.length && { spans }) },
  };
}
