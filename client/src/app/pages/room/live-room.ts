import { computed, inject, Injectable, type OnDestroy, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActiveRoomSession } from '#app/features/rooms/session/active-room-session';
import { StudyRoomClient } from '#app/features/rooms/study-room-client';

/** The last one repeats. */
const RETRIES_MS = [3000, 6000, 12_000, 30_000];
/** A first connection may take so many tries before it counts as missing. */
const QUIET_TRIES = 2;

/** Keeps a room joined on the live connection for as long as its page is open. The page provides it. */
@Injectable()
export class LiveRoom implements OnDestroy {
  private readonly client = inject(StudyRoomClient);
  private readonly roomSession = inject(ActiveRoomSession);

  private readonly joined = signal(true);
  /** What the page shows follows what happens in the room. */
  readonly live = computed(() => this.joined() && this.client.connected());

  private roomId: string | null = null;
  private failures = 0;
  private retry?: ReturnType<typeof setTimeout>;

  constructor() {
    // Joined by itself as soon as the connection stood, before the next try.
    this.client.missed$.pipe(takeUntilDestroyed()).subscribe(() => this.joined.set(true));
  }

  open(roomId: string) {
    this.roomId = roomId;
    void this.connect(roomId);
    this.roomSession.pageAttached.set(true);
    this.roomSession.pageRoomId.set(roomId);
  }

  ngOnDestroy() {
    const { roomId } = this;
    if (roomId === null) return;
    this.roomId = null;
    clearTimeout(this.retry);
    this.roomSession.pageAttached.set(false);
    this.roomSession.pageRoomId.set(null);
    if (this.roomSession.room()?.id !== roomId) void this.client.exitRoom(roomId);
  }

  private async connect(roomId: string) {
    // Entered before there is a connection, the room catches up once there is one.
    const joined = await this.client.enterRoom(roomId);
    if (this.roomId !== roomId) return;
    this.joined.set(joined || this.failures < QUIET_TRIES);
    if (joined) {
      this.failures = 0;
      return;
    }
    const wait = RETRIES_MS[Math.min(this.failures++, RETRIES_MS.length - 1)];
    this.retry = setTimeout(() => void this.connect(roomId), wait);
  }
}
