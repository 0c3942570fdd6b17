import { ChangeDetectionStrategy, Component, effect, input } from '@angular/core';
import type { PagedList } from '#app/core/api/loading';
import { whenEndIsNear } from '#app/shared/motion/end-near';
import { Spinner } from '../spinner/spinner';

export type GrowingList = Pick<
  PagedList<unknown>,
  'items' | 'hasMore' | 'loadingMore' | 'moreError' | 'loadMore'
>;

/** Stands below a list that comes in pages and brings the next one when it comes near. */
@Component({
  selector: 'app-list-end',
  imports: [Spinner],
  templateUrl: './list-end.html',
  styleUrl: './list-end.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListEnd {
  readonly list = input.required<GrowingList>();

  constructor() {
    const lookAgain = whenEndIsNear(() => this.list().loadMore());
    effect(() => {
      this.list().items();
      lookAgain();
    });
  }
}
