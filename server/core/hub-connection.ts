import type { WebSocket } from 'ws';
import * as z from 'zod';
import { check } from './check';
import type { Groups } from './groups';
import { isExcessive } from './json-size';
import { logError } from './log';
import { Refusal } from './refusal';
import type { UserLimits } from './user-limits';

const END = '\x1e'; // ends every message
const PING_EVERY = 15_000; // clients give up after 30 s of silence
const SILENCE_LIMIT = 90_000;
/** In letters. A message counts as several when it is so many times as long. */
const USUAL_LENGTH = 2000;
const BACKLOG_LIMIT = 4 * 1024 * 1024; // bytes waiting for a client that does not read

export const Kind = { Invocation: 1, Completion: 3, Ping: 6, Close: 7 };

/** Made by `method`. */
export interface HubMethod {
  arguments: z.ZodType<unknown[]>;
  run(caller: HubConnection, ...args: unknown[]): unknown;
}

/**
 * What clients may call, with the schemas of its arguments:
 * `JoinRoom: method([z.uuid()], (caller, roomId) => …)`. The client gets what it returns, or the message of
 * the Refusal that it throws.
 */
export function method<const Schemas extends readonly z.ZodType[]>(
  schemas: Schemas,
  run: (
    caller: HubConnection,
    ...args: { -readonly [Index in keyof Schemas]: z.output<Schemas[Index]> }
  ) => unknown,
): HubMethod {
  return { arguments: z.tuple(schemas as unknown as []), run: run };
}

export interface HubRules {
  /** What the clients may call, by name. */
  methods?: Record<string, HubMethod>;
  /** Runs before the client's first call. */
  connected?(connection: HubConnection): unknown;
  /** Runs after the client's last call, and only for whom `connected` ran. */
  disconnected?(connection: HubConnection): unknown;
}

const Handshake = z.object({ protocol: z.literal('json') });
/** The answer repeats both. */
const Name = z.string().max(100);
const Message = z.object({
  type: z.number(),
  invocationId: Name.optional(),
  target: Name.default(''),
  arguments: z.array(z.unknown()).default([]),
});

/** One client of a hub, speaking the JSON protocol of the npm package @microsoft/signalr. */
export class HubConnection {
  private isHandshakeDone = false;
  private ended = false;
  lastMessageAt = Date.now();
  /** The groups whose events the client gets. */
  readonly joined = new Set<string>();
  private steps = Promise.resolve(); // one at a time, in the order they came
  private waiting = 0;
  private unsent = '';

