import { DestroyRef, inject, signal } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import { AuthSessionService } from '../session/auth-session-service';
import { SignOutHooks } from '../session/sign-out-hooks';
import { HubConnectionFactory, type HubTimeouts } from './hub-connection-factory';
import { hubUrl } from './hub-url';
import { Restarts } from './restarts';

export interface LiveHubRules extends HubTimeouts {
  /** Whether it starts again by itself after that. Without this it always does. */
  restarts?: (after: 'failed start' | 'close') => boolean;
  /** It is up, `again` if it was so before. A start waits for what this returns. */
  connected?: (again: boolean) => unknown;
  /** It is gone: for now, or closed, as after the last try to get it back. */
  lost?: (isClosed: boolean) => void;
}

type Method = (...args: never[]) => unknown;
type Name<Methods> = keyof Methods & string;

/**
 * The live connection to one hub of the server. `Events` says what comes, by its arguments, and `Calls` what can be
 * asked, as methods. It closes at sign-out and with its owner. Make it where you may inject.
 */
export class LiveHub<
  Events extends Record<Name<Events>, unknown[]>,
  Calls extends Record<Name<Calls>, Method> = Record<never, Method>,
> {
  private readonly session = inject(AuthSessionService);
  private readonly factory = inject(HubConnectionFactory);
  private readonly _connected = signal(false);
  readonly connected = this._connected.asReadonly();

  private readonly handlers: [name: string, handler: Method][] = [];
  private readonly restarts = new Restarts(() => this.open());
  private connection?: HubConnection;
  private opening?: Promise<boolean>;
  private hasBeenUp = false;
  /** Changes with each stop: what was begun before that comes to nothing. */
  private run = {};

  constructor(
    private readonly name: string,
    private readonly rules: LiveHubRules = {},
  ) {
    const removeHook = inject(SignOutHooks).register(() => this.stop());
    inject(DestroyRef).onDestroy(() => {
      removeHook();
      void this.stop();
    });
  }

  /** To be called before the first start. */
  on<Event extends Name<Events>>(event: Event, handler: (...args: Events[Event]) => void) {
    this.handlers.push([event, handler]);
  }

  /** Gives whether it is connected now. While signed out it does nothing, and while connected it leaves all be. */
  start(): Promise<boolean> {
    this.restarts.reset();
    return this.open();
  }

  async stop() {
    const { connection } = this;
    this.run = {};
    this.restarts.reset();
    delete this.connection;
    delete this.opening;
    this.hasBeenUp = false;
    this._connected.set(false);
    await connection?.stop().catch(() => undefined);
  }

  /** Fails while it is not connected. */
  async call<Call extends Name<Calls>>(
    method: Call,
    ...args: Parameters<Calls[Call]>
  ): Promise<Awaited<ReturnType<Calls[Call]>>> {
    if (!this.connection) throw new Error(`The hub ${this.name} is not connected.`);
    return this.connection.invoke<Awaited<ReturnType<Calls[Call]>>>(method, ...args);
  }

  private open(): Promise<boolean> {
    if (this.opening) return this.opening;
    const state: string = this.connection?.state ?? 'Disconnected';
    if (!this.session.isAuthenticated() || state !== 'Disconnected') return Promise.resolve(this.connected());
    const opening = this.connect().finally(() => {
      if (opening === this.opening) delete this.opening;
    });
    return (this.opening = opening);
  }

  private async connect(): Promise<boolean> {
    const { run } = this;
    try {
      const connection = this.connection ?? (await this.build(run));
      if (run !== this.run) return false;
      this.connection = connection;
      await connection.start();
    } catch {
      if (run === this.run) this.restartAfter('failed start');
      return false;
    }
    if (run !== this.run) return false;
    await this.afterConnect();
    return run === this.run && this.connected();
  }

  private async build(run: object): Promise<HubConnection> {
    // A connection that was stopped while it began must not open in the name of the next student.
    const token = async () => (run === this.run ? this.session.accessTokenFresh() : '');
    const connection = await this.factory.create(hubUrl(this.name), token, this.rules);
    const whileCurrent =
      <Args extends unknown[]>(act: (...args: Args) => void) =>
      (...args: Args) => {
        if (run === this.run) act(...args);
      };
    for (const [name, handler] of this.handlers) connection.on(name, whileCurrent(handler));
    connection.onreconnected(whileCurrent(() => void this.afterConnect()));
    connection.onreconnecting(whileCurrent(() => this.afterLoss(false)));
    connection.onclose(
      whileCurrent(() => {
        this.afterLoss(true);
        this.restartAfter('close');
      }),
    );
    return connection;
  }

  private async afterConnect() {
    const again = this.hasBeenUp;
    this.hasBeenUp = true;
    this._connected.set(true);
    this.restarts.reset();
    await this.rules.connected?.(again);
  }

  private afterLoss(isClosed: boolean) {
    this._connected.set(false);
    this.rules.lost?.(isClosed);
  }

  private restartAfter(event: 'failed start' | 'close') {
    if (this.session.isAuthenticated() && (this.rules.restarts?.(event) ?? true)) this.restarts.schedule();
  }
}
