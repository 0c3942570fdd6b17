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

/** As the live connection wants them: by their arguments. */
type Methods<List> = { [Name in keyof List]: (...args: Extract<List[Name], unknown[]>) => void };

/**
 * The live connection to the study rooms. One room at a time is the active one: whoever enters last owns it, and it is
 * joined again whenever the connection comes back.
 */
@Injectable({ providedIn: 'root' })
export class StudyRoomClient {
  private readonly session = inject(AuthSessionService);
  private readonly hub = new LiveHub<Methods<RoomHubEvents>, RoomHubMethods>('study-room', {
    serverTimeout: 120_000,
    keepAlive: 30_000,
    restarts: after => after === 'failed start' || this.activeRoomId !== null,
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
  /** The active room was joined late, or joined again: what happened before that has to be asked for. */
  readonly missed$ = new Subject<void>();

  private activeRoomId: string | null = null;
  /** Something may have happened in the active room that nobody told this device. */
  private isBehind = false;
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
    if (roomId !== this.activeRoomId) this.isBehind = false;
    this.activeRoomId = roomId;
    if (!this.hub.connected()) await this.connectHub();
    if (this.activeRoomId !== roomId) return false; // left, or another one was entered meanwhile
    return this.join(roomId);
  }

  async exitRoom(roomId: string) {
    if (this.activeRoomId === roomId) this.activeRoomId = null;
    await this.call('LeaveRoom', roomId);
  }

  async disconnectHub() {
    clearInterval(this.heartbeat);
    delete this.heartbeat;
    this.activeRoomId = null;
    this.starting = null;
    this._connected.set(true);
    await this.hub.stop();
  }

  private async cameUp() {
    this._connected.set(true);
    if (this.activeRoomId === null) return;
    this.isBehind = true;
    await this.join(this.activeRoomId);
  }

  private async join(roomId: string): Promise<boolean> {
    const isJoined = await this.call('JoinRoom', roomId);
    if (roomId !== this.activeRoomId) return isJoined;
    const wasBehind = this.isBehind;
    this.isBehind = !isJoined;
    if (isJoined && wasBehind) this.missed$.next();
    return isJoined;
  }

  private async showAlive() {
    await this.call('Heartbeat');
    if (this.isBehind && this.activeRoomId !== null) await this.join(this.activeRoomId);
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
