import { arabicVerbs } from './questions/arabic-verbs';
import { chemistry } from './questions/chemistry';
import { englishVerbs } from './questions/english-verbs';
import { formulaQuestions } from './questions/formula-questions';
import { genetics } from './questions/genetics';
import { mathematics } from './questions/mathematics';
import { physics } from './questions/physics';
import { prosody } from './questions/prosody';
import type { QuestionSource } from './questions/question-source';
import { statistics } from './questions/statistics';
import { trigonometry } from './questions/trigonometry';
import { fold, nameIn } from './spoken-text';

/** What there are questions about. The first name is that in the list of subjects. */
const examSubjects: { names: string[]; sources: QuestionSource[] }[] = [
  {
    names: ['ریاضی', 'ریاضیات'],
    sources: [...mathematics, ...trigonometry, ...statistics, ...formulaQuestions('math')],
  },
  { names: ['فیزیک'], sources: [...physics, ...formulaQuestions('phys')] },
  { names: ['شیمی'], sources: [...chemistry, ...formulaQuestions('chem')] },
  { names: ['زیست‌شناسی', 'زیست'], sources: [...genetics, ...formulaQuestions('bio')] },
  { names: ['علوم و فنون ادبی', 'فنون ادبی'], sources: prosody },
  { names: ['عربی'], sources: arabicVerbs },
  { names: ['زبان انگلیسی', 'انگلیسی'], sources: englishVerbs },
];

export const examSubjectNames = examSubjects.map(({ names }) => names[0]!);

const withPatterns = (names: string[]) => names.map(name => ({ name, pattern: nameIn(name) }));
const subjects = examSubjects.map(({ names, sources }) => ({ names: withPatterns(names), sources }));
const parts = [...new Set(examSubjects.flatMap(({ sources }) => sources))].map(source => ({
  source,
  topics: withPatterns(source.topics),
}));

/**
 * Where questions about a topic come from. They may be about more than the topic: electricity where static electricity
 * is wished for, or its whole subject.
 */
export function sourcesAbout(topic: string): { about: string; sources: QuestionSource[] } {
  // No other language is called just that.
  const folded = fold(topic).replace(/^زبان(?= (?:خارجه|دهم|یازدهم|دوازدهم)|$)/, 'زبان انگلیسی');
  const named = parts.flatMap(({ source, topics }) => {
    const found = topics.filter(({ pattern }) => pattern.test(folded)).map(({ name }) => name);
    return found.length ? [{ source, found }] : [];
  });
  if (named.length) {
    const [about = topic] = named
      .flatMap(({ found }) => found)
      .sort((one, other) => other.length - one.length);
    return { about, sources: named.map(({ source }) => source) };
  }
  const subject = subjects.find(({ names }) => names.some(({ pattern }) => pattern.test(folded)));
  return subject
    ? { about: subject.names[0]!.name, sources: subject.sources }
    : { about: topic, sources: [] };
}
