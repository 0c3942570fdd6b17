import { MAX_CHAT_MESSAGE, type TavikChatTurn, type TavikSuggestion } from '#contract/tavik';
import type { CoachWriter } from '../coach-writer';
import type { StudyFacts } from '../study-facts';
import { noAdvice } from './advice';
import { neglectedSubjects } from './compared-subjects';
import { writeExam } from './exam';
import { another, answered, askedOn, continued, givesTip } from './follow-up';
import { kindOf } from './labels';
import { notUnderstood } from './limits';
import { type Answer, isLikely, likelihoodOf, readQuestion, type Question } from './question';
import { onlyDateIn } from './question-day';
import { reportWords } from './report-words';
import { fold } from './spoken-text';
import { subjectProgress } from './subject-answers';
import { ask, isOwn, topicFor } from './topics';
import { fa, paragraphs } from './words';

/** Enough to answer a part of a message by itself. */
const SURE = 0.5;

/** How it is answered, and what may be asked next. */
function topicOf(question: Question): { answer: Answer; followUps: string[] } {
  const next = (kinds: (keyof typeof ask)[]) => kinds.map(kind => ask[kind]);
  const said = question.secondWords?.[0];
  if (said) return { answer: () => said, followUps: next(['what-now', 'plan', 'how-much']) };
  if (question.isLeft) {
    return { answer: subjectProgress, followUps: next(['what-now', 'tests', 'past-study']) };
  }
  if (question.folded && isLikely(question)) {
    const [answer, ...kinds] = topicFor(question.label);
    return { answer, followUps: next(kinds) };
  }
  const kinds = new Set(question.guesses.map(({ label }) => kindOf(label)));
  const meant = [...kinds].flatMap(kind => (kind in ask ? [kind as keyof typeof ask] : []));
  return { answer: notUnderstood, followUps: next(meant.slice(0, 3)) };
}

/** What was typed last. "اون روز" is the day that the answer before it has named, above all where it stresses one. */
function withNamedDay(turns: readonly TavikChatTurn[]): string {
  const typed = turns.at(-1)?.content ?? '';
  const answer = turns.at(-2)?.content ?? '';
  const stressed = answer.match(/\*\*[^*]+\*\*/g) ?? [];
  const day = [...stressed, answer].map(part => onlyDateIn(fold(part))).find(Boolean);
  return day ? typed.replace(/(?:اون|آن|همون|همان) روز/, day) : typed;
}

/** So many earlier questions may lean on each other. */
const LATEST = 6;

/** Thanks, and whether a figure is enough: what comes then goes on from what was asked before. */
const isAside = /^greeting thanks$| enough$/;

/** The question before the last one, with what it has left out as it was asked before. */
function earlierQuestion(turns: readonly TavikChatTurn[], facts: StudyFacts): Question | null {
  let earlier: Question | null = null;
  const asked = turns.slice(0, -1).flatMap((turn, i) => (turn.role === 'user' ? [i] : []));
  for (const i of asked.slice(-LATEST)) {
    const question = readQuestion(turns[i]!.content.slice(0, MAX_CHAT_MESSAGE), facts);
    const whole: Question = (earlier && continued(earlier, question, facts.today)) ?? question;
    if (earlier && isAside.test(whole.label)) continue;
    earlier = { ...answered(whole, turns[i + 1], facts), secondWords: undefined, isTimeOnly: false };
  }
  return earlier;
}

/** A message may ask several. */
const questionsIn = (text: string) =>
  (text.match(/[^؟?\n]+[؟?]*/g) ?? []).filter(each => fold(each).includes(' ')).slice(0, 3);

async function answerTo(asked: Question[], facts: StudyFacts) {
  const chosen = asked.map(question => ({ question, ...topicOf(question) }));
  const answers = await Promise.all(chosen.map(async ({ question, answer }) => answer(question, facts)));
  return { reply: paragraphs(...answers), followUps: chosen[0]!.followUps };
}

/** Answers from the student's own figures, and says so where it has no answer. */
export const builtInWriter: CoachWriter = {
  async reply(turns, facts) {
    const text = withNamedDay(turns);
    const earlier = earlierQuestion(turns, facts);
    const whole = readQuestion(text, facts);
    const parts = questionsIn(text).map(each => readQuestion(each, facts));
    // A part such as "پریروز چی؟" asks nothing by itself. Then all of it is one question.
    const isSeveral =
      parts.length > 1 &&
      parts.every(part => likelihoodOf(part) >= SURE) &&
      new Set(parts.map(({ label }) => kindOf(label))).size === parts.length;
    const asked = isSeveral
      ? parts.filter(({ label }) => label !== 'greeting hello').slice(0, 2)
      : [(earlier && continued(earlier, whole, facts.today)) ?? whole];
    const { reply, followUps } = await answerTo(asked, facts);
    // Nobody is helped by hearing the same again, but for those who ask the same.
    const isAskedAgain = fold(turns.at(-3)?.content ?? '') === fold(text);
    const answers = turns.filter(({ role }) => role === 'assistant').map(({ content }) => content);
    const wasSaid = (said: string) =>
      answers.some(answer => said.split('\n\n').every(part => answer.includes(part)));
    const saysNothing = (said: string) => said === noAdvice || (!isAskedAgain && wasSaid(said));
    const [first] = asked as [Question];
    const others = async () => {
      const next = (await answerTo(asked.map(another), facts)).reply;
      const more = [...(first.secondWords ?? []), ...askedOn(first, whole)];
      const said = givesTip(first.label) ? more : [next, ...(isOwn(first.label) ? [] : more)];
      return said.find(each => !saysNothing(each)) ?? reply;
    };
    const mayRepeat = !earlier || first.isTimeOnly || first.label === 'formula';
    const chosen = !mayRepeat && saysNothing(reply) ? await others() : reply;
    const fresh = chosen.split('\n\n').filter(part => !wasSaid(part));
    return {
      // A tip stands alone once the method below it is known.
      reply: (kindOf(first.label) === 'advice' && paragraphs(...fresh)) || chosen,
      followUps: followUps.filter(each => fold(each) !== whole.folded),
    };
  },

  exam: writeExam,
  reportWords: figures => Promise.resolve(reportWords(figures)),

  starters(facts) {
    const [neglected] = neglectedSubjects(facts);
    const starters: (TavikSuggestion | false)[] = [
      starter('start-today', ask['what-now'], 'start'),
      neglected !== undefined &&
        starter(
          'return-to-subject',
          `${fa(neglected.days)} روز است ${neglected.name} نخوانده‌ام؛ از کجا برگردم؟`,
          'review',
        ),
      facts.decks.some(({ dueCards }) => dueCards) && starter('due-cards', ask.cards, 'review'),
      starter('exam-plan', ask.plan, 'plan'),
      starter('focus', ask.focus, 'explain'),
      starter('totals', ask['past-study'], 'report'),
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
