import { computed, inject, signal } from '@angular/core';
import { map } from 'rxjs';
import type { FlashDeck } from '#contract/knowledge';
import { loading } from '#app/core/api/loading';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { toolError } from '../frame/tool-error';

/** Reviews a deck with cards that turn over. */
export class Flashcards {
  private readonly api = inject(KnowledgeApi);
  private readonly deckList = loading({ ask: () => this.api.getDecks().pipe(map(decks => decks ?? [])) });
  readonly decks = computed(() => this.deckList.data() ?? []);
  readonly decksBusy = this.deckList.busy;
  readonly decksError = computed(() => toolError(this.deckList.failure(), 'دسته‌ها باز نشد.'));

  readonly selectedDeck = signal<FlashDeck | null>(null);
  /** Each choice asks for a queue of its own, also of the same deck. */
  private readonly round = signal(0);
  private readonly queue = loading({
    question: () => {
      const deck = this.selectedDeck();
      return deck ? { deckId: deck.id, round: this.round() } : undefined;
    },
    ask: ({ deckId }) => this.api.getReviewCards(deckId).pipe(map(cards => cards ?? [])),
  });
  readonly cards = computed(() => this.queue.data() ?? []);
  readonly cardsBusy = this.queue.busy;
  readonly cardsError = computed(() => toolError(this.queue.failure(), 'کارت‌ها باز نشد.'));

  readonly index = signal(0);
  readonly flipped = signal(false);
  readonly correct = signal(0);
  readonly wrong = signal(0);
  readonly currentCard = computed(() => this.cards()[this.index()]);
  /** Also when nothing was due. */
  readonly done = computed(() => this.queue.data() !== undefined && !this.currentCard());
  /** Of the cards answered. */
  readonly share = computed(() => (this.cards().length ? this.index() / this.cards().length : 0));

  open() {
    this.loadDecks();
  }

  loadDecks() {
    this.leaveDeck();
    this.deckList.reload();
  }

  selectDeck(deck: FlashDeck) {
    this.selectedDeck.set(deck);
    this.round.update(round => round + 1);
    this.index.set(0);
    this.flipped.set(false);
    this.correct.set(0);
    this.wrong.set(0);
  }

  leaveDeck() {
    this.selectedDeck.set(null);
  }

  flip() {
    this.flipped.update(flipped => !flipped);
  }

  /** Goes on at once. An answer that does not arrive is not missed here: the card just comes back sooner. */
  answer(known: boolean) {
    const [card, deck] = [this.currentCard(), this.selectedDeck()];
    if (!card || !deck) return;
    this.api.recordAnswer(deck.id, card.id, known).subscribe({ error: () => undefined });
    (known ? this.correct : this.wrong).update(count => count + 1);
    this.index.update(index => index + 1);
    this.flipped.set(false);
  }
}
