import { computed, effect, inject, Injectable, linkedSignal, signal, untracked } from '@angular/core';
import { audit, EMPTY, expand, filter, type Observable, reduce, Subject, timer } from 'rxjs';
import type { RoomMember, RoomMemberPage, RoomSummary } from '#contract/rooms';
import { clockText } from '#contract/rules/digits';
import { loading } from '#app/core/api/loading';
import { randomId } from '#app/core/api/new-id';
import { jitteredDelay } from '#app/core/live/jittered-delay';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { timeSince } from '#app/core/time-since';
import { StudyService } from '#app/features/study/study-service';
import { type Change, changedMeanwhile } from '../changed-meanwhile';
import { faNumber } from '../room-display';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { type OpenRecord, RoomStudyRecords } from './room-study-records';

const RETRY_MS = 4_000;
const CHANGE_PAUSE_MS = 600;
const PAGE_SIZE = 100;
const MAX_PAGES = 20;

/** The room that the student studies in. `title` and `description` are those to show. */
export type RoomSessionRoom = Pick<
  RoomSummary,
  | 'id'
  | 'title'
  | 'description'
  | 'capacity'
  | 'isPublic'
  | 'hostUserId'
  | 'memberCount'
  | 'onlineCount'
  | 'isMine'
>;

export type RoomSessionMember = Pick<
  RoomMember,
  'userId' | 'fullName' | 'avatarUrl' | 'username' | 'joinedAt' | 'studyMinutes' | 'isHost'
>;

/** The one room at a time in which the student studies, with its clock, its people and its study record. */
@Injectable({ providedIn: 'root' })
export class ActiveRoomSession {
  private readonly api = inject(RoomsApi);
  private readonly client = inject(StudyRoomClient);
  private readonly study = inject(StudyService);
  private readonly records = inject(RoomStudyRecords);
  private readonly user = inject(AuthSessionService).user;
  private readonly notifications = inject(NotificationCenterService);

  private readonly _room = signal<RoomSessionRoom | null>(null);
  private readonly _seconds = signal(0);
  private readonly present = loading({
    question: () => this.room()?.id,
    ask: id => this.listPresent(id).pipe(changedMeanwhile(this.changes)),
    reloadOn: this.client.missed$,
  });
  private readonly _members = linkedSignal(() => this.present.data() ?? []);
  private readonly changes = new Subject<Change<RoomSessionMember[]>>();
  private readonly _minimized = signal(false);
  private readonly _recordingFailed = signal(false);
  readonly room = this._room.asReadonly();
  /** Since the student came in. */
  readonly seconds = this._seconds.asReadonly();
  /** Who is there now. */
  readonly members = this._members.asReadonly();
  /** Shown as a capsule, not as the overlay. */
  readonly minimized = this._minimized.asReadonly();
  /** The server has twice not opened a study record. It is asked again when the line is good. */
  readonly recordingFailed = this._recordingFailed.asReadonly();
  readonly isActive = computed(() => this.room() !== null);
  readonly connected = this.client.connected;
  readonly timer = computed(() => {
    const seconds = this.seconds();
    return clockText(Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60);
  });

  readonly exitConfirm = signal(false);
  /** A screen of the rooms is open: the live connection stays when the session ends. */
  readonly pageAttached = signal(false);
  /** The room whose page is open: it stays joined. */
  readonly pageRoomId = signal<string | null>(null);

  private stayedMs = () => 0;
  /** How long the last session was, in seconds. */
  private stayed = 0;
  private ticker?: ReturnType<typeof setInterval>;
  private retry?: ReturnType<typeof setTimeout>;
  private record: OpenRecord | null = null;
  /** Raised with every entry and exit: answers from before are stale. */
  private run = 0;
  /** The record to be opened: also a second try opens no other. */
  private asked = { id: '', userId: '' };

  constructor() {
    const { client } = this;
    this.changes.subscribe(change => this._members.update(change));
    const isHere = ({ roomId }: { roomId: string }) => roomId === this.room()?.id;
    client.presenceUpdates$.subscribe(update => {
      if (isHere(update)) this._room.update(room => room && { ...room, onlineCount: update.count });
    });
    client.memberJoined$.subscribe(event => isHere(event) && this.welcome(event));
    client.memberLeft$.subscribe(event => isHere(event) && this.forget(event.userId));
    client.roomAccessDenied$.subscribe(event => isHere(event) && this.exit());
    client.roomClosed$.subscribe(event => isHere(event) && this.exit());
    client.roomChanged$
      .pipe(
        filter(isHere),
        audit(() => timer(jitteredDelay([CHANGE_PAUSE_MS], 0))), // everybody here hears of it at once
      )
      .subscribe(({ roomId }) => this.renew(roomId));
    whenLineIsBack(() => {
      if (this.recordingFailed()) this.openRecord(this.run);
      void this.settleLeftover();
    });
    inject(SignOutHooks).register(() => this.exit());
    // Whatever the last run of the app or a sign-out has left open.
    const userId = computed(() => this.user()?.id);
    effect(() => void (userId() && untracked(() => this.settleLeftover())));
  }

