import { computed, inject, Injectable, signal, untracked } from '@angular/core';
import { catchError, filter, map, type Observable, throwError } from 'rxjs';
import type { RoomSummary } from '#contract/rooms';
import { errorCodeOf } from '#app/core/api/error-message';
import { type Page, pagedList } from '#app/core/api/paged-list';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { cleanSearchQuery } from '#app/shared/persian/search-text';
import { defaultRoomFilter, type RoomFilter } from './room-filter';
import { RoomsApi } from './rooms-api';

const PAGE_SIZE = 20;
const DEBOUNCE_MS = 350;
const CURSOR_ERRORS = ['Room.CursorInvalid.Validation', 'Room.CursorSortMismatch.Validation'];

/** The list of rooms as far as it is loaded. It outlives its screen, so that coming back costs no request. */
@Injectable({ providedIn: 'root' })
export class RoomListState {
  private readonly api = inject(RoomsApi);
  private readonly _filter = signal(defaultRoomFilter);
  readonly filter = this._filter.asReadonly();
  /** One letter is not searched for. */
  readonly searchIgnored = computed(() => this.filter().q.trim().length === 1);

  private readonly isWanted = signal(false);
  private readonly rooms = pagedList({
    // Not the filter: the rooms of before stay until the first page answers.
    question: () => this.isWanted() || undefined,
    ask: (_, cursor?: string) => this.listPage(cursor),
    fallback: 'دریافت اتاق‌ها ناموفق بود.',
  });
  /** None after a failure: those of before may not fit the filter. */
  readonly items = computed(() => (this.rooms.failure() ? [] : this.rooms.items()));
  readonly hasMore = this.rooms.hasMore;
  readonly loading = this.rooms.busy;
  readonly loadingMore = this.rooms.loadingMore;
  readonly error = computed(
    () => (!this.loading() && (this.rooms.error() || this.rooms.moreError())) || null,
  );
  /** The first page has answered, with rooms or with a failure. */
  readonly loaded = computed(() => !this.loading() && this.rooms.phase() !== 'loading');
  private readonly isRefresh = signal(false);
  readonly refreshing = computed(() => this.isRefresh() && this.loading());

  private searchTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(SignOutHooks).register(() => {
      clearTimeout(this.searchTimer);
      this.isWanted.set(false);
      this._filter.set(defaultRoomFilter);
    });
  }

  setSearch(text: string) {
    const q = cleanSearchQuery(text);
    if (q === this.filter().q) return;
    this._filter.update(filter => ({ ...filter, q }));
    clearTimeout(this.searchTimer);
    this.searchTimer = setTimeout(() => this.restart(), DEBOUNCE_MS);
  }

  patchFilter(change: Partial<RoomFilter>) {
    this._filter.update(filter => ({ ...filter, ...change }));
    this.restart();
  }

  ensureLoaded() {
    this.isWanted.set(true);
  }

  /** Begins again with the first page, at once. */
  restart() {
    clearTimeout(this.searchTimer);
    this.isRefresh.set(false);
    this.isWanted.set(true);
    this.rooms.reload();
  }

  refresh() {
    this.restart();
    this.isRefresh.set(true);
  }

  loadMore() {
    if (!this.loading()) this.rooms.loadMore();
  }

  patchRoom(id: string, change: Partial<RoomSummary>) {
    this.rooms.change(rooms => rooms.map(room => (room.id === id ? { ...room, ...change } : room)));
  }

  private listPage(cursor: string | undefined): Observable<Page<RoomSummary, string>> {
    return this.api.listRooms(untracked(this.filter), cursor ?? null, PAGE_SIZE).pipe(
      filter(() => cursor === undefined || !this.loading()), // else a new list is on its way
      map(({ items, nextCursor }) => ({ items, next: nextCursor })),
      catchError((failure: unknown) => {
        if (CURSOR_ERRORS.includes(errorCodeOf(failure) ?? '')) this.restart();
        return throwError(() => failure);
      }),
    );
  }
}
