import type { QuizCard } from '../../knowledge/decks';
import type { ExamWish } from '../coach-writer';
import { type QuestionDraft, shuffled } from '../exam-question';
import { decksAbout } from './decks-about';

const WRONG_CHOICES = 3;

/** Drafts questions from the student's own cards about a topic. */
export function ownQuestions({ decks, cardsOf }: Pick<ExamWish, 'decks' | 'cardsOf'>) {
  const decksOf = decksAbout(decks);
  return async (topic: string): Promise<QuestionDraft[]> => {
    const found = decksOf(topic);
    return found.length ? draftFromCards(await cardsOf(found)) : [];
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
