import { inject, Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';
import type { RoomMessage } from '#contract/room-chat';
import type {
  RoomAccessReason,
  RoomHubEvents,
  RoomHubMethods,
  RoomInvitation,
  RoomRole,
} from '#contract/rooms';
import { LiveHub } from '#app/core/live/live-hub';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';

const HEARTBEAT_MS = 30_000;

/**
 * The live connection to the study rooms. Whoever is in a room stays there until they leave it: it is joined again
 * whenever the connection comes back.
 */
@Injectable({ providedIn: 'root' })
export class StudyRoomClient {
  private readonly session = inject(AuthSessionService);
  private readonly hub = new LiveHub<RoomHubEvents, RoomHubMethods>('study-room', {
    serverTimeout: 120_000,
    keepAlive: 30_000,
    restarts: after => after === 'failed start' || this.rooms.size > 0,
    connected: () => this.cameUp(),
    lost: () => this._connected.set(false),
  });

  private readonly _connected = signal(true);
  /** True also before the first connection: nothing is wrong yet. */
  readonly connected = this._connected.asReadonly();

  readonly presenceUpdates$ = new Subject<{ roomId: string; count: number }>();
  readonly invitationReceived$ = new Subject<RoomInvitation>();
  /** Members who came into a room, and who went out of it. They stay members. */
  readonly memberJoined$ = new Subject<{
    roomId: string;
    userId: string;
    fullName: string;
    role: RoomRole | null;
  }>();
  readonly memberLeft$ = new Subject<{ roomId: string; userId: string }>();
  readonly roomAccessDenied$ = new Subject<{ roomId: string; reason: RoomAccessReason }>();
  readonly roomClosed$ = new Subject<{ roomId: string }>();
  /** The host has edited it, or there are other members or another host. */
  readonly roomChanged$ = new Subject<{ roomId: string }>();
  readonly quickMessage$ = new Subject<RoomMessage>();
  /** A room was joined late, or joined again: what happened before that has to be asked for. */
  readonly missed$ = new Subject<void>();

  /** Entered and not left: one that the student studies in, and one whose page is open. */
  private readonly rooms = new Set<string>();
  /** Those where something may have happened that nobody told this device. */
  private readonly behind = new Set<string>();
  /** The start that is under way. Letting go of the connection forgets it. */
  private starting: object | null = null;
  private heartbeat?: ReturnType<typeof setInterval>;

  constructor() {
    this.hub.on('RoomPresenceUpdated', (roomId, count) => this.presenceUpdates$.next({ roomId, count }));
    this.hub.on('NewInvitation', invitation => this.invitationReceived$.next(invitation));
    this.hub.on('MemberJoined', (roomId, { userId, fullName, role }) =>
      this.memberJoined$.next({ roomId, userId, fullName, role: role ?? null }),
    );
    this.hub.on('MemberLeft', (roomId, userId) => this.memberLeft$.next({ roomId, userId }));
    this.hub.on('RoomAccessDenied', (roomId, reason) =>
      this.roomAccessDenied$.next({ roomId, reason: reason ?? 'denied' }),
    );
    this.hub.on('RoomClosed', roomId => this.roomClosed$.next({ roomId }));
    this.hub.on('RoomChanged', roomId => this.roomChanged$.next({ roomId }));
    this.hub.on('RoomQuickMessage', message => this.quickMessage$.next(message));
    inject(SignOutHooks).register(() => this.disconnectHub());
  }

  /** Makes sure that there is a connection. Does not wait for one that is on its way. */
  async connectHub() {
    if (this.starting || !this.session.isAuthenticated()) return;
    this.heartbeat ??= setInterval(() => void this.showAlive(), HEARTBEAT_MS);
    const start = (this.starting = {});
    const isUp = await this.hub.start();
    if (start !== this.starting) return;
    this.starting = null;
    if (!isUp) this._connected.set(false);
  }

  /** Whether the room is joined now. If not, it will be as soon as the connection is up. */
  async enterRoom(roomId: string): Promise<boolean> {
    this.rooms.add(roomId);
    if (!this.hub.connected()) await this.connectHub();
    if (!this.rooms.has(roomId)) return false; // left meanwhile
    return this.join(roomId);
  }

  async exitRoom(roomId: string) {
    this.rooms.delete(roomId);
    this.behind.delete(roomId);
    await this.call('LeaveRoom', roomId);
  }

  async disconnectHub() {
    clearInterval(this.heartbeat);
    delete this.heartbeat;
    this.rooms.clear();
    this.behind.clear();
    this.starting = null;
    this._connected.set(true);
    await this.hub.stop();
  }

  private async cameUp() {
    this._connected.set(true);
    for (const roomId of this.rooms) this.behind.add(roomId);
    await this.catchUp();
  }

  private async join(roomId: string): Promise<boolean> {
    const isJoined = await this.call('JoinRoom', roomId);
    if (isJoined && this.behind.delete(roomId)) this.missed$.next();
    else if (!isJoined && this.rooms.has(roomId)) this.behind.add(roomId);
    return isJoined;
  }

  private async showAlive() {
    await this.call('Heartbeat');
    await this.catchUp();
  }

  private async catchUp() {
    await Promise.all([...this.behind].map(roomId => this.join(roomId)));
  }

  /** Whether it was done. Nothing is sent without a connection. */
  private async call<Name extends keyof RoomHubMethods>(
    method: Name,
    ...args: Parameters<RoomHubMethods[Name]>
  ): Promise<boolean> {
    if (!this.hub.connected()) return false;
    return this.hub.call(method, ...args).then(
      () => true,
      () => false,
    );
  }
}
