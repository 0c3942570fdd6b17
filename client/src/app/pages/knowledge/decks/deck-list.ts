/*
 * Gives the template the decks, the running review and two helpers for how a deck looks. It holds
 * no state of its own: the template works directly on the two stores.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { firstLetter } from '#app/shared/persian/first-letter';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { tintOf } from '../tint';
import { DeckReview } from './deck-review';
import { Decks } from './decks';

/** The decks, and the forms with which they grow. */
@Component({
  selector: 'deck-list',
  imports: [EmptyState, Icon, SectionState, Spinner, UiButton],
  templateUrl: './deck-list.html',
  styleUrl: './deck-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DeckList {
  /**
   * Neither store is provided here, so an ancestor has to provide both. They can then be shared
   * with other parts of the page.
   */
  protected readonly decks = inject(Decks);
  protected readonly review = inject(DeckReview);
  /**
   * A template reaches only members of its component, so imported functions have to be put on it.
   */
  protected readonly tintOf = tintOf;
  protected readonly firstLetter = firstLetter;
}
