/*
 * Holds the list of decks and the two forms that add to it. Each form is a draft that does its own
 * saving, and the list is changed locally once the server has agreed, without loading it again. A
 * form closes after a save only if it was not edited in the meantime, so text typed while waiting
 * is kept.
 */
import { inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { map } from 'rxjs';
import type { FlashDeck } from '#contract/knowledge';
import { errorMessage } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { withFirst } from '#app/core/api/with-first';
import { revalidation } from '#app/core/revalidation';
import { Draft } from '#app/core/drafts/draft';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { ErrorBanner } from '../error-banner';
import { CardDraft } from './card-draft';

/** The student's decks, and the forms for a new deck and a new card. */
@Injectable()
export class Decks {
  private readonly api = inject(KnowledgeApi);
  private readonly banner = inject(ErrorBanner);
  /**
   * Needed by `openAddCard`, which runs long after the store was constructed.
   */
  private readonly injector = inject(Injector);

  readonly list = loading<FlashDeck[]>({
    ask: () => this.api.getDecks().pipe(map(decks => decks ?? [])),
    reloadOn: revalidation,
    fallback: 'دسته‌ها باز نشد.',
  });

  readonly showDeckForm = signal(false);
  readonly newDeck = new Draft('deck', { name: '', description: '' });

  private readonly _cardDraft = signal<CardDraft | null>(null);
  /** At most one deck shows its form for a new card. */
  readonly cardDraft = this._cardDraft.asReadonly();

  createDeck() {
    // A name of nothing but spaces is not sent. The text itself goes out untrimmed.
    if (!this.newDeck.value().name.trim()) return;
    this.newDeck.save(
      ({ name, description }, key) => this.api.createDeck({ name, ...(description && { description }) }, key),
      {
        done: deck => {
          // Puts the new deck into the list as the server returned it.
          this.list.change(decks => withFirst(decks, deck));
          if (!this.newDeck.isEdited()) this.showDeckForm.set(false);
        },
        failed: failure => this.tell(failure, 'ساخت دسته انجام نشد.'),
      },
    );
  }

  openAddCard(deck: FlashDeck) {
    // Called from an event there is no injection context, so the draft is given this store's own.
    this._cardDraft.set(runInInjectionContext(this.injector, () => new CardDraft(deck)));
  }

  /**
   * Discards what was typed as well as hiding the form, unlike the closing after a save.
   */
  cancelAddCard() {
    this._cardDraft()?.discard();
    this._cardDraft.set(null);
  }

  addCard() {
    const draft = this._cardDraft();
    if (!draft) return;
    // Taken from the draft, so the card and the count go to the same deck even if another form is
    // opened meanwhile.
    const { deck } = draft;
    const card = draft.value();
    if (!card.front.trim() || !card.back.trim()) return;
    draft.save((card, key) => this.api.addCard(deck.id, card, key), {
      done: () => {
        // Adds one to this deck alone, from 4 to 5 for instance, and leaves the other decks as the
        // same objects.
        this.list.change(decks =>
          decks.map(old => (old.id === deck.id ? { ...old, cardCount: old.cardCount + 1 } : old)),
        );
        // By now the form may belong to another deck, and that one must stay open.
        if (!draft.isEdited() && this._cardDraft() === draft) this._cardDraft.set(null);
      },
      failed: failure => this.tell(failure, 'افزودن کارت انجام نشد.'),
    });
  }

  private tell(failure: unknown, fallback: string) {
    this.banner.flash(errorMessage(failure, fallback));
  }
}
