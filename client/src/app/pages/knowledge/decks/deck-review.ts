/*
 * Runs a review from the choice of a deck to its last card. `startReview` fetches the due cards,
 * `revealAnswer` turns the current one, and `answerCard` records the reply and moves on without
 * waiting for the server. The list, the index and the state are signals that change only in here;
 * others get read-only views.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { FlashCard, FlashDeck } from '#contract/knowledge';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { KnowledgeApi } from '#app/features/knowledge/knowledge-api';
import { ErrorBanner } from '../error-banner';

/** `answer`: the back of the card is shown. */
export type ReviewState = 'idle' | 'reviewing' | 'answer';

/** Goes through the cards of a deck that are due. The server decides when each comes back. */
@Injectable()
export class DeckReview {
  private readonly api = inject(KnowledgeApi);
  private readonly banner = inject(ErrorBanner);
  private readonly _state = signal<ReviewState>('idle');
  private readonly _cards = signal<readonly FlashCard[]>([]);
  private readonly _index = signal(0);
  readonly state = this._state.asReadonly();
  /** Empty once the last one was answered. */
  readonly cards = this._cards.asReadonly();
  readonly index = this._index.asReadonly();
  /**
   * Undefined when there are no cards, which `answerCard` relies on to do nothing.
   */
  readonly card = computed(() => this._cards()[this._index()]);
  /**
   * The deck that the cards on show belong to. It is set with them, not on the click, so answers
   * go to the right deck while another is loading.
   */
  private deckId = '';
  private question?: Subscription;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.question?.unsubscribe());
  }

  startReview({ id }: FlashDeck) {
    this.question?.unsubscribe(); // only the deck that was chosen last opens
    this.question = this.api.getReviewCards(id).subscribe({
      next: cards => {
        // With nothing due, the review stays as it was.
        if (!cards?.length) return;
        this.deckId = id;
        this._cards.set(cards);
        this._index.set(0);
        this._state.set('reviewing');
      },
      error: failure => this.tell(failure, 'کارت‌های مرور باز نشد.'),
    });
  }

  revealAnswer() {
    this._state.set('answer');
  }

  /** Goes on at once. */
  answerCard(correct: boolean) {
    const card = this.card();
    if (!card) return;
    // Not tied to the store's life, so leaving the page does not cancel an answer that is being
    // sent.
    this.api.recordAnswer(this.deckId, card.id, correct).subscribe({
      error: failure => this.tell(failure, 'ثبت پاسخ ذخیره نشد؛ پیشرفت این کارت ممکن است ثبت نشود.'),
    });
    // With three cards, index 1 goes on to 2, and index 2 ends the list because 3 is not below 3.
    if (this._index() + 1 < this._cards().length) {
      this._index.update(index => index + 1);
      this._state.set('reviewing');
    } else {
      // The state is left alone; the emptied list is what marks the end until `endReview` is
      // called.
      this._cards.set([]);
    }
  }

  endReview() {
    // Otherwise cards that arrive late would open the review again.
    this.question?.unsubscribe();
    this._state.set('idle');
    this._cards.set([]);
  }

  private tell(failure: unknown, fallback: string) {
    // An unauthorized failure gets no banner here.
    if (!isUnauthorized(failure)) this.banner.flash(errorMessage(failure, fallback));
  }
}
