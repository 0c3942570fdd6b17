import type { TavikSuggestion } from '#contract/tavik';
import type { CoachWriter } from '../coach-writer';
import type { StudyFacts } from '../study-facts';
import { neglectedSubject } from './answers';
import { writeExam } from './exam';
import { unknown } from './limits';
import { readQuestion, type Question } from './question';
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
    const text = turns.at(-1)?.content ?? '';
    const find = (typed: string) => {
      const question = readQuestion(typed, facts);
      return { question, topic: topics.find(each => each.isAsked(question)) };
    };
    const asTyped = find(text);
    const mended =
      asTyped.topic && asTyped.topic !== bySubject ? asTyped : find(withoutTypingErrors(fold(text)));
    const { question, topic = notUnderstood(question, facts) } = mended.topic ? mended : asTyped;
    return {
      reply: await topic.answer(question, facts),
      followUps: topic.next.filter(each => fold(each) !== question.folded),
    };
  },

  exam: writeExam,
  reportWords: figures => Promise.resolve(reportWords(figures)),

  starters(facts) {
    const neglected = neglectedSubject(facts);
    const starters: (TavikSuggestion | false)[] = [
      starter('start-today', ask.start, 'start'),
      neglected !== null &&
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
