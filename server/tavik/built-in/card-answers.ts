/*
 * Answers questions about flash cards: what is due, how many there are, how they were answered and
 * which are forgotten. Due and total counts come from the decks in the facts, while past answers
 * and single cards are fetched from `history`, which makes those answers asynchronous. A question
 * with a subject is first narrowed to the decks about it. Most paths end in cardsToReview, which
 * also words the cases of no decks and nothing due.
 */
import type { StudyFacts } from '../study-facts';
import { findSubjects, type Question } from './question';
import { lastDays } from './spans';
import { fold } from './spoken-text';
import { when } from './study-figures';
import { bullets, fa, paragraphs, percentText, quote } from './words';

/**
 * Adds up whichever decks it is given, so cardsToReview gets the sum for one subject when
 * dueInDecks passes it narrowed facts.
 */
export const dueCards = ({ decks }: StudyFacts) => decks.reduce((sum, deck) => sum + deck.dueCards, 0);

/** The decks about a subject. */
const decksOf = ({ subject }: Question, { decks }: StudyFacts) =>
  subject === null
    ? decks
    : decks.filter(({ name, subjectName }) =>
        [name, subjectName ?? ''].some(each => findSubjects(fold(each), [subject]).includes(subject)),
      );

export function dueInDecks(question: Question, facts: StudyFacts): string {
  const decks = decksOf(question, facts);
  const isLater = (question.planDay ?? 0) > 0;
  // Decks with nothing due are dropped before sorting, so `most` is undefined when no card is due.
  // `next` serves only to tell whether the largest deck holds all due cards or just most of them.
  const [most, next] = decks
    .filter(deck => deck.dueCards)
    .sort((one, other) => other.dueCards - one.dueCards);
  // Who has the list already asks on about it.
  if (question.suggestion && most) {
    return `${next ? 'بیشترشان' : 'همه‌شان'} از دسته‌ی **${quote(most.name)}** است: ${fa(most.dueCards)} کارت، هر کدام کمتر از یک دقیقه.`;
  }
  // No deck matches although the student has some, which can only happen with a named subject, so
  // the subject is there to print. A student without any decks goes on to cardsToReview, which has
  // its own words for that.
  return facts.decks.length && !decks.length
    ? `دسته‌ای با نام ${question.subject} نداری. در [دانشنامه](/knowledge) می‌توانی یکی بسازی.`
    : paragraphs(
        isLater && 'شمار کارت‌های آن روز را هنوز نمی‌دانم؛ آنچه امروز مرور نکنی هم به آن اضافه می‌شود.',
        cardsToReview({ ...facts, decks }),
      );
}

/** How many there are and how well they are known. */
export function knownCards(question: Question, facts: StudyFacts): string | Promise<string> {
  // With no matching deck dueInDecks gives the answer, since it already tells a missing subject
  // from a student without decks.
  const decks = decksOf(question, facts);
  if (!decks.length) return dueInDecks(question, facts);
  // Without a subject the answer can say how many cards are known, which comes from the history.
  // For a subject it has only the card counts of the decks: the sum covers them all, the list the
  // first six.
  if (!question.subject) return allCards(facts);
  return paragraphs(
    `**${fa(decks.reduce((sum, { cardCount }) => sum + cardCount, 0))} کارت** ${question.subject} داری:`,
    bullets(decks.slice(0, 6).map(({ name, cardCount }) => `${quote(name)}: ${fa(cardCount)} کارت`)),
  );
}

export async function reviewedCards({ spans: [span] }: Question, facts: StudyFacts): Promise<string> {
  // A question without a time is about the last seven days.
  const days = span ?? lastDays(facts.today, 7);
  // `count` is of answers, not cards. 30 correct out of 40 gives a share of 0.75; a count of 0
  // takes the other sentence, so nothing is divided by zero.
  const { count, correct } = await facts.history.cardAnswers(days);
  return paragraphs(
    count
      ? `${when(days)} **${fa(count)} بار** به فلش‌کارت‌ها جواب داده‌ای و ${percentText(correct / count)} جواب‌ها درست بوده.`
      : `${when(days)} فلش‌کارتی مرور نکرده‌ای.`,
    cardsToReview(facts),
  );
}

export function cardsToReview(facts: StudyFacts): string {
  if (!facts.decks.length) {
    return 'هنوز فلش‌کارتی نداری. در [دانشنامه](/knowledge) یک دسته بساز تا وقت مرورش را یادآوری کنم.';
  }
  const due = facts.decks.filter(deck => deck.dueCards);
  if (!due.length) return 'امروز نوبت مرور هیچ کارتی نیست. کارت‌هایت را به‌موقع مرور کرده‌ای.';
  // The total covers all decks, though only the first six with due cards are listed.
  return paragraphs(
    `نوبت مرور **${fa(dueCards(facts))} کارت** رسیده:`,
    bullets(due.slice(0, 6).map(({ name, dueCards: count }) => `${quote(name)}: ${fa(count)} کارت`)),
    'از [دانشنامه](/knowledge) شروعشان کن؛ هر کارت معمولاً کمتر از یک دقیقه وقت می‌برد.',
  );
}

async function allCards(facts: StudyFacts): Promise<string> {
  const { count, known, unknown } = await facts.history.cards();
  return paragraphs(
    `**${fa(count)} کارت** داری و ${known ? `**${fa(known)} تا** را یاد گرفته‌ای` : 'هنوز هیچ‌کدام را کامل یاد نگرفته‌ای'}.`,
    unknown.length > 0 && 'این‌ها را هنوز بلد نیستی:',
    bullets(unknown.map(({ front, deck }) => `${quote(front)}، از دسته‌ی ${quote(deck)}`)),
    await hardCards(facts),
  );
}

/** Which were forgotten most. */
export async function hardCards({ history }: StudyFacts): Promise<string> {
  // Reads the cards itself and not from allCards, so that it can also answer alone. With nothing
  // forgotten the sentence says so and the list is empty.
  const { forgotten } = await history.cards();
  return paragraphs(
    forgotten.length > 0
      ? 'این‌ها را بیشتر از بقیه فراموش کرده‌ای:'
      : 'هنوز کارتی نیست که یاد گرفته و بعد فراموش کرده باشی.',
    bullets(
      forgotten.map(
        ({ front, deck, lapses }) => `${quote(front)}: ${fa(lapses)} بار، از دسته‌ی ${quote(deck)}`,
      ),
    ),
  );
}
