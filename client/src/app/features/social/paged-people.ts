import { computed, type Signal, untracked } from '@angular/core';
import { map, type Observable } from 'rxjs';
import type { UserSearchRow } from '#contract/social';
import { pagedList, type PagedList } from '#app/core/api/paged-list';

/** Whoever wants to see more people searches more precisely. */
const MAX_PEOPLE = 300;
/** So many pages in a row that bring nobody new end the list: it moves faster than one reads. */
const MAX_REPEATED = 2;

export interface PagedPeople extends PagedList<UserSearchRow> {
  /** It takes no more, though there may be more. */
  capped: Signal<boolean>;
  /** Everybody is here. */
  ended: Signal<boolean>;
  patch: (id: string, changes: Partial<UserSearchRow>) => void;
}

/** People page by page. A short page is no end, an empty one is. Make it where you may inject. */
export function pagedPeople<Question>(
  question: () => Question | undefined,
  ask: (question: Question, page: number) => Observable<UserSearchRow[]>,
): PagedPeople {
  let repeated = 0;
  const list: PagedList<UserSearchRow> = pagedList<UserSearchRow, number, Question>({
    question,
    ask: (asked, page = 1) =>
      ask(asked, page).pipe(
        map(items => {
          const known = new Set(page === 1 ? [] : untracked(list.items).map(({ id }) => id));
          repeated = items.every(({ id }) => known.has(id)) ? repeated + 1 : 0;
          return { items, next: items.length && repeated < MAX_REPEATED ? page + 1 : null };
        }),
      ),
    fallback: 'کمی بعد دوباره امتحان کنید.',
    moreFallback: 'ادامه فهرست بارگذاری نشد.',
  });
  const capped = computed(() => list.items().length >= MAX_PEOPLE);
  return {
    ...list,
    capped,
    ended: computed(() => list.phase() === 'ready' && !list.hasMore()),
    loadMore: () => !capped() && list.loadMore(),
    patch: (id, changes) =>
      list.change(people => people.map(person => (person.id === id ? { ...person, ...changes } : person))),
  };
}
