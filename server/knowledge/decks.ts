import type { CardRequest, DeckRequest, FlashCard, FlashDeck } from '#contract/knowledge';
import { type DayRange, nextTehranMidnight, tehranDayStart } from '#contract/rules/tehran-day';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { refuseWhenFull } from './refuse-when-full';
import { remember, type Memory } from './repetition';

const MAX_DECKS = 500;
const MAX_CARDS = 20_000;

const columns = (sql: Query) => sql`id, name, description, card_count, subject_name`;
const cardColumns = (sql: Query) => sql`cards.id, front, back`;
const deckNotFound = () => new Refusal(404, 'Knowledge.DeckNotFound', 'این دسته پیدا نشد.');

export async function listDecks(sql: Query, userId: string) {
  return sql<FlashDeck[]>`
    select ${columns(sql)} from knowledge.decks
    where user_id = ${userId} order by number desc limit ${MAX_DECKS}`;
}

export interface DueDeck extends Pick<FlashDeck, 'id' | 'name' | 'subjectName' | 'cardCount'> {
  dueCards: number;
}

/** The decks with cards, those with the most due ones first. */
export async function listDueDecks(sql: Query, userId: string, limit: number, now: Date) {
  return sql<DueDeck[]>`
    select id, name, subject_name, card_count, due_cards
    from knowledge.decks, lateral (
      select count(*) as due_cards from knowledge.cards where deck_id = decks.id and due <= ${now}
    ) due
    where user_id = ${userId} and card_count > 0 order by due_cards desc, number desc limit ${limit}`;
}

export async function addDeck(sql: Query, { userId, id }: OwnedId, deck: DeckRequest, now: Date) {
  await refuseWhenFull(sql, 'decks', {
    userId,
    most: MAX_DECKS,
    message: 'به سقف ۵۰۰ دسته رسیده‌اید. کارت‌های تازه را به دسته‌های قبلی اضافه کنید.',
  });
  const { name, description, subjectName } = deck;
  const texts = { name, description: description || null, subjectName: subjectName || null };
  const [added] = await sql<[FlashDeck]>`
    insert into knowledge.decks ${sql({ id, userId, ...texts, createdAt: now })} returning ${columns(sql)}`;
  return added;
}

/** The new card is due at once. */
export async function addCard(
  sql: Sql,
  { userId, deckId, id }: OwnedId & { deckId: string },
  card: CardRequest,
  now: Date,
) {
  return sql.begin(async tx => {
    const [deck] = await tx<{ cardCount: number }[]>`
      select card_count from knowledge.decks where id = ${deckId} and user_id = ${userId} for no key update`;
    if (!deck) throw deckNotFound();
    if (deck.cardCount >= MAX_CARDS) {
      throw new Refusal(409, 'Knowledge.Full', 'این دسته با ۲۰ هزار کارت پر شده است. یک دسته‌ی تازه بسازید.');
    }
    const row = { ...card, id, deckId, createdAt: now, due: now };
    const [added] = await tx<[FlashCard]>`
      insert into knowledge.cards ${tx(row)} returning ${cardColumns(tx)}`;
    await tx`update knowledge.decks set card_count = card_count + 1 where id = ${deckId}`;
    return added;
  });
}

/** The cards that are due, those that wait longest first. */
export async function listDueCards(sql: Query, { userId, id }: OwnedId, limit: number, now: Date) {
  const [deck] = await sql`select 1 from knowledge.decks where id = ${id} and user_id = ${userId}`;
  if (!deck) throw deckNotFound();
  return sql<FlashCard[]>`
    select ${cardColumns(sql)} from knowledge.cards
    where deck_id = ${id} and due <= ${now} order by due, number limit ${limit}`;
}

const MAX_QUIZ_CARDS = 300;
/** They are chosen from so many of each deck, those due first: to read 20,000 takes long. */
const MAX_QUIZ_CHOICE = 1000;
/** In characters: longer sides are texts to read, not questions and answers. */
const LONGEST_QUIZ_SIDE = 200;

export interface QuizCard extends Pick<FlashCard, 'front' | 'back'> {
  deckId: string;
}

/** Cards with short sides from some of the student's decks, in any order. */
export async function listQuizCards(sql: Query, userId: string, deckIds: string[]) {
  return sql<QuizCard[]>`
    select deck_id, front, back
    from knowledge.decks, lateral (
      select deck_id, front, back from knowledge.cards where deck_id = decks.id
      order by due, number limit ${MAX_QUIZ_CHOICE}
    ) cards
    where user_id = ${userId} and id = any(${deckIds})
      and length(front) <= ${LONGEST_QUIZ_SIDE} and length(back) <= ${LONGEST_QUIZ_SIDE}
    order by random() limit ${MAX_QUIZ_CARDS}`;
}

export interface CardMemory {
  count: number;
  /** Those that are past learning. */
  known: number;
  /** Those that were learned and forgotten most often. */
  forgotten: { front: string; deck: string; lapses: number }[];
  /** Some of those that are not past learning, the next ones first. */
  unknown: { front: string; deck: string }[];
}

const MAX_SHOWN = 5;

/** How well the student knows the cards of all decks. */
export async function findCardMemory(sql: Query, userId: string): Promise<CardMemory> {
  const own = sql`knowledge.cards join knowledge.decks on decks.id = deck_id where user_id = ${userId}`;
  const [counts] = await sql<[Pick<CardMemory, 'count' | 'known'>]>`
    select count(*), count(*) filter (where state = 2) as known from ${own}`;
  const forgotten = await sql<CardMemory['forgotten']>`
    select left(front, 200) as front, name as deck, lapses from ${own} and lapses > 0
    order by lapses desc, due limit ${MAX_SHOWN}`;
  const unknown = await sql<CardMemory['unknown']>`
    select left(front, 200) as front, name as deck from ${own} and state <> 2 order by due limit ${MAX_SHOWN}`;
  return { ...counts, forgotten: [...forgotten], unknown: [...unknown] };
}

export interface CardAnswers {
  count: number;
  correct: number;
}

/** Those given from one Tehran day to another, both as yyyy-mm-dd and included. */
export async function countCardAnswers(
  sql: Query,
  userId: string,
  { from, to }: DayRange,
): Promise<CardAnswers> {
  const end = nextTehranMidnight(tehranDayStart(to));
  const [counts] = await sql<[CardAnswers]>`
    select count(*), count(*) filter (where correct) as correct from knowledge.answers
    where user_id = ${userId} and answered_at >= ${tehranDayStart(from)} and answered_at < ${end}`;
  return counts;
}

export async function answerCard(
  sql: Sql,
  { userId, deckId, id }: OwnedId & { deckId: string },
  correct: boolean,
  now: Date,
) {
  await sql.begin(async tx => {
    const [memory] = await tx<Memory[]>`
      select due, stability, difficulty, state, reps, lapses, scheduled_days, learning_steps, last_review
      from knowledge.cards
      where id = ${id} and deck_id = (select id from knowledge.decks where id = ${deckId} and user_id = ${userId})
      for update`;
    if (!memory) throw new Refusal(404, 'Knowledge.CardNotFound', 'این کارت پیدا نشد.');
    await tx`update knowledge.cards set ${tx(remember(memory, correct, now))} where id = ${id}`;
    await tx`insert into knowledge.answers ${tx({ cardId: id, userId, correct, answeredAt: now })}`;
  });
}