  constructor(
    readonly userId: string,
    private readonly socket: WebSocket,
    private readonly rules: HubRules,
    private readonly groups: Groups<HubConnection>,
    private readonly limits: UserLimits,
  ) {
    const pinging = setInterval(() => this.ping(), PING_EVERY);
    socket.on('message', data => !this.ended && this.receive((data as Buffer).toString()));
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      clearInterval(pinging);
      for (const group of this.joined) this.leave(group);
      if (this.isHandshakeDone) this.then(() => rules.disconnected?.(this));
    });
  }

  /** From now on the client gets the events of this group. */
  join(group: string) {
    if (this.socket.readyState !== this.socket.OPEN) return;
    this.joined.add(group);
    this.groups.add(group, this);
  }

  leave(group: string) {
    this.joined.delete(group);
    this.groups.remove(group, this);
  }

  /**
   * Joins or leaves because of something that was committed just now. A running step may have read the database
   * before that and act on it later, so this has the last word.
   */
  follow(change: 'join' | 'leave', group: string) {
    this[change](group);
    if (this.waiting) this.then(() => this[change](group));
  }

  /** Sends an event to this client alone. */
  sendEvent(event: string, ...args: unknown[]) {
    this.forward(writeEvent(event, args));
  }

  /** Sends what `writeEvent` gives. */
  forward(event: string) {
    // Whatever came before the answer to the greeting would end the connection.
    if (this.isHandshakeDone) this.write(event);
  }

  private send(message: object) {
    this.write(JSON.stringify(message) + END);
  }

  /** What is sent at one time leaves together: hundreds of writes to a socket would hold everybody up. */
  private write(text: string) {
    if (!this.unsent) queueMicrotask(() => this.flush());
    this.unsent += text;
  }

  private flush() {
    const text = this.unsent;
    this.unsent = '';
    if (this.socket.bufferedAmount > BACKLOG_LIMIT) this.socket.terminate();
    else if (text && this.socket.readyState === this.socket.OPEN) this.socket.send(text);
  }

  /** Lets the client go. It comes back by itself, to another process or to this one's successor. */
  close() {
    this.end({ allowReconnect: true });
  }

  terminate() {
    this.socket.terminate();
  }

  /** Closes it for good: the client does not come back by itself. */
  dismiss(error: string) {
    this.end({ error });
  }

  /** From now on nothing counts that the client has sent, even if it never answers the goodbye. */
  private end(reason: { allowReconnect: true } | { error: string }) {
    this.ended = true;
    this.send(this.isHandshakeDone ? { type: Kind.Close, ...reason } : reason);
    this.flush();
    this.socket.close();
  }

  private ping() {
    if (Date.now() - this.lastMessageAt > SILENCE_LIMIT) this.socket.terminate();
    else if (this.isHandshakeDone) this.send({ type: Kind.Ping });
  }

  private receive(text: string) {
    this.lastMessageAt = Date.now();
    let start = 0;
    for (let end = text.indexOf(END); end >= 0 && !this.ended; end = text.indexOf(END, start)) {
      this.read(text.slice(start, end));
      start = end + 1;
    }
  }

  private read(text: string) {
    try {
      this.limits.count(this.userId, Math.ceil((text.length + 1) / USUAL_LENGTH));
    } catch {
      return this.dismiss('Too many messages.');
    }
    const input = parse(text);
    if (!this.isHandshakeDone) return this.readHandshake(input);
    const { data: message } = Message.safeParse(input);
    if (!message) this.dismiss('That is no message of the protocol.');
    else if (message.type === Kind.Invocation) this.then(() => this.call(message));
    else if (message.type === Kind.Close) this.socket.close();
  }

  private readHandshake(input: unknown) {
    if (!Handshake.safeParse(input).success) {
      return this.dismiss('Only the json protocol is spoken here.');
    }
    this.isHandshakeDone = true;
    this.send({});
    this.then(() => this.rules.connected?.(this));
  }

  private then(step: () => unknown) {
    this.waiting++;
    this.steps = this.steps
      .then(() => this.limits.run(this.userId, step))
      .then(() => {})
      .catch(error => logError('A hub failed.', error))
      .finally(() => this.waiting--);
  }

  private async call({ invocationId, target, arguments: args }: z.output<typeof Message>) {
    if (this.ended) return;
    const { methods = {} } = this.rules;
    let answer: { result: unknown } | { error: string };
    try {
      const called = Object.hasOwn(methods, target) && methods[target];
      if (!called) throw new Refusal(404, 'Hub.UnknownMethod', `The hub has no method ${target}.`);
      answer = { result: (await called.run(this, ...check(called.arguments, args))) ?? null };
    } catch (error) {
      if (!(error instanceof Refusal)) logError('A hub call failed.', error, { method: target });
      answer = { error: error instanceof Refusal ? error.message : 'خطایی رخ داد. دوباره تلاش کنید.' };
    }
    if (invocationId) this.send({ type: Kind.Completion, invocationId, ...answer });
  }
}

/** An event as clients get it. */
export function writeEvent(event: string, args: unknown[]): string {
  return JSON.stringify({ type: Kind.Invocation, target: event, arguments: args }) + END;
}

function parse(text: string): unknown {
  try {
    return isExcessive(text) ? undefined : JSON.parse(text);
  } catch {
    return undefined;
  }
}
