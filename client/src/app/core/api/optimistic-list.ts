import { computed, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Loading } from './loading';
import { Turns } from './turns';

type Edit<Item> = (items: Item[]) => Item[];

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
  readonly items = computed(() =>
    this.edits().reduce((items, edit) => edit(items), this.source.data() ?? []),
  );

  constructor(private readonly source: Pick<Loading<Item[]>, 'data' | 'change'>) {}

  update<T>(id: string, change: Partial<Item>, request: Observable<T>, handlers?: Handlers<T>) {
    const changed = (item: Item) => (item.id === id ? { ...item, ...change } : item);
    this.edit(items => items.map(changed), this.turns.take(id, request), handlers);
  }

  remove<T>(id: string, request: Observable<T>, handlers?: Handlers<T>) {
    this.edit(items => items.filter(item => item.id !== id), request, handlers);
  }

  private edit<T>(edit: Edit<Item>, request: Observable<T>, { done, failed }: Handlers<T> = {}) {
    const withdraw = () => this.edits.update(edits => edits.filter(each => each !== edit));
    this.edits.update(edits => [...edits, edit]);
    request.subscribe({
      next: data => {
        withdraw();
        this.source.change(edit);
        done?.(data);
      },
      error: (failure: unknown) => {
        withdraw();
        failed?.(failure);
      },
    });
  }
}
