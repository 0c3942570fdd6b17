import { computed, inject, Injectable, linkedSignal, type OnDestroy, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { audit, auditTime, filter, map, type Observable, Subject, tap, timer } from 'rxjs';
import type { RoomMember, RoomPermission, RoomRole } from '#contract/rooms';
import { errorStatusOf } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { jitteredDelay } from '#app/core/live/jittered-delay';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { type Change, changedMeanwhile } from '../changed-meanwhile';
import { roomAccessMessage } from '../room-display';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { type NumberedPage, RoomDetailMemory } from './room-detail-memory';

const PAGE_SIZE = 10;
const PRESENCE_PAUSE_MS = 250;
const CHANGE_PAUSE_MS = 600;

/** All that the page of one room shows, kept current by the live events. The page provides it. */
@Injectable()
export class RoomDetailState implements OnDestroy {
  private readonly api = inject(RoomsApi);
  private readonly client = inject(StudyRoomClient);
  private readonly memory = inject(RoomDetailMemory);
  private readonly scrollMemory = inject(ScrollMemory);

  private readonly roomId = signal<string | undefined>(undefined);
  private readonly about = loading({
    question: this.roomId,
    ask: id => this.api.getRoom(id),
    fallback: 'اتاق بارگذاری نشد.',
  });
  readonly detail = computed(() => this.about.data() ?? null);
  readonly room = computed(() => this.detail()?.room ?? null);
  readonly permissions = computed(() => this.detail()?.permissions ?? []);
  readonly isMember = computed(() => this.detail()?.isMember ?? false);
  readonly voice = computed(() => this.detail()?.voice ?? null);
  /** The first load failed. Later ones fail silently. */
  private readonly isMissing = computed(() => this.about.phase() === 'error');
  /** The address itself is refused with 400 when no room can have it. */
  readonly notFound = computed(
    () => this.isMissing() && [400, 404].includes(errorStatusOf(this.about.failure()) ?? 0),
  );
  readonly error = computed(() => (this.isMissing() && !this.notFound() && this.about.error()) || null);

  /** Where each page of members begins, as far as that is known. */
  private readonly cursors = signal<(string | null)[]>([null]);
  private readonly askedPage = signal(0);
  private readonly memberList = loading({
    question: () => (this.detail() ? { id: this.roomId()!, index: this.askedPage() } : undefined),
    ask: ({ id, index }) => this.listMembers(id, index),
    fallback: 'فهرست اعضا باز نشد.',
  });
  /** The page of before stays until the next one is here. */
  private readonly shownPage = linkedSignal<NumberedPage | undefined, NumberedPage | undefined>({
    source: this.memberList.data,
    computation: (page, before) => page ?? before?.value,
  });
  /** By live events. */
  private readonly changes = new Subject<Change<NumberedPage>>();
  /** One page of them. */
  readonly members = computed(() => this.shownPage()?.items ?? this.detail()?.memberPreview ?? []);
  readonly memberPage = computed(() => this.shownPage()?.index ?? 0);
  readonly memberPageSize = PAGE_SIZE;
  readonly maxReachableMemberPage = computed(() => this.cursors().findLastIndex((cursor, i) => !i || cursor));
  readonly hasMoreMembers = computed(() => (this.shownPage()?.nextCursor ?? null) !== null);
  /** Not while the shown page is brought up to date. */
  readonly membersLoading = computed(() => this.memberList.busy() && !this.memberList.data());
  readonly membersError = computed(() => (this.memberList.data() ? '' : this.memberList.error()));
  /** In the daily room nobody tells how many members have joined since, but all who are seen there are members. */
  readonly memberTotal = computed(() => {
    const total = this.shownPage()?.total ?? this.detail()?.memberTotal ?? 0;
    return Math.max(total, this.onlineCount(), this.members().length);
  });
  readonly onlineCount = computed(() => this.shownPage()?.onlineCount ?? this.detail()?.onlineCount ?? 0);

  private readonly _ejected = signal<string | null>(null);
  /** What to tell a student who may no longer be here. */
  readonly ejected = this._ejected.asReadonly();

  constructor() {
    const { client } = this;
    this.changes.subscribe(change => this.shownPage.update(page => page && change(page)));
    const here = <Event extends { roomId: string }>(events: Observable<Event>) =>
      events.pipe(
        filter(({ roomId }) => roomId === this.roomId()),
        takeUntilDestroyed(),
      );
    // Many may come at once: then the last count is shown after a moment.
    here(client.presenceUpdates$)
      .pipe(auditTime(PRESENCE_PAUSE_MS))
      .subscribe(({ count }) => this.changes.next(page => ({ ...page, onlineCount: count })));
    here(client.memberJoined$).subscribe(event => this.welcome(event));
    here(client.memberLeft$).subscribe(({ userId }) => this.setOnline(userId, false));
    // A stranger's address of a private room shows nothing that could be taken away: the page says that there is none.
    here(client.roomAccessDenied$)
      .pipe(filter(({ reason }) => reason !== 'denied' || this.detail() !== null))
      .subscribe(({ reason }) => this._ejected.set(roomAccessMessage(reason)));
    here(client.roomClosed$).subscribe(() => this._ejected.set(roomAccessMessage('closed')));
    // Everybody in the room hears of a change at once, and several may follow each other.
    here(client.roomChanged$)
      .pipe(audit(() => timer(jitteredDelay([CHANGE_PAUSE_MS], 0))))
      .subscribe(() => this.load());
    client.missed$.pipe(takeUntilDestroyed()).subscribe(() => this.load());
  }

  can(permission: RoomPermission): boolean {
    return this.permissions().includes(permission);
  }

  /** Whoever goes back to a room left lately sees at once what was there. */
  bind(roomId: string) {
    this.roomId.set(roomId);
    const snapshot = this.scrollMemory.arrivedByBack() && this.memory.take(roomId);
    if (!snapshot) return;
    const { detail, page, cursors } = snapshot;
    this.about.set(detail);
    this.cursors.set(cursors);
    if (page) {
      this.askedPage.set(page.index);
      this.memberList.set(page);
    }
    this.load();
  }

  /** Loads the room and the shown members anew. What is shown stays meanwhile, and also if that fails. */
  load() {
    this.about.reload();
    this.memberList.reload();
  }

  /** Only pages whose beginning is known can be had. */
  loadMembers(index: number) {
    if (index < 0 || index > this.maxReachableMemberPage()) return;
    this.askedPage.set(index);
  }

  /** The page that did not come. */
  retryMembers() {
    this.memberList.reload();
  }

  ngOnDestroy() {
    const [roomId, detail, page] = [this.roomId(), this.detail(), this.shownPage()];
    if (!roomId || !detail) return;
    this.memory.save(roomId, { detail, page, cursors: this.cursors() });
  }

  private listMembers(id: string, index: number): Observable<NumberedPage> {
    return this.api.getMembers(id, this.cursors()[index], PAGE_SIZE).pipe(
      tap(({ nextCursor }) =>
        this.cursors.update(
          cursors =>
            nextCursor
              ? Object.assign([...cursors], { [index + 1]: nextCursor })
              : cursors.slice(0, index + 1), // members have left, and later pages with them
        ),
      ),
      map(page => ({ ...page, index })),
      changedMeanwhile(this.changes),
    );
  }

  private setOnline(userId: string, isOnline: boolean) {
    this.changes.next(page => ({
      ...page,
      items: page.items.map(member => (member.userId === userId ? { ...member, isOnline } : member)),
    }));
  }

  private welcome({ userId, fullName, role }: { userId: string; fullName: string; role: RoomRole | null }) {
    this.setOnline(userId, true);
    const now = new Date().toISOString();
    const newcomer: RoomMember = {
      userId,
      fullName: fullName || 'کاربر',
      username: null,
      avatarUrl: null,
      role: role ?? 'Member',
      status: 'Active',
      joinedAt: now,
      lastSeenAt: now,
      studyMinutes: 0,
      isHost: false,
      isOnline: true,
    };
    this.changes.next(page =>
      page.index || page.items.some(member => member.userId === userId)
        ? page
        : { ...page, items: [...page.items, newcomer].slice(0, PAGE_SIZE) },
    );
  }
}
