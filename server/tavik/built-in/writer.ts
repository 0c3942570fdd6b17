import type { TavikSuggestion } from '#contract/tavik';
import type { CoachWriter } from '../coach-writer';
import type { StudyFacts } from '../study-facts';
import { neglectedSubjects } from './compared-subjects';
import { writeExam } from './exam';
import { unknown } from './limits';
import { fromLatinLetters } from './latin-letters';
import { continued, readQuestion, type Question } from './question';
import { reportWords } from './report-words';
import { fold } from './spoken-text';
import { subjectOnly } from './subject-answers';
import { ask, bySubject, topics, type Topic } from './topics';
import { withoutTypingErrors } from './typing-errors';
import { fa } from './words';

const next = [ask.start, ask.totals, ask.formulas];
const notUnderstood = (question: Question, { subjects }: StudyFacts): Omit<Topic, 'isAsked'> => {
  const isStudied = subjects.some(({ subjectName }) => subjectName === question.subject);
  return { answer: isStudied ? subjectOnly : unknown, next };
};

/** Answers by rules, from the student's own figures, and says so where it has no answer. */
export const builtInWriter: CoachWriter = {
  async reply(turns, facts) {
    const [text = '', earlier] = turns
      .filter(({ role }) => role === 'user')
      .map(({ content }) => content)
      .reverse();
    const read = (typed: string) => readQuestion(typed, facts);
    const asTyped = read(text);
    const readings = [
      asTyped,
      earlier !== undefined && continued(read(earlier), asTyped, facts.today),
      read(withoutTypingErrors(fold(text))),
      read(fromLatinLetters(text.toLowerCase())),
    ].map(question => ({ question, topic: question && topics.find(each => each.isAsked(question)) }));
    const { question, topic } =
      readings.find(each => each.topic && each.topic !== bySubject) ??
      readings.find(each => each.topic) ??
      {};
    const asked = question || asTyped;
    const { answer, next: followUps } = topic || notUnderstood(asked, facts);
    return {
      reply: await answer(asked, facts),
      followUps: followUps.filter(each => fold(each) !== asked.folded),
    };
  },

  exam: writeExam,
  reportWords: figures => Promise.resolve(reportWords(figures)),

  starters(facts) {
    const [neglected] = neglectedSubjects(facts);
    const starters: (TavikSuggestion | false)[] = [
      starter('start-today', ask.start, 'start'),
      neglected !== undefined &&
        starter(
          'return-to-subject',
          `${fa(neglected.days)} روز است ${neglected.name} نخوانده‌ام؛ از کجا برگردم؟`,
          'review',
        ),
      facts.decks.some(({ dueCards }) => dueCards) && starter('due-cards', ask.cards, 'review'),
      starter('exam-plan', ask.plan, 'plan'),
      starter('focus', ask.focus, 'explain'),
      starter('totals', ask.totals, 'report'),
    ];
    return starters.filter(each => each !== false).slice(0, 4);
  },
};

const starter = (id: string, text: string, category: TavikSuggestion['category']): TavikSuggestion => ({
  id,
  text,
  category,
  source: 'library',
});
