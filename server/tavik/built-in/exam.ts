/*
 * Builds an exam from the student's own cards and from the sources found for a topic. A named
 * topic is tried alone; without one, the topics that need testing most are tried in turn, up to a
 * limit. For each, both kinds of question are merged, put in order by when they were last asked,
 * cut to the wanted count and only then shuffled. The first topic that yields a question ends the
 * search, and a Refusal is thrown when none does.
 */
import type { FlashDeck } from '#contract/knowledge';
import { MIN_EXAM_QUESTIONS } from '#contract/tavik';
import { Refusal } from '../../core/refusal';
import type { ExamWish } from '../coach-writer';
import { type AskedBefore, type Exam, longestAgoFirst, shuffled, withChoices } from '../exam-question';
import type { StudyFacts } from '../study-facts';
import { ownQuestions } from './card-questions';
import { subjectsToRevise } from './usual-study';
import { noQuestions } from './exam-offers';
import { forYear, sourcesAbout, subjectOf } from './exam-subjects';
import { draftFrom } from './questions/question-source';

export const examTitle = (topic: string) => `آزمون ${topic}`;

/** What the student should be tested in, what needs it most first. */
export const topicsToTest = (facts: StudyFacts, decks: readonly FlashDeck[]): string[] => [
  ...subjectsToRevise(facts),
  ...decks.map(({ name, subjectName }) => subjectName ?? name),
];

/** So many topics without a question are looked through. */
const MAX_TOPICS = 60;

export async function writeExam(
  { topic, count, decks, cardsOf, asked }: ExamWish,
  facts: StudyFacts,
): Promise<Exam> {
  const topics = topic === null ? [...new Set(topicsToTest(facts, decks))].slice(0, MAX_TOPICS) : [topic];
  const draftOwn = ownQuestions({ decks, cardsOf });
  for (const each of topics) {
    const own = longestAgoFirst(await draftOwn(each), asked);
    const { about, isExact, drafts } = draftFromKnowledge(each, { count, asked, year: facts.schoolYear });
    // Cards about just the topic are better than questions about its whole subject.
    const isFarther = !isExact && own.length >= MIN_EXAM_QUESTIONS;
    const others = isFarther ? [] : drafts;
    // Rounded up in favour of the student's own cards: with a count of 5 and 8 own questions, 3
    // own ones lead, then come the others, then the remaining 5.
    const half = Math.ceil(count / 2);
    const inOrder = longestAgoFirst([...own.slice(0, half), ...others, ...own.slice(half)], asked);
    const questions = shuffled(inOrder.slice(0, count)).map(withChoices);
    if (questions.length) return { title: examTitle(isFarther ? each : about), questions };
  }
  throw noMaterial(topic);
}

interface Wanted {
  count: number;
  asked: AskedBefore;
  year: number | null;
}

function draftFromKnowledge(topic: string, { count, asked, year }: Wanted) {
  const { about, isExact, sources } = sourcesAbout(topic);
  const drafts = draftFrom(forYear(sources, year), count, asked);
  // Too few drafts widen the search to the rest of the first source's subject, whose title and
  // exactness then replace the topic's. Without a source there is nothing to widen to.
  if (!sources[0] || drafts.length >= MIN_EXAM_QUESTIONS) return { about, isExact, drafts };
  const subject = subjectOf(sources[0]);
  const others = subject.sources.filter(source => !sources.includes(source));
  return { ...subject, drafts: [...drafts, ...draftFrom(forYear(others, year), count, asked)] };
}

export const noMaterial = (topic: string | null) =>
  new Refusal(
    400,
    'Tavik.NoExamMaterial',
    topic === null
      ? 'هنوز نمی‌دانم از کدام درس بپرسم. موضوعی مثل ریاضی، زیست یا عربی بنویس، یا در دانشنامه دسته‌ای با دست‌کم چهار فلش‌کارت بساز.'
      : noQuestions,
  );
