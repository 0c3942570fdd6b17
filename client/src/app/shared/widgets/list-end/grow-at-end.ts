import { effect } from '@angular/core';
import type { PagedList } from '#app/core/api/paged-list';
import { whenEndIsNear } from '#app/shared/motion/end-near';

export type GrowingList = Pick<
  PagedList<unknown>,
  'items' | 'hasMore' | 'loadingMore' | 'moreError' | 'loadMore'
>;

/**
 * Brings the next page when the host, which stands below the list, comes near. One that failed is left to whoever
 * asks for it again. Call it where you may inject.
 */
export function growAtEnd(list: () => GrowingList) {
  const lookAgain = whenEndIsNear(() => !list().moreError() && list().loadMore());
  effect(() => {
    list().items();
    lookAgain();
  });
}
