import { computed, inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { map } from 'rxjs';
import type { FlashDeck } from '#contract/knowledge';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { saving } from '#app/core/api/saving';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { UnsavedTexts } from '#app/features/knowledge/unsaved-texts';
import { ErrorBanner } from '../error-banner';
import { CardDraft } from './card-draft';

/** The student's decks, and the forms for a new deck and a new card. */
@Injectable()
export class Decks {
  private readonly api = inject(KnowledgeApi);
  private readonly banner = inject(ErrorBanner);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly injector = inject(Injector);

  readonly list = loading<FlashDeck[]>({
    ask: () => this.api.getDecks().pipe(map(decks => decks ?? [])),
    fallback: 'دسته‌ها باز نشد.',
  });
  readonly error = computed(() => (isUnauthorized(this.list.failure()) ? '' : this.list.error()));

  readonly showDeckForm = signal(false);
  readonly newDeckName = signal('');
  readonly newDeckDesc = signal('');
  readonly creating = saving();

  private readonly _cardDraft = signal<CardDraft | null>(null);
  /** At most one deck shows its form for a new card. */
  readonly cardDraft = this._cardDraft.asReadonly();

  constructor() {
    const [, typed] = this.unsaved.find<{ name: string; description: string }>('deck') ?? [];
    this.newDeckName.set(typed?.name ?? '');
    this.newDeckDesc.set(typed?.description ?? '');
  }

  createDeck() {
    const [name, description] = [this.newDeckName(), this.newDeckDesc()];
    if (!name.trim()) return;
    const request = this.api.createDeck({ name, ...(description && { description }) });
    this.unsaved.save(this.creating, 'deck', { name, description }, request, {
      done: deck => {
        this.list.change(decks => [deck, ...decks]);
        if (this.newDeckName() !== name || this.newDeckDesc() !== description) return; // the next one, perhaps
        this.newDeckName.set('');
        this.newDeckDesc.set('');
        this.showDeckForm.set(false);
      },
      failed: failure => this.tell(failure, 'ساخت دسته انجام نشد.'),
    });
  }

  openAddCard(deck: FlashDeck) {
    this._cardDraft.set(runInInjectionContext(this.injector, () => new CardDraft(deck)));
  }

  closeAddCard() {
    this._cardDraft.set(null);
  }

  addCard() {
    const draft = this._cardDraft();
    if (!draft) return;
    const { deck, key } = draft;
    const card = draft.typed();
    if (!card.front.trim() || !card.back.trim()) return;
    this.unsaved.save(draft.saving, key, card, this.api.addCard(deck.id, card), {
      done: () => {
        this.list.change(decks =>
          decks.map(old => (old.id === deck.id ? { ...old, cardCount: old.cardCount + 1 } : old)),
        );
        const { front, back } = draft.typed();
        const isUnchanged = front === card.front && back === card.back;
        if (isUnchanged && this._cardDraft() === draft) this.closeAddCard();
      },
      failed: failure => this.tell(failure, 'افزودن کارت انجام نشد.'),
    });
  }

  private tell(failure: unknown, fallback: string) {
    this.banner.flash(errorMessage(failure, fallback));
  }
}
