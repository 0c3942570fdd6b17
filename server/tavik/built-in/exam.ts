import { formulaSheet, type FormulaEntry, type Subject } from '#contract/rules/formula-sheet';
import type { FlashDeck } from '#contract/knowledge';
import type { QuizCard } from '../../knowledge/decks';
import { NO_SUBJECT } from '#contract/rules/activity';
import { Refusal } from '../../core/refusal';
import type { ExamWish } from '../coach-writer';
import { type Exam, type QuestionDraft, shuffled, withChoices } from '../exam-question';
import type { StudyFacts } from '../study-facts';
import { subjectsToRevise } from './exam-plan';
import { formulasIn, legend } from './formulas';
import { draftProblem, formula, type ProblemPattern, problemPatterns } from './problems';
import { fold } from './question';

const WRONG_CHOICES = 3;
const MOST_OF_A_PATTERN = 3;

/** What each subject of the formula sheet is called. */
const subjectNames: Record<Subject, string[]> = {
  math: ['ریاضی'],
  phys: ['فیزیک'],
  chem: ['شیمی'],
  bio: ['زیست'],
};
/** There are too few formulas of biology to choose between. */
const otherReactions = ['C₆H₁₂O₆ → 2C₂H₅OH + 2CO₂', '2H₂ + O₂ → 2H₂O', 'CO₂ + H₂O → H₂CO₃'];

/** Whether one names the other, however they are written. */
function isAbout(topic: string, name: string | null | undefined): boolean {
  const [one, other] = [fold(topic), fold(name ?? '')];
  if (one.length < 3 || other.length < 3) return one !== '' && one === other;
  return one.includes(other) || other.includes(one);
}

export const examTitle = (topic: string) => `آزمون ${topic}`;

/** What the student should be tested in, what needs it most first. */
export const topicsToTest = (facts: StudyFacts, decks: readonly FlashDeck[]): string[] => [
  ...subjectsToRevise(facts).filter(name => name !== NO_SUBJECT),
  ...decks.map(({ name, subjectName }) => subjectName ?? name),
];

/** So many topics without a question are looked through. */
const MOST_TOPICS = 60;

export async function writeExam(
  { topic, count, decks, cardsOf }: ExamWish,
  facts: StudyFacts,
): Promise<Exam> {
  const topics = topic === null ? [...new Set(topicsToTest(facts, decks))].slice(0, MOST_TOPICS) : [topic];
  for (const each of topics) {
    const found = decksAbout(each, decks);
    const drafts = draftExam(each, count, found.length ? await cardsOf(found) : []);
    if (drafts.length) return { title: examTitle(each), questions: drafts.map(withChoices) };
  }
  throw noMaterial(topic);
}

export const noMaterial = (topic: string | null) =>
  new Refusal(
    400,
    'Tavik.NoExamMaterial',
    topic === null
      ? 'هنوز نمی‌دانم از کدام درس بپرسم. موضوعی مثل ریاضی، فیزیک یا شیمی بنویس، یا در دانشنامه دسته‌ای با دست‌کم چهار فلش‌کارت بساز.'
      : 'برای این موضوع سؤالی ندارم. در دانشنامه دسته‌ای با همین نام بساز و دست‌کم چهار فلش‌کارت در آن بگذار تا از روی آن‌ها بپرسم.',
  );

const decksAbout = (topic: string, decks: readonly FlashDeck[]) =>
  decks.filter(({ name, subjectName }) => isAbout(topic, name) || isAbout(topic, subjectName));

/**
 * Questions about a topic, each with an answer that is certain: from the student's own cards, the formula sheet and
 * calculated problems. As many as there are, and never about anything else.
 */
function draftExam(topic: string, count: number, cards: readonly QuizCard[]): QuestionDraft[] {
  const own = draftFromCards(cards);
  const general = shuffled(draftFromKnowledge(topic));
  const fromCards = own.slice(0, Math.max(Math.ceil(count / 2), count - general.length));
  return shuffled([...fromCards, ...general.slice(0, count - fromCards.length)]);
}

function draftFromKnowledge(topic: string): QuestionDraft[] {
  let patterns = problemPatterns.filter(({ topics }) => topics.some(each => isAbout(topic, each)));
  let formulas = formulasIn({ folded: fold(topic), subject: null });
  if (!patterns.length && !formulas.length) {
    const isAsked = (subject: Subject) => subjectNames[subject].some(name => isAbout(topic, name));
    patterns = problemPatterns.filter(({ subject }) => isAsked(subject));
    formulas = formulaSheet.filter(({ cat }) => isAsked(cat));
  }
  return [...patterns.flatMap(draftProblems), ...formulas.map(draftFormula)];
}

/** Different ones, though the numbers of a problem may come up again. */
function draftProblems(pattern: ProblemPattern): QuestionDraft[] {
  const different = new Map<string, QuestionDraft>();
  for (let tries = 0; different.size < MOST_OF_A_PATTERN && tries < 100; tries++) {
    const problem = draftProblem(pattern);
    different.set(problem.text, problem);
  }
  return [...different.values()];
}

function draftFormula(entry: FormulaEntry): QuestionDraft {
  const others = formulaSheet.filter(({ cat, name }) => cat === entry.cat && name !== entry.name);
  const wrong = [...shuffled(others.map(other => other.formula)), ...otherReactions];
  return {
    text: `کدام رابطه «${entry.name}» را نشان می‌دهد؟`,
    answer: formula(entry.formula),
    wrong: wrong.slice(0, WRONG_CHOICES).map(formula),
    explanation: legend(entry.desc),
  };
}

/** The wrong choices are what stands on other cards of the same deck. */
function draftFromCards(cards: readonly QuizCard[]): QuestionDraft[] {
  const sides = cards
    .map(({ deckId, front, back }) => ({ deckId, front: tidy(front), back: tidy(back) }))
    .filter(({ front, back }) => front && back);
  const asked = new Map(sides.map(side => [side.front.toLowerCase(), side]));
  return [...asked].flatMap(([question, { deckId, front, back }]) => {
    const backs = new Map(
      sides.filter(side => side.deckId === deckId).map(side => [side.back.toLowerCase(), side.back]),
    );
    // Two cards may ask the same, and then each is an answer to the other.
    for (const side of sides) {
      if (side.front.toLowerCase() === question) backs.delete(side.back.toLowerCase());
    }
    if (backs.size < WRONG_CHOICES) return [];
    return [{ text: front, answer: back, wrong: shuffled([...backs.values()]).slice(0, WRONG_CHOICES) }];
  });
}

const tidy = (side: string) => side.trim().replace(/\s+/g, ' ');
