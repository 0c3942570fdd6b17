import { NO_SUBJECT } from '#contract/rules/activity';
import { subjectTable } from '../../study/subject-table';
import type { StudyFacts } from '../study-facts';
import { classifierFrom, type Guess } from './classifier';
import { kindOf, ofKind, questionWords, shareOf } from './labels';
import { fromLatinLetters } from './latin-letters';
import { feelingsIn, isMostlySad } from './message-kind';
import {
  busyWeekdays,
  dayPlanned,
  daysPlanned,
  daysUntilNamed,
  minutesLeft,
  paceOf,
  timeOfDay,
} from './question-day';
import { schoolSubjects, subjectsAtSchool } from './school-subjects';
import { findSpans, type Span } from './spans';
import { fold, nameIn } from './spoken-text';

export interface Question {
  folded: string;
  /** With its question mark. */
  words: readonly string[];
  /** Without the subjects that it names. */
  rest: string;
  /** What is wanted. */
  label: string;
  /** What may be wanted, the likeliest first. */
  guesses: readonly Guess[];
  /** Those that it names, in its order. */
  subjects: string[];
  subject: string | null;
  /** Until the exam that it speaks of; null where it names no day. */
  inDays: number | null;
  /** That it leaves for study. */
  minutes: number | null;
  /** For so many days a plan is wished for; null where it says none. */
  planDays: number | null;
  /** The only day of the plan that is wanted, counted from today; null where it names none. */
  planDay: number | null;
  /** Weekdays, from Sunday on, on which there is no time for study. */
  busy: number[];
  /** When on those days; null where it says nothing. */
  timeOfDay: string | null;
  /** How long the days of a plan shall be, as a share of the usual time. */
  pace: number;
  /** It says that the subject was left alone for days. */
  isLeft: boolean;
  /** The days of the past that it names, in its order. */
  spans: Span[];
  /** Subjects that a plan shall have besides what it would have anyway. */
  besides?: string[];
  /** Subjects that a plan shall not have. */
  without?: string[];
  /** Of a plan, only these weekdays, from Sunday on. */
  onlyOn?: number[];
  /** That of the plan that it changes. */
  before?: Question;
  /** Of a plan, only how long its days are. */
  isTimeOnly?: boolean;
  /** What the coach's answer to it was about. */
  subjectOfAnswer?: string | null;
  /** It goes on from a question about own figures, so that little needs to be said. */
  isAskedOn?: boolean;
  /** It was answered already. What may be said to what is asked about that, the most fitting first. */
  secondWords?: string[];
  /** The answer before was of no use. */
  isRefused?: boolean;
  /** Which of the coach's suggestions is wanted, counted as for `at`; all where it says none. */
  suggestion?: number;
}

export type Answer = (question: Question, facts: StudyFacts) => string | Promise<string>;

/** What students call a subject for short. */
const shortNames: [string, string][] = [
  ['زیست', 'زیست‌شناسی'],
  ['ادبیات', 'ادبیات فارسی'],
  ['زبان', 'زبان انگلیسی'],
  ['انگلیسی', 'زبان انگلیسی'],
  ['دینی', 'معارف اسلامی'],
  ['دین و زندگی', 'معارف اسلامی'],
  ['ریاضیات', 'ریاضی'],
  ['گسسته', 'ریاضیات گسسته'],
  ['مطالعات', 'مطالعات اجتماعی'],
  ['جغرافی', 'جغرافیا'],
  ['فارسی', 'ادبیات فارسی'],
  ['زبان فارسی', 'ادبیات فارسی'],
  ['علوم و فنون', 'علوم و فنون ادبی'],
  ['علوم فنون', 'علوم و فنون ادبی'],
  ...['علوم', 'املا', 'انشا', 'نگارش'].map((name): [string, string] => [name, name]),
];

const namesOf = (...groups: string[]) =>
  groups.flatMap(group => subjectTable[group]!.map(([, name]) => name));
/** Ways to study and aims of it, which hold many subjects. */
const general = new Set([NO_SUBJECT, ...namesOf('آمادگی آزمون', 'فعالیت‌های آزاد')]);
export const isSubject = (name: string) => !general.has(name);

/** They mean a subject only as the object of a verb: "مدیریت چند ساعت خوندم", but not "آمار این هفته" */
const ambiguous = new Set([
  ...['آمار', 'شبکه', 'حقوق', 'احتمال', 'مدیریت', 'طراحی', 'فروش'],
  ...namesOf('مهارت‌های فردی', 'سلامت', 'علوم پزشکی'),
]);
const isNamed = (name: string) => isSubject(name) && !ambiguous.has(name);
const isStudied = /^(?: (?:و \S+|رو|را|چقدر|چند \S+|کی|اصلا|هم))* ن?خوند/;

