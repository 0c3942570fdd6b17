import { MAX_CHAT_MESSAGE, type TavikChatTurn, type TavikSuggestion } from '#contract/tavik';
import type { CoachWriter } from '../coach-writer';
import type { StudyFacts } from '../study-facts';
import { neglectedSubjects } from './compared-subjects';
import { writeExam } from './exam';
import { unknown } from './limits';
import { fromLatinLetters } from './latin-letters';
import { continued, readQuestion, type Question } from './question';
import { onlyDateIn } from './question-day';
import { reportWords } from './report-words';
import { isRemark, remarkHeard, smallTalk } from './small-talk';
import { fold } from './spoken-text';
import { subjectOnly } from './subject-answers';
import { ask, bySubject, topics, type Topic } from './topics';
import { withoutTypingErrors } from './typing-errors';
import { fa, paragraphs } from './words';

const next = [ask.start, ask.totals, ask.formulas];
const notUnderstood = (question: Question, { subjects }: StudyFacts): Omit<Topic, 'isAsked'> => {
  const isStudied = subjects.some(({ subjectName }) => subjectName === question.subject);
  if (isStudied) return { answer: subjectOnly, next };
  return { answer: isRemark(question) ? remarkHeard : unknown, next };
};

/** What was typed last. "اون روز" is the day that the answer before it has named. */
function withNamedDay(turns: readonly TavikChatTurn[]): string {
  const typed = turns.at(-1)?.content ?? '';
  const day = onlyDateIn(fold(turns.at(-2)?.content ?? ''));
  return day ? typed.replace(/(?:اون|آن|همون|همان) روز/, day) : typed;
}

/** The question before the last one, with what it has left out as it was asked before. */
function earlierQuestion(turns: readonly TavikChatTurn[], facts: StudyFacts): Question | null {
  let earlier: Question | null = null;
  for (const { content } of turns.slice(0, -1).filter(({ role }) => role === 'user')) {
    const question = readQuestion(content.slice(0, MAX_CHAT_MESSAGE), facts);
    earlier = (earlier && continued(earlier, question, facts.today)) ?? question;
  }
  return earlier;
}

/** A message may ask several. */
const questionsIn = (text: string) =>
  (text.match(/[^؟?\n]+[؟?]*/g) ?? []).filter(each => fold(each).includes(' ')).slice(0, 3);

function understand(text: string, earlier: Question | null, facts: StudyFacts) {
  const read = (typed: string) => readQuestion(typed, facts);
  const asTyped = read(text);
  const readings = [
    asTyped,
    earlier && continued(earlier, asTyped, facts.today),
    read(withoutTypingErrors(fold(text)) + (asTyped.isQuestion ? '؟' : '')),
    read(fromLatinLetters(text.toLowerCase())),
  ].map(question => ({ question, topic: question && topics.find(each => each.isAsked(question)) }));
  const { question, topic } =
    readings.find(each => each.topic && each.topic !== bySubject) ?? readings.find(each => each.topic) ?? {};
  return { question: question ?? asTyped, topic: topic ?? undefined };
}

/** Answers by rules, from the student's own figures, and says so where it has no answer. */
export const builtInWriter: CoachWriter = {
  async reply(turns, facts) {
    const text = withNamedDay(turns);
    const earlier = earlierQuestion(turns, facts);
    const parts = questionsIn(text)
      .map(each => understand(each, null, facts))
      .filter(({ topic }) => topic?.answer !== smallTalk);
    // A part such as "پریروز چی؟" asks nothing by itself. Then all of it is one question.
    const isSeveral =
      parts.length > 1 &&
      parts.every(({ topic }) => topic && topic !== bySubject) &&
      new Set(parts.map(({ topic }) => topic)).size === parts.length;
    const [first, second] = isSeveral ? parts : [understand(text, earlier, facts)];
    const { answer, next: followUps } = first!.topic ?? notUnderstood(first!.question, facts);
    return {
      reply: paragraphs(
        await answer(first!.question, facts),
        second && (await second.topic!.answer(second.question, facts)),
      ),
      followUps: followUps.filter(each => fold(each) !== first!.question.folded),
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
