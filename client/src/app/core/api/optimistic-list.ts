import { computed, type Signal, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { Turns } from './turns';

/** What `pagedList` gives, or `loading` of a list. */
type Source<Item> = ({ items: Signal<readonly Item[]> } | { data: Signal<readonly Item[] | undefined> }) & {
  change: (edit: (items: Item[]) => Item[]) => void;
};

interface Edit<Item> {
  apply: (items: Item[]) => Item[];
}

interface Handlers<T> {
  done?: (data: T) => void;
  failed?: (failure: unknown) => void;
}

/**
 * A list whose edits show at once, while the server is still asked. They are laid over the source, so that a
 * refused one takes back nothing but itself, and its item stands again where it was. Of one item the last change holds.
 */
export class OptimisticList<Item extends { id: string }> {
  private readonly turns = new Turns();
  private readonly edits = signal<readonly Edit<Item>[]>([]);
  readonly items = computed(() => {
    const stored = 'items' in this.source ? this.source.items() : (this.source.data() ?? []);
    return this.edits().reduce((items, { apply }) => apply(items), [...stored]);
  });

  constructor(private readonly source: Source<Item>) {}

  update<T>(id: string, change: Partial<Item>, request: Observable<T>, handlers?: Handlers<T>) {
    const changed = (item: Item) => (item.id === id ? { ...item, ...change } : item);
    this.edit(items => items.map(changed), this.turns.take(id, request), handlers);
  }

  remove<T>(id: string, request: Observable<T>, handlers?: Handlers<T>) {
    this.edit(items => items.filter(item => item.id !== id), request, handlers);
  }

  /** For edits of several items. `apply` may run several times, and on lists that have changed meanwhile. */
  edit<T>(apply: (items: Item[]) => Item[], request: Observable<T>, { done, failed }: Handlers<T> = {}) {
    const edit = { apply };
    const withdraw = () => this.edits.update(edits => edits.filter(each => each !== edit));
    this.edits.update(edits => [...edits, edit]);
    request.subscribe({
      next: data => {
        withdraw();
        this.source.change(apply);
        done?.(data);
      },
      error: (failure: unknown) => {
        withdraw();
        failed?.(failure);
      },
    });
  }
}
