import { computed, type Signal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { map, type Observable, of, switchMap } from 'rxjs';
import { whenLineIsBack } from '../phone/when-line-is-back';
import { type Loading, loading, type LoadingOptions, wasLost, wordingOf } from './loading';

export interface Page<Item, Place> {
  items: Item[];
  /** Where the next page begins: a cursor or a page number. Null after the last one. */
  next: Place | null;
}

export interface PagedList<Item> extends Omit<Loading<Item[]>, 'data' | 'set'> {
  items: Signal<Item[]>;
  hasMore: Signal<boolean>;
  loadingMore: Signal<boolean>;
  /** Why the next page did not come. `loadMore` tries it again. */
  moreError: Signal<string>;
  loadMore: () => void;
}

export interface PagedListOptions<Question, Item, Place> extends Omit<
  LoadingOptions<Question, never>,
  'ask' | 'isEmpty'
> {
  /** Asks for the page that begins at `place`, which is undefined for the first one. */
  ask: (question: Question, place: Place | undefined) => Observable<Page<Item, Place>>;
  /** What tells an item from others, by default its `id`. */
  idOf?: (item: Item) => unknown;
  /** In place of `fallback`, about a page after the first. */
  moreFallback?: string;
}

/** All pages loaded so far. `first` tells them from those of another question. */
interface Pages<Item, Place> extends Page<Item, Place> {
  first: object;
}

/**
 * A list that comes in pages. A reload begins at the first one again, and goes on where there is a `reloadOn` until the
 * list is as long as before: nobody has asked for that reload. An item that moved is not shown twice.
 */
export function pagedList<Item, Place = string, Question = true>(
  options: PagedListOptions<Question, Item, Place>,
): PagedList<Item> {
  const { question = () => true as Question, ask, idOf = ownId, fallback, moreFallback = fallback } = options;
  const askUntil = (
    length: number,
    asked: Question,
    place?: Place,
    old: Item[] = [],
  ): Observable<Page<Item, Place>> =>
    ask(asked, place).pipe(
      switchMap(({ items: added, next }) => {
        const items = withNew(old, added, idOf);
        const isEnough = next === null || items.length >= length;
        return isEnough ? of({ items, next }) : askUntil(length, asked, next, items);
      }),
    );
  const list: Loading<Pages<Item, Place>> = loading<Pages<Item, Place>, Question>({
    ...options,
    ask: asked => {
      const length = options.reloadOn ? (data()?.items.length ?? 0) : 0;
      return askUntil(length, asked).pipe(map(first => ({ ...first, first })));
    },
    isEmpty: ({ items, next }) => !items.length && next === null,
  });
  const { data } = list;
  const more = signal<{ first?: object; running?: boolean; failure?: unknown }>({});
  const current = computed(() => (more().first === data()?.first ? more() : {}));
  const untilDestroyed = takeUntilDestroyed<Page<Item, Place>>();
  const loadMore = () =>
    untracked(() => {
      const [pages, asked] = [data(), question()];
      if (!pages || pages.next === null || asked === undefined || current().running) return;
      const { first } = pages;
      const isCurrent = () => data()?.first === first;
      more.set({ first, running: true });
      ask(asked, pages.next)
        .pipe(untilDestroyed)
        .subscribe({
          next: ({ items, next }) => {
            if (!isCurrent()) return;
            more.set({});
            list.change(old => ({ first, items: withNew(old.items, items, idOf), next }));
          },
          error: (failure: unknown) => isCurrent() && more.set({ first, failure }),
        });
    });
  whenLineIsBack(() => wasLost(current().failure) && loadMore());

  return {
    ...list,
    items: computed(() => data()?.items ?? []),
    hasMore: computed(() => (data()?.next ?? null) !== null),
    loadingMore: computed(() => !!current().running),
    moreError: computed(() => (current().failure ? wordingOf(current().failure, moreFallback) : '')),
    change: edit => list.change(pages => ({ ...pages, items: edit(pages.items) })),
    loadMore,
  };
}

function withNew<Item>(old: Item[], items: Item[], idOf: (item: Item) => unknown): Item[] {
  const known = new Set(old.map(idOf));
  return [...old, ...items.filter(item => !known.has(idOf(item)))];
}

const ownId = (item: unknown) => (item as { id?: unknown }).id ?? item;