  /** The clock starts at once, and the live connection follows when it can. */
  enter(room: RoomSessionRoom) {
    if (!room.isMine) return;
    if (room.id === this.room()?.id) return this.restore();
    this.exit();
    void this.settleLeftover();
    this.stayedMs = timeSince();
    this._room.set(room);
    this.ticker = setInterval(() => this.tick(), 1000);
    this.asked = { id: randomId(), userId: this.user()!.id };
    this.openRecord(++this.run, () => {
      this.retry = setTimeout(() => this.openRecord(this.run), RETRY_MS);
    });
    void this.client.enterRoom(room.id);
  }

  exit() {
    const room = this.room();
    if (!room) return;
    this.run++;
    clearTimeout(this.retry);
    clearInterval(this.ticker);
    this._recordingFailed.set(false);
    if (this.pageRoomId() !== room.id) void this.client.exitRoom(room.id);
    this.stayed = this.elapsed();
    // Without an answer the server may have opened it nevertheless.
    const record = this.record ?? this.records.keep({ ...this.asked, seconds: this.stayed });
    record.end(this.stayed);
    this.record = null;
    this.api.leaveDailyRoom().subscribe({ error: () => undefined });
    this._room.set(null);
    this._seconds.set(0);
    this._minimized.set(false);
    this.exitConfirm.set(false);
    if (!this.pageAttached()) void this.client.disconnectHub();
  }

  minimize() {
    this._minimized.set(true);
    this.exitConfirm.set(false);
  }

  restore() {
    this._minimized.set(false);
  }

  memberMeta({ studyMinutes }: RoomSessionMember): string {
    return studyMinutes > 0 ? `${faNumber(studyMinutes)} دقیقه مطالعه` : 'تازه وارد شده';
  }

  /** Ends the study records that were left open, and says so if that has saved any time. */
  async settleLeftover() {
    if (!(await this.records.settle())) return;
    const text = 'مطالعه‌ی اتاق که نیمه‌کاره مانده بود ثبت شد.';
    this.notifications.toast('جلسه‌ی قبلی بسته شد', text, 'success');
  }

  /** The host may have given it another name. */
  private renew(id: string) {
    this.api.getRoom(id).subscribe({
      next: ({ room }) =>
        this._room.update(current => (current?.id === id ? { ...current, ...asShown(room) } : current)),
      error: () => undefined,
    });
  }

  private elapsed(): number {
    return Math.floor(this.stayedMs() / 1000);
  }

  private tick() {
    this._seconds.set(this.elapsed());
    this.record?.count(this.seconds());
  }

  private openRecord(run: number, fail = () => this._recordingFailed.set(true)) {
    this._recordingFailed.set(false);
    const { id: newId, userId } = this.asked; // who may have signed out when the answer comes
    this.study.startRoomSession(this.room()!.id, this.elapsed(), newId).subscribe({
      next: ({ id }) => {
        const record = this.records.keep({ id, userId, seconds: this.elapsed() });
        if (run !== this.run) return record.end(this.stayed); // it comes too late
        this.record = record;
      },
      error: () => run === this.run && fail(),
    });
  }

  private welcome({ userId, fullName }: { userId: string; fullName: string }) {
    const member: RoomSessionMember = {
      userId,
      fullName: fullName || '؟',
      avatarUrl: null,
      username: null,
      joinedAt: new Date().toISOString(),
      studyMinutes: 0,
      isHost: false,
    };
    this.changes.next(members =>
      members.some(other => other.userId === userId) ? members : [...members, member],
    );
  }

  private forget(userId: string) {
    this.changes.next(members => members.filter(member => member.userId !== userId));
  }

  private listPresent(id: string): Observable<RoomSessionMember[]> {
    const ask = (cursor: string | null) => this.api.getMembers(id, cursor, PAGE_SIZE);
    const isUnfinished = ({ hasMore, nextCursor }: RoomMemberPage, asked: number) =>
      hasMore && nextCursor !== null && asked < MAX_PAGES - 1;
    return ask(null).pipe(
      expand((page, asked) => (isUnfinished(page, asked) ? ask(page.nextCursor) : EMPTY)),
      reduce(
        (people: RoomSessionMember[], { items }) => [
          ...people,
          ...items.filter(({ isOnline }) => isOnline).map(toPerson),
        ],
        [],
      ),
    );
  }
}

export const asShown = ({ displayTitle, displayDescription, description, ...room }: RoomSummary) => ({
  ...room,
  title: displayTitle,
  description: displayDescription || description,
});

function toPerson(member: RoomMember): RoomSessionMember {
  const { userId, fullName, avatarUrl, username, joinedAt, studyMinutes, isHost } = member;
  return { userId, fullName: fullName || '؟', avatarUrl, username, joinedAt, studyMinutes, isHost };
}