const named = (names: [string, string][]) => names.map(([words, name]) => ({ name, find: nameIn(words) }));
const known = named([
  ...[...new Set([...namesOf(...Object.keys(subjectTable)), ...schoolSubjects])]
    .filter(isSubject)
    .map((name): [string, string] => [name, name]),
  ...shortNames,
]);

/** "امتحان تاریخ" is one in history, "تاریخ امتحان" its date. */
const dateOfExam = /تاریخ(?= (?:امتحان|ازمون|کنکور|کوییز))|(?<=(?:^| )(?:با|چه) )تاریخ/g;
const left = /(?:^| )(?:روز|هفته|ماه|مدتی?) ?(?:ه|ست|است|هست)? (?:که )?(.{1,100}?) (?:رو |را )?نخوند/;

/** Where a text names subjects. The longest name wins: that of a subject may be part of another's. */
function placesOfSubjects(folded: string, own: readonly string[]) {
  const names = [...named(own.filter(isSubject).map(name => [name, name])), ...known];
  const found = names.flatMap(({ name, find }) => {
    const place = find(folded);
    return place && (isNamed(name) || isStudied.test(folded.slice(place.to))) ? [{ name, ...place }] : [];
  });
  const longest = found.sort((one, other) => other.to - other.from - (one.to - one.from));
  const chosen: typeof found = [];
  for (const each of longest) {
    if (chosen.every(({ from, to }) => each.to <= from || each.from >= to)) chosen.push(each);
  }
  return chosen.sort((one, other) => one.from - other.from);
}

/** The subjects that a text names. */
export function findSubjects(folded: string, own: readonly string[]): string[] {
  // A student who studies "فیزیک ۲" may ask for "فیزیک".
  const asStudied = (name: string) =>
    own.includes(name) ? name : (own.find(each => isNamed(each) && nameIn(name)(fold(each))) ?? name);
  return [...new Set(placesOfSubjects(folded, own).map(({ name }) => asStudied(name)))];
}

const withoutSubjects = (folded: string, own: readonly string[]) =>
  placesOfSubjects(folded, own).reduceRight(
    (rest, { from, to }) => `${rest.slice(0, from)}${rest.slice(to)}`,
    folded,
  );

/** A kind that is less likely is no more than a guess. */
const LIKELY = 0.2;
/** How likely its kind is. */
export const likelihoodOf = ({ label, guesses }: Question) => shareOf(ofKind(kindOf(label), guesses));
export const isLikely = (question: Question) => likelihoodOf(question) >= LIKELY;

export const guessesOf = (text: string) => classify(questionWords(text));
const classify = classifierFrom('./questions.weights');

/** "۳۰ تا سوال بود ۱۸ تا درست ۶ تا غلط" */
const countsTests = /(?=.*(?:سوال|تست|از \d)).*\d\D.*\d (?:تا )?(?:درست|غلط)/;

/** Whoever is sad isn't asking for what is said to these. */
const comfortless = new Set(['sorrow', 'motivation', 'complaint', 'greeting', 'unrelated']);

function readGuesses(text: string, folded: string): readonly Guess[] {
  if (countsTests.test(folded)) return [{ label: 'advice percentage-of-tests', share: 1 }];
  const guesses = guessesOf(text);
  return comfortless.has(kindOf(guesses[0]!.label)) && isMostlySad(feelingsIn(folded))
    ? [{ label: 'sorrow', share: 1 }, ...guesses]
    : guesses;
}

export function readQuestion(text: string, facts: StudyFacts): Question {
  const { subjects: studied, today } = facts;
  const typed = fold(text);
  const written = fromLatinLetters(text.toLowerCase());
  const folded = fold(written);
  const own = [...studied.map(({ subjectName }) => subjectName), ...subjectsAtSchool(facts)];
  // Here a name means the subject, whatever else it may mean.
  const named = left.exec(typed)?.[1];
  const leftSubject = named && own.find(name => fold(name) === named);
  const [asTyped, corrected] = [typed, folded].map(each => findSubjects(each.replace(dateOfExam, ''), own));
  const guesses = readGuesses(text, folded);
  const subjects = leftSubject ? [leftSubject] : asTyped!.length ? asTyped! : corrected!;
  return {
    folded,
    words: questionWords(written),
    rest: withoutSubjects(folded, own),
    label: guesses[0]!.label,
    guesses,
    subjects,
    subject: subjects[0] ?? null,
    inDays: daysUntilNamed(folded, today),
    minutes: minutesLeft(folded),
    planDays: daysPlanned(folded),
    planDay: dayPlanned(folded, today),
    busy: busyWeekdays(folded, today),
    timeOfDay: timeOfDay(folded),
    pace: paceOf(folded),
    isLeft: Boolean(leftSubject) && !/(?:^| )چند/.test(folded),
    spans: findSpans(folded, today),
  };
}
