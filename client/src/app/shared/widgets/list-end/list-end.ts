import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import type { PagedList } from '#app/core/api/loading';
import { Spinner } from '../spinner/spinner';

/** How far below the screen the end may be when the next page is asked for. The second is for lists that scroll. */
const options = { rootMargin: '600px', scrollMargin: '600px' };

/** Stands below a list that comes in pages and brings the next one when it comes near. */
@Component({
  selector: 'app-list-end',
  imports: [Spinner],
  templateUrl: './list-end.html',
  styleUrl: './list-end.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListEnd {
  readonly list =
    input.required<Pick<PagedList<unknown>, 'hasMore' | 'loadingMore' | 'moreError' | 'loadMore'>>();

  constructor() {
    if (typeof IntersectionObserver === 'undefined') return;
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const observer = new IntersectionObserver(
      entries => entries.some(({ isIntersecting }) => isIntersecting) && this.list().loadMore(),
      options,
    );
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    effect(() => {
      const { hasMore, loadingMore, moreError } = this.list();
      observer.unobserve(host);
      // Observed anew it tells at once whether the end is still near.
      if (hasMore() && !loadingMore() && !moreError()) observer.observe(host);
    });
  }
}
