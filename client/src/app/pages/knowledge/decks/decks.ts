import { computed, inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { map } from 'rxjs';
import type { FlashDeck } from '#contract/knowledge';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { withFirst } from '#app/core/api/with-first';
import { seenAgain } from '#app/core/seen-again';
import { Draft } from '#app/core/drafts/draft';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { ErrorBanner } from '../error-banner';
import { CardDraft } from './card-draft';

/** The student's decks, and the forms for a new deck and a new card. */
@Injectable()
export class Decks {
  private readonly api = inject(KnowledgeApi);
  private readonly banner = inject(ErrorBanner);
  private readonly injector = inject(Injector);

  readonly list = loading<FlashDeck[]>({
    ask: () => this.api.getDecks().pipe(map(decks => decks ?? [])),
    reloadOn: seenAgain,
    fallback: 'دسته‌ها باز نشد.',
  });
  readonly error = computed(() => (isUnauthorized(this.list.failure()) ? '' : this.list.error()));

  readonly showDeckForm = signal(false);
  readonly newDeck = new Draft('deck', { name: '', description: '' });

  private readonly _cardDraft = signal<CardDraft | null>(null);
  /** At most one deck shows its form for a new card. */
  readonly cardDraft = this._cardDraft.asReadonly();

  constructor() {
    this.newDeck.watch(() => this.list.data() ?? []);
  }

  createDeck() {
    const { name, description } = this.newDeck.typed();
    if (!name.trim()) return;
    this.newDeck.save(
      this.api.createDeck({ name, ...(description && { description }) }, this.newDeck.newId),
      {
        done: deck => {
          this.list.change(decks => withFirst(decks, deck));
          if (!this.newDeck.isUnsaved) this.showDeckForm.set(false);
          this.newDeck.clearSaved();
        },
        failed: failure => this.tell(failure, 'ساخت دسته انجام نشد.'),
      },
    );
  }

  openAddCard(deck: FlashDeck) {
    this._cardDraft.set(runInInjectionContext(this.injector, () => new CardDraft(deck)));
  }

  /** What is just being sent stays until it has arrived. */
  cancelAddCard() {
    const draft = this._cardDraft();
    if (!draft?.saving.busy()) draft?.discard();
    this.closeAddCard();
  }

  addCard() {
    const draft = this._cardDraft();
    if (!draft) return;
    const { deck } = draft;
    const card = draft.typed();
    if (!card.front.trim() || !card.back.trim()) return;
    draft.save(this.api.addCard(deck.id, card, draft.newId), {
      done: () => {
        this.list.change(decks =>
          decks.map(old => (old.id === deck.id ? { ...old, cardCount: old.cardCount + 1 } : old)),
        );
        if (!draft.isUnsaved && this._cardDraft() === draft) this.closeAddCard();
      },
      failed: failure => this.tell(failure, 'افزودن کارت انجام نشد.'),
    });
  }

  private closeAddCard() {
    this._cardDraft()?.close();
    this._cardDraft.set(null);
  }

  private tell(failure: unknown, fallback: string) {
    this.banner.flash(errorMessage(failure, fallback));
  }
}
