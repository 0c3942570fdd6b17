import { computed, inject, Injectable, type OnDestroy, signal } from '@angular/core';
import { Subscription } from 'rxjs';
import type { RoomDetail, RoomMember, RoomPermission, RoomRole } from '#contract/rooms';
import { errorMessage, errorStatusOf, isUnauthorized } from '#app/core/api/error-message';
import { jitteredDelay } from '#app/core/live/jittered-delay';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { roomAccessMessage } from '../room-display';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { RoomDetailMemory } from './room-detail-memory';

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
  private readonly session = inject(AuthSessionService);

  private readonly _roomId = signal<string | null>(null);
  private readonly _detail = signal<RoomDetail | null>(null);
  private readonly _error = signal<string | null>(null);
  private readonly _notFound = signal(false);
  private readonly _members = signal<RoomMember[]>([]);
  private readonly _memberPage = signal(0);
  private readonly _memberCursor = signal<string | null>(null);
  private readonly _memberCursors = signal<(string | null)[]>([null]);
  private readonly _maxReachableMemberPage = signal(0);
  private readonly _membersLoading = signal(false);
  private readonly _membersError = signal('');
  private readonly _memberTotal = signal(0);
  private readonly _onlineCount = signal(0);
  private readonly _ejected = signal<string | null>(null);

  readonly roomId = this._roomId.asReadonly();
  readonly detail = this._detail.asReadonly();
  /** Why the first load failed. Later ones fail silently. */
  readonly error = this._error.asReadonly();
  readonly notFound = this._notFound.asReadonly();
  /** One page of them. */
  readonly members = this._members.asReadonly();
  readonly memberPage = this._memberPage.asReadonly();
  readonly memberPageSize = PAGE_SIZE;
  /** Where the next page begins; null after the last one. */
  readonly memberCursor = this._memberCursor.asReadonly();
  /** Where each page begins, as far as that is known. */
  readonly memberCursors = this._memberCursors.asReadonly();
  readonly maxReachableMemberPage = this._maxReachableMemberPage.asReadonly();
  readonly membersLoading = this._membersLoading.asReadonly();
  readonly membersError = this._membersError.asReadonly();
  readonly memberTotal = this._memberTotal.asReadonly();
  readonly onlineCount = this._onlineCount.asReadonly();
  /** What to tell a student who may no longer be here. */
  readonly ejected = this._ejected.asReadonly();

  readonly room = computed(() => this.detail()?.room ?? null);
  readonly permissions = computed(() => this.detail()?.permissions ?? []);
  readonly isMember = computed(() => this.detail()?.isMember ?? false);
  readonly voice = computed(() => this.detail()?.voice ?? null);
  readonly hasMoreMembers = computed(() => this.memberCursor() !== null);

  private listening = new Subscription();
  private detailRequest?: Subscription;
  private memberRequest?: Subscription;
  private presenceTimer?: ReturnType<typeof setTimeout>;
  private pendingCount = 0;
  private changeTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    whenLineIsBack(() => {
      if (this.error()) this.load();
      else if (this.membersError()) this.loadMembers(false, this.memberPage());
    });
  }

  can(permission: RoomPermission): boolean {
    return this.permissions().includes(permission);
  }

  bind(roomId: string) {
    if (roomId === this.roomId()) return;
    this.reset();
    this._roomId.set(roomId);
    if (this.scrollMemory.arrivedByBack()) this.restore(roomId);
    this.load();
    this.listen();
  }

  /** Loads the room anew. What is shown stays meanwhile, and also if that fails. */
  load() {
    const roomId = this.roomId();
    if (roomId === null) return;
    const isShown = this.detail() !== null;
    if (!isShown) {
      this._error.set(null);
      this._notFound.set(false);
    }
    this.detailRequest?.unsubscribe(); // the newest one counts
    this.detailRequest = this.api.getRoom(roomId).subscribe({
      next: detail => {
        this._detail.set(detail);
        this._memberTotal.set(detail.memberTotal);
        this._onlineCount.set(detail.onlineCount);
        if (isShown) return this.loadMembers(false, this.memberPage(), true);
        this._members.set(detail.memberPreview);
        this._memberCursor.set(null);
        this.loadMembers(true);
      },
      error: (failure: unknown) => {
        if (isShown) return;
        // The address itself is refused with 400 when no room can have it.
        if ([400, 404].includes(errorStatusOf(failure) ?? 0)) this._notFound.set(true);
        else this._error.set(errorMessage(failure, 'اتاق بارگذاری نشد.'));
      },
    });
  }

  /** The next page, or the one given. Only pages whose beginning is known can be had, one at a time. */
  loadMembers(reset = false, page?: number, silent = false) {
    const roomId = this.roomId();
    if (roomId === null || (this.memberRequest && !this.memberRequest.closed)) return;
    const index = reset ? 0 : (page ?? this.memberPage() + 1);
    if (index < 0) return;
    const known = page === undefined ? this.memberCursor() : this.memberCursors()[index];
    const cursor = index === 0 ? null : (known ?? null);
    if (index > 0 && cursor === null) return;
    if (!silent) {
      this._membersLoading.set(true);
      this._membersError.set('');
    }
    this.memberRequest = this.api.getMembers(roomId, cursor, PAGE_SIZE).subscribe({
      next: ({ items, nextCursor, total, onlineCount }) => {
        this._membersLoading.set(false);
        const cursors = reset ? [null] : [...this.memberCursors()];
        cursors[index] = cursor;
        cursors[index + 1] = nextCursor;
        this._memberCursors.set(cursors);
        const reachable = nextCursor === null ? index : index + 1;
        this._maxReachableMemberPage.update(before => Math.max(reset ? 0 : before, reachable));
        this._members.set(items);
        this._memberPage.set(index);
        this._memberCursor.set(nextCursor);
        this._memberTotal.set(total);
        this._onlineCount.set(onlineCount);
      },
      error: (failure: unknown) => {
        this._membersLoading.set(false);
        if (silent || isUnauthorized(failure)) return;
        this._membersError.set(errorMessage(failure, 'فهرست اعضا باز نشد.'));
      },
    });
  }

  ngOnDestroy() {
    const [roomId, detail] = [this.roomId(), this.detail()];
    // After a sign-out the next user could go back to it.
    if (roomId !== null && detail && this.session.isAuthenticated()) {
      this.memory.save(roomId, {
        detail,
        members: this.members(),
        memberPage: this.memberPage(),
        memberCursor: this.memberCursor(),
        cursors: this.memberCursors(),
        maxReachable: this.maxReachableMemberPage(),
        memberTotal: this.memberTotal(),
        onlineCount: this.onlineCount(),
      });
    }
    this.reset();
  }

  private restore(roomId: string) {
    const snapshot = this.memory.take(roomId);
    if (!snapshot) return;
    this._detail.set(snapshot.detail);
    this._members.set(snapshot.members);
    this._memberPage.set(snapshot.memberPage);
    this._memberCursor.set(snapshot.memberCursor);
    this._memberCursors.set(snapshot.cursors);
    this._maxReachableMemberPage.set(snapshot.maxReachable);
    this._memberTotal.set(snapshot.memberTotal);
    this._onlineCount.set(snapshot.onlineCount);
  }

  private reset() {
    this.listening.unsubscribe();
    this.detailRequest?.unsubscribe();
    this.memberRequest?.unsubscribe();
    clearTimeout(this.presenceTimer);
    delete this.presenceTimer;
    clearTimeout(this.changeTimer);
    delete this.changeTimer;
    this._detail.set(null);
    this._members.set([]);
    this._memberCursor.set(null);
    this._memberPage.set(0);
    this._memberCursors.set([null]);
    this._maxReachableMemberPage.set(0);
    this._membersLoading.set(false);
    this._membersError.set('');
    this._memberTotal.set(0);
    this._onlineCount.set(0);
    this._ejected.set(null);
    this._notFound.set(false);
    this._error.set(null);
    this._roomId.set(null);
  }

  private listen() {
    const { client } = this;
    const isHere = ({ roomId }: { roomId: string }) => roomId === this.roomId();
    this.listening = new Subscription();
    this.listening.add(
      client.presenceUpdates$.subscribe(event => isHere(event) && this.showCount(event.count)),
    );
    this.listening.add(client.memberJoined$.subscribe(event => isHere(event) && this.welcome(event)));
    this.listening.add(
      client.memberLeft$.subscribe(event => isHere(event) && this.setOnline(event.userId, false)),
    );
    this.listening.add(
      client.roomAccessDenied$.subscribe(
        event => isHere(event) && this._ejected.set(roomAccessMessage(event.reason)),
      ),
    );
    this.listening.add(
      client.roomClosed$.subscribe(event => isHere(event) && this._ejected.set(roomAccessMessage('closed'))),
    );
    this.listening.add(client.roomChanged$.subscribe(event => isHere(event) && this.loadSoon()));
    this.listening.add(client.missed$.subscribe(() => this.load()));
  }

  /** Everybody in the room hears of a change at once, and several may follow each other. */
  private loadSoon() {
    this.changeTimer ??= setTimeout(
      () => {
        delete this.changeTimer;
        this.load();
      },
      jitteredDelay([CHANGE_PAUSE_MS], 0),
    );
  }

  /** Many may come at once: then the last count is shown after a moment. */
  private showCount(count: number) {
    this.pendingCount = count;
    this.presenceTimer ??= setTimeout(() => {
      delete this.presenceTimer;
      this._onlineCount.set(this.pendingCount);
    }, PRESENCE_PAUSE_MS);
  }

  private setOnline(userId: string, isOnline: boolean) {
    this._members.update(members =>
      members.map(member => (member.userId === userId ? { ...member, isOnline } : member)),
    );
  }

  private welcome({ userId, fullName, role }: { userId: string; fullName: string; role: RoomRole | null }) {
    if (this.members().some(member => member.userId === userId)) return this.setOnline(userId, true);
    if (this.memberPage() !== 0) return;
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
    this._members.update(members => [...members, newcomer].slice(0, PAGE_SIZE));
  }
}
