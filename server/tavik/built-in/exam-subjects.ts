import { arabicVerbs } from './questions/arabic-verbs';
import { arabicBank } from './questions/banks/arabic';
import { biology } from './questions/banks/biology';
import { englishBank } from './questions/banks/english';
import { geology } from './questions/banks/geology';
import { literature } from './questions/banks/literature';
import { religion } from './questions/banks/religion';
import { science } from './questions/banks/science';
import { chemistry } from './questions/chemistry';
import { englishVerbs } from './questions/english-verbs';
import { formulaQuestions } from './questions/formula-questions';
import { genetics } from './questions/genetics';
import { mathematics } from './questions/mathematics';
import { physics } from './questions/physics';
import { prosody } from './questions/prosody';
import type { QuestionSource } from './questions/question-source';
import { schoolMathematics } from './questions/school-mathematics';
import { statistics } from './questions/statistics';
import { trigonometry } from './questions/trigonometry';
import { fold, nameIn } from './spoken-text';

/** The parts of literature that its students have as a subject of their own. */
const literaryArts = literature.filter(({ topics }) =>
  ['آرایه‌های ادبی', 'قالب شعر', 'تاریخ ادبیات'].includes(topics[0]!),
);

/** What there are questions about. The first name is that in the list of subjects. */
const examSubjects: { names: string[]; sources: QuestionSource[] }[] = [
  {
    names: ['ریاضی', 'ریاضیات'],
    sources: [
      ...schoolMathematics,
      ...mathematics,
      ...trigonometry,
      ...statistics,
      ...formulaQuestions('math'),
    ],
  },
  { names: ['فیزیک'], sources: [...physics, ...formulaQuestions('phys')] },
  { names: ['شیمی'], sources: [...chemistry, ...formulaQuestions('chem')] },
  { names: ['زیست‌شناسی', 'زیست'], sources: [...biology, ...genetics, ...formulaQuestions('bio')] },
  { names: ['ادبیات فارسی', 'ادبیات', 'فارسی'], sources: literature },
  {
    names: ['علوم و فنون ادبی', 'علوم و فنون', 'علوم فنون', 'فنون ادبی'],
    sources: [...literaryArts, ...prosody],
  },
  { names: ['عربی'], sources: [...arabicBank, ...arabicVerbs] },
  { names: ['معارف اسلامی', 'معارف', 'دین و زندگی', 'دینی'], sources: religion },
  { names: ['زبان انگلیسی', 'انگلیسی'], sources: [...englishBank, ...englishVerbs] },
  { names: ['زمین‌شناسی'], sources: geology },
  { names: ['علوم تجربی'], sources: science },
];

export const examSubjectNames = examSubjects.map(({ names }) => names[0]!);

const withFinders = (names: string[]) => names.map(name => ({ name, find: nameIn(name) }));
const subjects = examSubjects.map(({ names, sources }) => ({ names: withFinders(names), sources }));
const parts = [...new Set(examSubjects.flatMap(({ sources }) => sources))].map(source => ({
  source,
  topics: withFinders(source.topics),
}));

interface Sources {
  about: string;
  /** Whether the topic is just that, by whatever name, and not a part of it. */
  isExact: boolean;
  sources: QuestionSource[];
}

/**
 * Where questions about a topic come from. They may be about more than the topic: electricity where static electricity
 * is wished for, or its whole subject.
 */
export function sourcesAbout(topic: string): Sources {
  // No other language is called just that.
  const folded = fold(topic)
    .replace(/^زبان(?= (?:خارجه|دهم|یازدهم|دوازدهم)|$)/, 'زبان انگلیسی')
    .replace(/^علوم(?= (?:سوم|چهارم|پنجم|ششم|هفتم|هشتم|نهم)|$)/, 'علوم تجربی');
  const named = parts.flatMap(({ source, topics }) =>
    topics.filter(({ find }) => find(folded)).map(({ name }) => ({ source, name })),
  );
  const [about] = named.map(({ name }) => name).sort((one, other) => other.length - one.length);
  if (about) {
    // "تنفس یاخته‌ای" has questions of its own and needs none about "یاخته".
    const isWithin = (name: string) => name !== about && about.includes(name);
    const hasBank = named.some(({ source, name }) => 'questions' in source && !isWithin(name));
    const fitting = named.filter(({ name }) => !hasBank || !isWithin(name));
    return {
      about,
      isExact: fold(about) === folded,
      sources: [...new Set(fitting.map(({ source }) => source))],
    };
  }
  const subject = subjects.find(({ names }) => names.some(({ find }) => find(folded)));
  if (!subject) return { about: topic, isExact: true, sources: [] };
  const { names, sources } = subject;
  return { about: names[0]!.name, isExact: names.some(({ name }) => fold(name) === folded), sources };
}

const LAST_YEARS: [number, number] = [10, 12];

/** Those for a school year, or all where there are none. Students who gave no year are taken for older ones. */
export function forYear(sources: readonly QuestionSource[], year: number | null): readonly QuestionSource[] {
  const fitting = sources.filter(({ years: [first, last] = LAST_YEARS }) =>
    year === null ? last >= LAST_YEARS[0] : first <= year && year <= last,
  );
  return fitting.length ? fitting : sources;
}

/** The whole subject of what a topic has too few questions about. */
export function subjectOf(part: QuestionSource): Sources {
  const { names, sources } = examSubjects.find(subject => subject.sources.includes(part))!;
  return { about: names[0]!, isExact: false, sources };
}
