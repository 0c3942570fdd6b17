import type { FlashDeck } from '#contract/knowledge';
import { Additions } from '#app/core/drafts/additions';

/** The two sides of a new card, from opening its form to closing it. */
export class CardDraft extends Additions<'front' | 'back'> {
  constructor(readonly deck: FlashDeck) {
    super(`card/${deck.id}`, { front: '', back: '' });
  }
}
