import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import type { PagedList } from '#app/core/api/loading';
import { Spinner } from '../spinner/spinner';

/** How far below the screen the end may be when the next page is asked for. */
const AHEAD = '600px';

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
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroy = inject(DestroyRef);
    afterNextRender(() => {
      if (typeof IntersectionObserver === 'undefined') return;
      const observer = new IntersectionObserver(
        entries => entries.some(({ isIntersecting }) => isIntersecting) && this.list().loadMore(),
        { rootMargin: AHEAD },
      );
      observer.observe(host);
      destroy.onDestroy(() => observer.disconnect());
    });
  }
}
