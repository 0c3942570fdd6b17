import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { DeckReview } from './deck-review';

/** One card after the other, and the end of the review. */
@Component({
  selector: 'review-view',
  imports: [Icon, UiButton],
  templateUrl: './review-view.html',
  styleUrl: './review-view.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ReviewView {
  protected readonly review = inject(DeckReview);
  /** The buttons change with each step, and the one that had the focus is gone. */
  private readonly next = viewChild<string, ElementRef<HTMLElement>>('next', { read: ElementRef });
  /** Where the texts begin. */
  private readonly question = viewChild<ElementRef<HTMLElement>>('question');
  private readonly answer = viewChild<ElementRef<HTMLElement>>('answer');

  constructor() {
    afterRenderEffect(() => {
      const next = this.next()?.nativeElement;
      next?.focus({ preventScroll: true });
      next?.scrollIntoView({ block: 'nearest' }); // on a small screen it lies below the fold
      // A text that has no room beside it is read from its first line.
      const text = this.review.state() === 'answer' ? this.answer() : this.question();
      text?.nativeElement.scrollIntoView({ block: 'nearest' });
    });
  }
}
