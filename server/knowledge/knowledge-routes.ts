/*
 * Maps the HTTP endpoints of notes, decks with their cards, and mistakes to the functions that run
 * the queries. Each handler passes on the user's id along with the ids from the path, and those
 * functions match rows by both, so a foreign id finds nothing. The time is read anew for each
 * request that needs it.
 */
import * as z from 'zod';
import {
  CardAnswer,
  CardRequest,
  DeckRequest,
  MistakeRequest,
  NoteQuery,
  NoteRequest,
  ReviewQuery,
  type KnowledgeEndpoints,
} from '#contract/knowledge';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import type { Context } from '../subsystem';
import { addCard, addDeck, answerCard, listDecks, listDueCards } from './decks';
import { addMistake, deleteMistake, listMistakes } from './mistakes';
import { addNote, deleteNote, findNote, listNotes, replaceNote } from './notes';

const params = z.object({ id: z.uuid() });
/** In bytes: a Persian letter takes two, and a half-space three. */
const bodyLimit = 160 * 1024;
/**
 * Here id is the deck and cardId the card.
 */
const cardParams = params.extend({ cardId: z.uuid() });

export function knowledgeRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<KnowledgeEndpoints>(api);

  serve('GET /knowledge/notes', { query: NoteQuery }, ({ userId, query }) => listNotes(sql, userId, query));
  const stored = (note: OwnedId) => findNote(sql, note);
  // The limit leaves room for the longest content: 50,000 letters of three bytes are 150,000 of
  // 163,840 bytes.
  serve('POST /knowledge/notes', { body: NoteRequest, bodyLimit, once: true }, ({ userId, newId, body }) =>
    addNote(sql, { userId, id: newId }, body, now()),
  );
  serve(
    'PUT /knowledge/notes/:id',
    { params, body: NoteRequest, bodyLimit, edits: { stored } },
    ({ userId, params, body }) => replaceNote(sql, { userId, id: params.id }, body, now()),
  );
  // Succeeds as well when the note is already gone, so a repeated delete does no harm.
  serve('DELETE /knowledge/notes/:id', { params }, ({ userId, params }) =>
    deleteNote(sql, { userId, id: params.id }),
  );

  serve('GET /knowledge/decks', {}, ({ userId }) => listDecks(sql, userId));
  serve('POST /knowledge/decks', { body: DeckRequest, once: true }, ({ userId, newId, body }) =>
    addDeck(sql, { userId, id: newId }, body, now()),
  );
  // The id in the path is the deck's, while newId becomes the card's.
  serve(
    'POST /knowledge/decks/:id/cards',
    { params, body: CardRequest, once: true },
    ({ userId, newId, params, body }) => addCard(sql, { userId, deckId: params.id, id: newId }, body, now()),
  );
  serve('GET /knowledge/decks/:id/review', { params, query: ReviewQuery }, ({ userId, params, query }) =>
    listDueCards(sql, { userId, id: params.id }, query.limit, now()),
  );
  // Both ids are plain strings, so the compiler would not notice if they were swapped; the query
  // wants the card as id and its deck as deckId.
  serve(
    'POST /knowledge/decks/:id/cards/:cardId/answer',
    { params: cardParams, body: CardAnswer, once: true },
    ({ userId, params, body }) =>
      answerCard(sql, { userId, deckId: params.id, id: params.cardId }, body.correct, now()),
  );

  serve('GET /knowledge/mistakes', {}, ({ userId }) => listMistakes(sql, userId));
  serve('POST /knowledge/mistakes', { body: MistakeRequest, once: true }, ({ userId, newId, body }) =>
    addMistake(sql, { userId, id: newId }, body, now()),
  );
  serve('DELETE /knowledge/mistakes/:id', { params }, ({ userId, params }) =>
    deleteMistake(sql, { userId, id: params.id }),
  );
}
