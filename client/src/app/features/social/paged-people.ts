import { computed, type Signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import type { UserSearchRow } from '#contract/social';
import { pagedList, type PagedList } from '#app/core/api/loading';

/** Whoever wants to see more people searches more precisely. */
const MOST = 300;

export interface PagedPeople extends PagedList<UserSearchRow> {
  /** It takes no more, though there may be more. */
  capped: Signal<boolean>;
  /** Everybody is here. */
  ended: Signal<boolean>;
  patch: (id: string, changes: Partial<UserSearchRow>) => void;
}

/** People page by page. An empty page is the last one. Make it where you may inject. */
export function pagedPeople<Question>(
  question: () => Question | undefined,
  ask: (question: Question, page: number) => Observable<UserSearchRow[]>,
): PagedPeople {
  const list = pagedList<UserSearchRow, number, Question>({
    question,
    ask: (asked, page = 1) =>
      ask(asked, page).pipe(map(items => ({ items, next: items.length ? page + 1 : null }))),
    fallback: 'کمی بعد دوباره امتحان کنید.',
    moreFallback: 'ادامه فهرست بارگذاری نشد.',
  });
  const capped = computed(() => list.items().length >= MOST);
  return {
    ...list,
    capped,
    ended: computed(() => list.phase() === 'ready' && !list.hasMore()),
    loadMore: () => !capped() && list.loadMore(),
    patch: (id, changes) =>
      list.change(people => people.map(person => (person.id === id ? { ...person, ...changes } : person))),
  };
}
