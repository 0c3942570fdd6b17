/*
 * Sends the knowledge requests to the server through one typed `ask` and hands back its
 * observables, holding no data itself. Several changes are followed by a `tap` that reports to
 * analytics, and new notes and cards are also recorded as engagement. A `tap` runs only when a
 * reply arrives as a value, so a refused or failed request is neither reported nor recorded.
 */
import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import type {
  CardRequest,
  DeckRequest,
  KnowledgeEndpoints,
  KnowledgeNote,
  MistakeRequest,
  NoteRequest,
} from '#contract/knowledge';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { randomId } from '#app/core/api/new-id';
import { serverApi } from '#app/core/api/server-api';
import { EngagementTracker } from '../engagement/engagement-tracker';

/** Notes, decks of cards and mistakes. Who shows them keeps them. */
@Injectable({ providedIn: 'root' })
export class KnowledgeApi {
  private readonly ask = serverApi<KnowledgeEndpoints>();
  private readonly analytics = inject(AnalyticsService);
  private readonly engagement = inject(EngagementTracker);

  /** The newest first, from `before` on, which is the id of the last note one has. */
  getNotes(subjectId?: string, search?: string, before?: string) {
    // An empty string becomes undefined, so that no empty filter is sent; text of spaces alone
    // passes as it is.
    const query = { subjectId: subjectId || undefined, search: search || undefined, before };
    return this.ask('GET /knowledge/notes', { query });
  }

  /**
   * The caller may pass `newId` and hold it steady over several tries, as `Draft` does with its
   * own, so that they stand for one note.
   */
  createNote(note: NoteRequest, newId?: string) {
    return this.ask('POST /knowledge/notes', { body: note, newId }).pipe(
      tap(() => {
        // An empty subject name is reported as "none" too, not only a missing one.
        this.analytics.track(AnalyticsEvent.NoteCreated, { subject: note.subjectName || 'none' });
        // The tracker ignores a second "knowledge" within its gap, so several cards added in quick
        // succession may count as one activity.
        this.engagement.record('knowledge');
      }),
    );
  }

  /**
   * `before` is the note as the caller last had it; it gives the id for the path and is also
   * handed to `ask` next to the new content.
   */
  updateNote(before: KnowledgeNote, note: NoteRequest) {
    return this.ask('PUT /knowledge/notes/:id', { path: { id: before.id }, body: note, before }).pipe(
      tap(() => this.analytics.track(AnalyticsEvent.NoteUpdated)),
    );
  }

  deleteNote(id: string) {
    return this.ask('DELETE /knowledge/notes/:id', { path: { id } });
  }

  getDecks() {
    return this.ask('GET /knowledge/decks');
  }

  /**
   * Unlike a note or a card, a new deck is reported but not recorded as engagement.
   */
  createDeck(deck: DeckRequest, newId?: string) {
    return this.ask('POST /knowledge/decks', { body: deck, newId }).pipe(
      tap(() => this.analytics.track(AnalyticsEvent.DeckCreated, { subject: deck.subjectName || 'none' })),
    );
  }

  addCard(deckId: string, card: CardRequest, newId?: string) {
    return this.ask('POST /knowledge/decks/:id/cards', { path: { id: deckId }, body: card, newId }).pipe(
      tap(() => {
        this.analytics.track(AnalyticsEvent.CardAdded);
        this.engagement.record('knowledge');
      }),
    );
  }

  /** The cards that are due, in the order in which they are to be shown. */
  getReviewCards(deckId: string, limit = 20) {
    return this.ask('GET /knowledge/decks/:id/review', { path: { id: deckId }, query: { limit } });
  }

  /** Nobody gives the same answer again for want of a reply, so each counts: the card may soon be due again. */
  recordAnswer(deckId: string, cardId: string, correct: boolean) {
    // The id is made anew on each call, so two equal answers to one card go out under different
    // keys and both count. Elsewhere here the caller chooses the id.
    const given = { path: { id: deckId, cardId }, body: { correct }, newId: randomId() };
    return this.ask('POST /knowledge/decks/:id/cards/:cardId/answer', given).pipe(
      tap(() => this.analytics.track(AnalyticsEvent.CardReviewed, { result: correct ? 'correct' : 'wrong' })),
    );
  }

  getMistakes() {
    return this.ask('GET /knowledge/mistakes');
  }

  createMistake(mistake: MistakeRequest, newId?: string) {
    return this.ask('POST /knowledge/mistakes', { body: mistake, newId }).pipe(
      tap(() => this.analytics.track(AnalyticsEvent.MistakeLogged)),
    );
  }

  deleteMistake(id: string) {
    return this.ask('DELETE /knowledge/mistakes/:id', { path: { id } });
  }
}
