import type { WebSocket } from 'ws';
import type { Groups } from './groups';
import { Refusal } from './refusal';

const END = '\x1e'; // ends every message
const PING_EVERY = 15_000; // clients give up after 30 s of silence
const SILENCE_LIMIT = 90_000;
const BACKLOG_LIMIT = 4 * 1024 * 1024; // bytes waiting for a client that does not read

export const Kind = { Invocation: 1, Completion: 3, Ping: 6, Close: 7 };

export interface HubRules {
  /** What the clients may call, by name. */
  methods?: Record<string, (caller: HubConnection, ...args: unknown[]) => unknown>;
  /** Runs before the client's first call. */
  connected?(connection: HubConnection): unknown;
  disconnected?(connection: HubConnection): unknown;
}

interface Message {
  protocol?: string;
  type?: number;
  invocationId?: string;
  target?: string;
  arguments?: unknown[];
}

/** One client of a hub, speaking the JSON protocol of the npm package @microsoft/signalr. */
export class HubConnection {
  private greeted = false;
  private heardAt = Date.now();
  private readonly joined = new Set<string>();
  private calls = Promise.resolve(); // one at a time, in the order they came

  constructor(
    readonly userId: string,
    private readonly socket: WebSocket,
    private readonly rules: HubRules,
    private readonly groups: Groups<HubConnection>,
  ) {
    const pinging = setInterval(() => this.ping(), PING_EVERY);
    socket.on('message', data => this.receive((data as Buffer).toString()));
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      clearInterval(pinging);
      for (const group of this.joined) this.leave(group);
      this.then(() => rules.disconnected?.(this));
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

  /** Sends an event to this client alone. */
  tell(event: string, ...args: unknown[]) {
    this.send({ type: Kind.Invocation, target: event, arguments: args });
  }

  private send(message: object) {
    if (this.socket.bufferedAmount > BACKLOG_LIMIT) this.socket.terminate();
    else if (this.socket.readyState === this.socket.OPEN) this.socket.send(JSON.stringify(message) + END);
  }

  /** Lets the client go. It comes back by itself, to another process or to this one's successor. */
  close() {
    this.send({ type: Kind.Close, allowReconnect: true });
    this.socket.close();
  }

  private ping() {
    if (Date.now() - this.heardAt > SILENCE_LIMIT) this.socket.terminate();
    else if (this.greeted) this.send({ type: Kind.Ping });
  }

  private receive(text: string) {
    this.heardAt = Date.now();
    for (const part of text.split(END).slice(0, -1)) {
      const message = parse(part);
      if (!this.greeted) this.greet(message);
      else if (message.type === Kind.Invocation) this.then(() => this.call(message));
      else if (message.type === Kind.Close) this.socket.close();
    }
  }

  private then(step: () => unknown) {
    this.calls = this.calls.then(async () => {
      await step();
    });
    this.calls = this.calls.catch(error => console.error('A hub failed.', error));
  }

  private greet({ protocol }: Message) {
    this.greeted = protocol === 'json';
    this.send(this.greeted ? {} : { error: 'Only the json protocol is spoken here.' });
    // Whatever came before the greeting would end the connection.
    if (this.greeted) this.then(() => this.rules.connected?.(this));
    else this.socket.close();
  }

  private async call({ invocationId, target = '', arguments: args = [] }: Message) {
    const { methods = {} } = this.rules;
    let answer: { result: unknown } | { error: string };
    try {
      const method = Object.hasOwn(methods, target) && methods[target];
      if (!method) throw new Refusal(404, 'Hub.UnknownMethod', `The hub has no method ${target}.`);
      answer = { result: (await method(this, ...args)) ?? null };
    } catch (error) {
      if (!(error instanceof Refusal)) console.error('A hub call failed.', target, error);
      answer = { error: error instanceof Refusal ? error.message : 'The call failed.' };
    }
    if (invocationId) this.send({ type: Kind.Completion, invocationId, ...answer });
  }
}

function parse(text: string): Message {
  try {
    return Object(JSON.parse(text)) as Message;
  } catch {
    return {};
  }
}
