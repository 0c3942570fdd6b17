import { computed, signal } from '@angular/core';
import type { NotificationItem } from './notification-item';

interface Feed {
  items: readonly NotificationItem[];
  /** How many unread ones are older than the list reaches. */
  unlisted: number;
}

export interface Change {
  apply: (feed: Feed) => Feed;
  /** When the server had made it its own: a list asked for later has it in it. */
  ended: number;
}

const EMPTY: Feed = { items: [], unlisted: 0 };
const unreadAmong = (items: readonly NotificationItem[]) => items.filter(({ isRead }) => !isRead).length;

/**
 * The list as the server gave it, with all that has happened since laid over it. So a refused edit takes
 * nothing back but itself, and a list that was long on its way undoes nothing.
 */
export class NotificationList {
  private readonly listed = signal(EMPTY);
  private readonly changes = signal<readonly Change[]>([]);
  private readonly feed = computed(() =>
    this.changes().reduce((feed, { apply }) => apply(feed), this.listed()),
  );
  readonly items = computed(() => this.feed().items);
  readonly unreadCount = computed(() => this.feed().unlisted + unreadAmong(this.items()));

  /** Counts all that happens here. */
  private time = 0;

  now(): number {
    return this.time;
  }

  /** Whether the server still has an edit to answer. */
  isBusy(): boolean {
    return this.changes().some(({ ended }) => ended === Infinity);
  }

  /** Takes what the server listed when it was asked at that time. `isWhole`: there are no older ones. */
  replace(items: readonly NotificationItem[], isWhole: boolean, asked: number) {
    const unlisted = isWhole ? 0 : Math.max(0, this.unreadCount() - unreadAmong(items));
    this.listed.set({ items, unlisted });
    this.changes.update(changes => changes.filter(({ ended }) => ended > asked));
  }

  clear() {
    this.time++;
    this.listed.set(EMPTY);
    this.changes.set([]);
  }

  setCount(count: number) {
    this.add(({ items }) => ({ items, unlisted: Math.max(0, count - unreadAmong(items)) }), ++this.time);
  }

  arrive(item: NotificationItem) {
    this.add(
      ({ items, unlisted }) => ({
        items: items.some(({ id }) => id === item.id) ? items : [item, ...items],
        unlisted,
      }),
      ++this.time,
    );
  }

  markRead(id: string): Change {
    return this.edit(({ items, unlisted }) => {
      const isListed = items.some(item => item.id === id);
      return {
        items: items.map(item => (item.id === id ? { ...item, isRead: true } : item)),
        unlisted: isListed ? unlisted : Math.max(0, unlisted - 1),
      };
    });
  }

  markAllRead(): Change {
    const known = new Set(this.items().map(({ id }) => id));
    return this.edit(({ items }) => ({
      items: items.map(item => (known.has(item.id) ? { ...item, isRead: true } : item)),
      unlisted: 0,
    }));
  }

  remove(id: string): Change {
    return this.edit(({ items, unlisted }) => ({ items: items.filter(item => item.id !== id), unlisted }));
  }

  confirm(change: Change) {
    this.time++;
    const ended = this.time;
    this.changes.update(changes => changes.map(each => (each === change ? { ...each, ended } : each)));
  }

  undo(change: Change) {
    this.time++;
    this.changes.update(changes => changes.filter(each => each !== change));
  }

  private edit(apply: Change['apply']): Change {
    this.time++;
    return this.add(apply, Infinity);
  }

  private add(apply: Change['apply'], ended: number): Change {
    const change = { apply, ended };
    this.changes.update(changes => [...changes, change]);
    return change;
  }
}
