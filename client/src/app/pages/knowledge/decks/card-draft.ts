import type { CardRequest, FlashDeck } from '#contract/knowledge';
import { Draft } from '#app/core/drafts/draft';

/** The two sides of a new card, from opening its form to closing it. */
export class CardDraft extends Draft<CardRequest> {
  constructor(readonly deck: FlashDeck) {
    super(`card/${deck.id}`, { front: '', back: '' });
  }
}
