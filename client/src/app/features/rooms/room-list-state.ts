import { computed, inject, Injectable, signal } from '@angular/core';
import type { RoomSort, RoomSummary } from '#contract/rooms';
import { errorCodeOf, errorMessage } from '#app/core/api/error-message';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { cleanSearchQuery } from '#app/shared/persian/search-text';
import { defaultRoomFilter, type RoomFilter } from './room-filter';
import { RoomsApi } from './rooms-api';

const SEARCH_PAUSE = 350;
const CURSOR_ERRORS = ['Room.CursorInvalid.Validation', 'Room.CursorSortMismatch.Validation'];

/** The list of rooms as far as it is loaded. It outlives its screen, so that coming back costs no request. */
@Injectable({ providedIn: 'root' })
export class RoomListState {
  private readonly api = inject(RoomsApi);
  readonly limit = 20;

  private readonly _filter = signal(defaultRoomFilter);
  private readonly _items = signal<RoomSummary[]>([]);
  private readonly _nextCursor = signal<string | null>(null);
  private readonly _loading = signal(false);
  private readonly _loadingMore = signal(false);
  private readonly _refreshing = signal(false);
  private readonly _error = signal<string | null>(null);
  private readonly _loaded = signal(false);
  readonly filter = this._filter.asReadonly();
  readonly items = this._items.asReadonly();
  readonly nextCursor = this._nextCursor.asReadonly();
  /** The first page is on its way; the rooms of before stay until then. */
  readonly loading = this._loading.asReadonly();
  readonly loadingMore = this._loadingMore.asReadonly();
  readonly refreshing = this._refreshing.asReadonly();
  readonly error = this._error.asReadonly();
  /** The first page has answered, with rooms or with a failure. */
  readonly loaded = this._loaded.asReadonly();
  readonly hasMore = computed(() => this.nextCursor() !== null);
  /** One letter is not searched for. */
  readonly searchIgnored = computed(() => this.filter().q.trim().length === 1);

  /** Rooms move between pages: each is shown once. */
  private readonly shown = new Set<string>();
  private searchTimer?: ReturnType<typeof setTimeout>;
  /** Raised with every new beginning. Answers of an older one are dropped. */
  private generation = 0;

  constructor() {
    inject(SignOutHooks).register(() => this.clear());
    whenLineIsBack(() => {
      if (this.error() === null) return;
      if (this.items().length) this.loadMore();
      else this.restart();
    });
  }

  setSort(sort: RoomSort) {
    if (sort !== this.filter().sort) this.patchFilter({ sort });
  }

  setSearch(text: string) {
    const q = cleanSearchQuery(text);
    if (q === this.filter().q) return;
    this._filter.update(filter => ({ ...filter, q }));
    clearTimeout(this.searchTimer);
    this.searchTimer = setTimeout(() => this.restart(), SEARCH_PAUSE);
  }

  /** Without the pause. */
  commitSearch() {
    this.restart();
  }

  patchFilter(change: Partial<RoomFilter>) {
    this._filter.update(filter => ({ ...filter, ...change }));
    this.restart();
  }

  toggleTag(tag: string) {
    const { tags } = this.filter();
    this.patchFilter({ tags: tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag] });
  }

  ensureLoaded() {
    if (!this.loaded() && !this.loading()) this.restart();
  }

  refresh() {
    this._refreshing.set(true);
    this.restart();
  }

  /** Begins again with the first page. */
  restart() {
    this.forget();
    this._loading.set(true);
    this.fetch(null);
  }

  loadMore() {
    const cursor = this.nextCursor();
    if (cursor === null || this.loading() || this.loadingMore()) return;
    this._error.set(null);
    this._loadingMore.set(true);
    this.fetch(cursor);
  }

  patchRoom(id: string, change: Partial<RoomSummary>) {
    this._items.update(rooms => rooms.map(room => (room.id === id ? { ...room, ...change } : room)));
  }

  clear() {
    this.forget();
    this.settle();
    this._items.set([]);
    this._filter.set(defaultRoomFilter);
  }

  private forget() {
    clearTimeout(this.searchTimer);
    this.generation++;
    this.shown.clear();
    this._nextCursor.set(null);
    this._loaded.set(false);
    this._error.set(null);
    this._loadingMore.set(false);
  }

  private settle() {
    this._loading.set(false);
    this._loadingMore.set(false);
    this._refreshing.set(false);
  }

  private fetch(cursor: string | null) {
    const { generation } = this;
    const isCurrent = () => generation === this.generation;
    this.api.listRooms(this.filter(), cursor, this.limit).subscribe({
      next: ({ items, nextCursor }) => {
        if (!isCurrent()) return;
        this.settle();
        const fresh = items.filter(({ id }) => !this.shown.has(id));
        for (const { id } of fresh) this.shown.add(id);
        this._items.update(rooms => (cursor === null ? fresh : [...rooms, ...fresh]));
        this._nextCursor.set(nextCursor);
        this._loaded.set(true);
        this._error.set(null);
      },
      error: (failure: unknown) => {
        if (!isCurrent()) return;
        this.settle();
        if (CURSOR_ERRORS.includes(errorCodeOf(failure) ?? '')) return this.restart();
        if (cursor === null) this._items.set([]);
        this._error.set(errorMessage(failure, 'دریافت اتاق‌ها ناموفق بود.'));
        this._loaded.set(true);
      },
    });
  }
}
