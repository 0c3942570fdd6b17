import { formulaSheet, type FormulaEntry } from '#contract/rules/formula-sheet';
import type { FlashDeck } from '#contract/knowledge';
import { MIN_EXAM_QUESTIONS } from '#contract/tavik';
import { Refusal } from '../../core/refusal';
import type { ExamWish } from '../coach-writer';
import { type Exam, type QuestionDraft, shuffled, withChoices } from '../exam-question';
import type { StudyFacts } from '../study-facts';
import { draftOwnQuestions } from './card-questions';
import { subjectsToRevise } from './exam-plan';
import { formulasIn, legend, sheetSubjects } from './formulas';
import { isAbout } from './is-about';
import { draftProblem, formula, type ProblemPattern, problemPatterns } from './problems';
import { fold, nameIn } from './spoken-text';

const WRONG_CHOICES = 3;
const MOST_OF_A_PATTERN = 3;

/** There are too few formulas of biology to choose between. */
const otherReactions = ['C₆H₁₂O₆ → 2C₂H₅OH + 2CO₂', '2H₂ + O₂ → 2H₂O', 'CO₂ + H₂O → H₂CO₃'];

export const examTitle = (topic: string) => `آزمون ${topic}`;

/** What the student should be tested in, what needs it most first. */
export const topicsToTest = (facts: StudyFacts, decks: readonly FlashDeck[]): string[] => [
  ...subjectsToRevise(facts),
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
    const own = await draftOwnQuestions(each, { decks, cardsOf });
    const { about, drafts } = draftFromKnowledge(each);
    // Cards about just the topic are better than questions about its whole subject.
    const isFarther = about !== each && own.length >= MIN_EXAM_QUESTIONS;
    const questions = mixed(count, own, isFarther ? [] : drafts).map(withChoices);
    if (questions.length) return { title: examTitle(isFarther ? each : about), questions };
  }
  throw noMaterial(topic);
}

export const noMaterial = (topic: string | null) =>
  new Refusal(
    400,
    'Tavik.NoExamMaterial',
    topic === null
      ? 'هنوز نمی‌دانم از کدام درس بپرسم. موضوعی مثل ریاضی، فیزیک یا شیمی بنویس، یا در دانشنامه دسته‌ای با دست‌کم چهار فلش‌کارت بساز.'
      : 'برای این موضوع سؤالی ندارم. خودم از ریاضی، فیزیک، شیمی و زیست می‌پرسم؛ برای بقیه، در دانشنامه دسته‌ای با همین نام بساز و دست‌کم چهار فلش‌کارت در آن بگذار.',
  );

/** As many questions as there are; half of them, if possible, from the student's own cards. */
function mixed(count: number, own: readonly QuestionDraft[], general: readonly QuestionDraft[]) {
  const chosen = own.slice(0, Math.max(Math.ceil(count / 2), count - general.length));
  return shuffled([...chosen, ...shuffled(general).slice(0, count - chosen.length)]);
}

/**
 * Questions with an answer that is certain: from the formula sheet and calculated problems. They may be about more than
 * the topic: electricity where static electricity is wished for, or its whole subject.
 */
function draftFromKnowledge(topic: string): { about: string; drafts: QuestionDraft[] } {
  const patterns = problemPatterns.filter(({ topics }) => topics.some(each => isAbout(topic, each)));
  const formulas = formulasIn({ folded: fold(topic) });
  if (patterns.length || formulas.length) {
    const names = [...patterns.flatMap(({ topics }) => topics), ...formulas.map(({ name }) => name)];
    const [about = topic] = names
      .filter(name => nameIn(name).test(fold(topic)))
      .sort((one, other) => other.length - one.length);
    return { about, drafts: draftAll(patterns, formulas) };
  }

  const found = sheetSubjects.find(({ names }) => names.some(name => isAbout(topic, name)));
  if (!found) return { about: topic, drafts: [] };
  const drafts = draftAll(
    problemPatterns.filter(({ subject }) => subject === found.subject),
    formulaSheet.filter(({ cat }) => cat === found.subject),
  );
  return { about: found.names[0]!, drafts };
}

const draftAll = (patterns: readonly ProblemPattern[], formulas: readonly FormulaEntry[]) => [
  ...patterns.flatMap(draftProblems),
  ...formulas.map(draftFormula),
];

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
