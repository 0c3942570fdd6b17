import { inject, signal } from '@angular/core';
import type { CardRequest, FlashDeck } from '#contract/knowledge';
import { saving } from '#app/core/api/saving';
import { UnsavedTexts } from '#app/features/knowledge/unsaved-texts';

/** The two sides of a new card, from opening its form to closing it. */
export class CardDraft {
  readonly saving = saving();
  readonly key: string;
  readonly front = signal('');
  readonly back = signal('');

  constructor(readonly deck: FlashDeck) {
    this.key = `card/${deck.id}`;
    const [, typed] = inject(UnsavedTexts).find<{ front: string; back: string }>(this.key) ?? [];
    this.front.set(typed?.front ?? '');
    this.back.set(typed?.back ?? '');
  }

  typed(): CardRequest {
    return { front: this.front(), back: this.back() };
  }
}
