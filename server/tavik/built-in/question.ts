import { NO_SUBJECT } from '#contract/rules/activity';
import { subjectTable } from '../../study/subject-table';
import type { StudyFacts } from '../study-facts';
import { fromLatinLetters } from './latin-letters';
import { daysPlanned, daysUntilNamed } from './question-day';
import { type KindOfQuestion, likelyKinds, type QuestionKind } from './question-kind';
import { fold, holds, nameIn } from './spoken-text';
import { readStudyQuestion, type StudyQuestion } from './study-question';
import { withoutTypingErrors } from './typing-errors';

export interface Question {
  folded: string;
  /** What may be wanted, the likeliest first. */
  kinds: KindOfQuestion[];
  /** Those that it names, in its order. */
  subjects: string[];
  subject: string | null;
  /** Until the exam that it speaks of; null where it names no day. */
  inDays: number | null;
  /** For so many days a plan is wished for; null where it says none. */
  planDays: number | null;
  /** It says that the subject was left alone for days. */
  isLeft: boolean;
  /** Its parts, if it asks about past study. */
  study: StudyQuestion;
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
  ['گسسته', 'ریاضیات گسسته'],
  ['مطالعات', 'مطالعات اجتماعی'],
  ['جغرافی', 'جغرافیا'],
  ['فارسی', 'ادبیات فارسی'],
  ['زبان فارسی', 'ادبیات فارسی'],
  ['علوم و فنون', 'علوم و فنون ادبی'],
  ['علوم فنون', 'علوم و فنون ادبی'],
  ...['هندسه', 'حسابان', 'علوم', 'املا', 'انشا', 'نگارش', 'قرآن'].map((name): [string, string] => [
    name,
    name,
  ]),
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

export function readQuestion(text: string, { subjects: studied, today }: StudyFacts): Question {
  const typed = fold(text);
  const folded = withoutTypingErrors(fold(fromLatinLetters(text.toLowerCase())));
  const own = studied.map(({ subjectName }) => subjectName);
  // Here a name means the subject, whatever else it may mean.
  const named = left.exec(typed)?.[1];
  const leftSubject = named && own.find(name => fold(name) === named);
  const [asTyped, corrected] = [typed, folded].map(each => findSubjects(each.replace(dateOfExam, ''), own));
  const subjects = leftSubject ? [leftSubject] : asTyped!.length ? asTyped! : corrected!;
  return {
    folded,
    kinds: likelyKinds(text),
    subjects,
    subject: subjects[0] ?? null,
    inDays: daysUntilNamed(folded, today),
    planDays: daysPlanned(folded),
    isLeft: Boolean(leftSubject) && !/(?:^| )چند/.test(folded),
    study: readStudyQuestion(folded, today),
  };
}

/** In words: a longer question says all that it means. */
const SHORT = 4;
const isRest = ({ folded }: Question) => /^(?:\S+ ?){1,2}$|(?:^| )(?:چی|چطور)$/.test(folded);

const namesExam = holds('امتحان', 'آزمون', 'کوییز', 'کنکور');

const takesSubject = new Set<QuestionKind>(['subject', 'plan', 'exam-days', 'order-exam', 'mistakes']);
/** To what was spoken of before. */
const refersBack = /(?:^| )(?:\S+ترینش|عوضش|پاکش|درستش|واسش|براش|بهش|ازش|توش|اونو?)(?: |$)/;
const goesOn = new Set<QuestionKind>(['what-now', 'plan', 'order-exam', 'mistakes']);

/** "دیروز چی؟" asks for yesterday what the question before it has asked for another day. */
export function continued(earlier: Question, question: Question, today: string): Question | null {
  const { folded, subjects, subject, study } = question;
  if (folded.split(' ').length > SHORT) return null;
  // The day of the exam that was spoken of: "سه روز دیگه"
  const inDays = daysUntilNamed(`امتحان ${folded}`, today);
  const [{ kind }] = earlier.kinds as [KindOfQuestion];
  const [asked] = question.kinds as [KindOfQuestion];
  // "شیمی", when the coach was just asked for an exam
  if (subject && takesSubject.has(kind) && !folded.includes(' ')) return { ...earlier, subjects, subject };
  // "چقدر واسش خوندم", "بدترینش چی", "چجوری عوضش کنم"
  if (refersBack.test(folded) && !subject && kind !== 'past-study') {
    const rest = { subjects: earlier.subjects, subject: earlier.subject };
    const isWhole = asked.share >= 0.4;
    return isWhole ? { ...question, ...rest, folded: `${folded} ${earlier.folded}` } : earlier;
  }
  // "از کجا شروع کنم", when a subject was just spoken of
  if (!subject && earlier.subject && takesSubject.has(kind) && goesOn.has(asked.kind)) {
    const next = { ...question, subjects: earlier.subjects, subject: earlier.subject };
    return asked.kind === 'what-now' ? { ...next, kinds: [{ ...asked, kind: 'subject' }] } : next;
  }
  if (kind !== 'past-study') {
    return inDays !== null && !namesExam(folded) && namesExam(earlier.folded) ? { ...earlier, inDays } : null;
  }
  if (/^چقدر (?:بیشتر|کمتر|بهتر|بدتر)$/.test(folded)) return earlier;
  if (/(?:^| )چند ?تا ?ش /.test(folded)) return { ...earlier, study: { ...earlier.study, measure: 'share' } };
  if (!isRest(question) || !(study.spans.length || subject)) return null;
  return {
    ...question,
    kinds: earlier.kinds,
    ...(subject ? { subjects, subject } : { subjects: earlier.subjects, subject: earlier.subject }),
    study: { ...earlier.study, isCompared: false, ...(study.spans.length && { spans: study.spans }) },
  };
}
