import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, of, switchMap, throwError } from 'rxjs';
import type { DailyRoomStatus, RoomSummary } from '#contract/rooms';
import { errorMessage, errorStatusOf, isNetworkError } from '#app/core/api/error-message';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { RoomListState } from '#app/features/rooms/room-list-state';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';

const OFFLINE = 'اینترنت وصل نیست. اتصال را بررسی کنید و دوباره امتحان کنید.';
const AGAIN = 'دوباره امتحان کنید.';
/** How long the card shows that the student is a member now, in ms. */
const DONE_MS = 450;
const DONE_STILL_MS = 150;

const errorText = (failure: unknown) => (isNetworkError(failure) ? OFFLINE : errorMessage(failure, AGAIN));

/** Joins and opens rooms from the list, one at a time. It lives as long as the page, which provides it. */
@Injectable()
export class RoomOpener {
  private readonly api = inject(RoomsApi);
  private readonly list = inject(RoomListState);
  private readonly notifications = inject(NotificationCenterService);
  private readonly phone = inject(NativeBridgeService);
  private readonly router = inject(Router);

  private readonly _busyRoomId = signal<string | null>(null);
  private readonly _joinedRoomId = signal<string | null>(null);
  /** The room that is being joined or opened; "daily" for the daily room, until its page opens. */
  readonly busyRoomId = this._busyRoomId.asReadonly();
  readonly joinedRoomId = this._joinedRoomId.asReadonly();
  /** Read out by screen readers. */
  readonly announcement = signal('');

  private opening?: ReturnType<typeof setTimeout>;

  private readonly page = inject(DestroyRef);

  constructor() {
    this.page.onDestroy(() => clearTimeout(this.opening));
  }

  joinOrOpen(room: RoomSummary) {
    if (this.busyRoomId()) return;
    this._busyRoomId.set(room.id);
    if (room.isMine) return void this.open(room);
    void this.phone.tap();
    this.api.joinRoom(room.id).subscribe({
      next: () => this.welcome(room),
      error: (failure: unknown) => this.fail('عضویت انجام نشد', errorText(failure)),
    });
  }

  enterDaily({ roomId }: DailyRoomStatus) {
    if (!roomId || this.busyRoomId()) return;
    this._busyRoomId.set('daily');
    this.api
      .joinDailyRoom()
      .pipe(
        // Whoever was refused still gets to see the room, and why.
        catchError((failure: unknown) => (wasRefused(failure) ? of(null) : throwError(() => failure))),
        switchMap(() => this.api.getRoom(roomId)),
      )
      .subscribe({
        next: ({ room }) => {
          this.list.patchRoom(roomId, room); // the student is a member now
          void this.open(room);
        },
        error: (failure: unknown) => this.fail('ورود انجام نشد', errorText(failure)),
      });
  }

  private welcome(room: RoomSummary) {
    const change = { isMine: true, memberCount: room.memberCount + 1 };
    this.list.patchRoom(room.id, change);
    this._joinedRoomId.set(room.id);
    this.announcement.set('به اتاق پیوستید');
    const pause = prefersReducedMotion() ? DONE_STILL_MS : DONE_MS;
    this.opening = setTimeout(() => void this.open({ ...room, ...change }), pause);
  }

  private async open({ id, displayTitle }: RoomSummary) {
    if (this.page.destroyed) return; // the student went elsewhere meanwhile
    this.announcement.set(`در حال باز کردن ${displayTitle}`);
    try {
      await this.router.navigate(['/rooms', id]);
      this.settle();
    } catch {
      this.fail('ورود انجام نشد', AGAIN);
    }
  }

  private fail(title: string, body: string) {
    this.settle();
    this.notifications.toast(title, body, 'error');
    this.announcement.set(`${title}. ${body}`);
  }

  private settle() {
    this._busyRoomId.set(null);
    this._joinedRoomId.set(null);
  }
}

function wasRefused(failure: unknown): boolean {
  const status = errorStatusOf(failure);
  return status !== null && status > 0 && status < 500;
}
