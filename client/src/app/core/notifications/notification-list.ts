import { computed, signal } from '@angular/core';
import type { NotificationItem } from './notification-item';

interface Feed {
  items: readonly NotificationItem[];
  /** All that are unread, also those older than the list reaches. */
  unread: number;
  /** There are no older ones. */
  isWhole: boolean;
}

export interface Change {
  apply: (feed: Feed) => Feed;
  /** When the server had made it its own: a list asked for later has it in it. */
  ended: number;
}

const EMPTY: Feed = { items: [], unread: 0, isWhole: false };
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
  readonly unreadCount = computed(() => Math.max(0, this.feed().unread));

  /** Counts all that happens here. */
  private time = 0;

  now(): number {
    return this.time;
  }

  /** Whether the server still has an edit to answer. */
  isBusy(): boolean {
    return this.changes().some(({ ended }) => ended === Infinity);
  }

  /** The server's count says that something was read or has arrived elsewhere. */
  isOutdated(): boolean {
    const { items, unread, isWhole } = this.feed();
    return unread < unreadAmong(items) || (isWhole && unread > unreadAmong(items));
  }

  /** Takes what the server listed when it was asked at that time. */
  replace(items: readonly NotificationItem[], isWhole: boolean, asked: number) {
    const listed = unreadAmong(items);
    this.listed.set({ items, isWhole, unread: isWhole ? listed : Math.max(listed, this.unreadCount()) });
    this.changes.update(changes => changes.filter(({ ended }) => ended > asked));
  }

  clear() {
    this.time++;
    this.listed.set(EMPTY);
    this.changes.set([]);
  }

  setCount(count: number) {
    this.add(feed => ({ ...feed, unread: count }), ++this.time);
  }

  arrive(item: NotificationItem) {
    this.add(
      feed =>
        feed.items.some(({ id }) => id === item.id)
          ? feed
          : { ...feed, items: [item, ...feed.items], unread: feed.unread + unreadAmong([item]) },
      ++this.time,
    );
  }

  markRead(id: string): Change {
    return this.edit(feed => ({
      ...feed,
      items: feed.items.map(item => (item.id === id ? { ...item, isRead: true } : item)),
      unread: feed.items.some(item => item.id === id && item.isRead) ? feed.unread : feed.unread - 1,
    }));
  }

  markAllRead(): Change {
    const known = new Set(this.items().map(({ id }) => id));
    return this.edit(feed => {
      const items = feed.items.map(item => (known.has(item.id) ? { ...item, isRead: true } : item));
      return { ...feed, items, unread: unreadAmong(items) };
    });
  }

  remove(id: string): Change {
    return this.edit(feed => ({
      ...feed,
      items: feed.items.filter(item => item.id !== id),
      unread: feed.unread - unreadAmong(feed.items.filter(item => item.id === id)),
    }));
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
