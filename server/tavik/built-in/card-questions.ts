import type { QuizCard } from '../../knowledge/decks';
import type { ExamWish } from '../coach-writer';
import { type QuestionDraft, shuffled } from '../exam-question';
import { isAbout } from './is-about';

const WRONG_CHOICES = 3;

/** Questions from the student's own cards about a topic. */
export async function draftOwnQuestions(
  topic: string,
  { decks, cardsOf }: Pick<ExamWish, 'decks' | 'cardsOf'>,
): Promise<QuestionDraft[]> {
  const found = decks.filter(({ name, subjectName }) => isAbout(topic, name) || isAbout(topic, subjectName));
  return found.length ? draftFromCards(await cardsOf(found)) : [];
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
