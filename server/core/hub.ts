import { randomUUID } from 'node:crypto';
import { WebSocketServer, type WebSocket } from 'ws';
import type { Api } from './api';
import type { HubActions } from './events';
import { Groups } from './groups';
import { HubConnection, type HubRules, writeEvent } from './hub-connection';
import type { AccessTokens, TokenHolder } from './tokens';
import { onUpgrade, refuseUpgrade } from './upgrades';
import type { UserLimits } from './user-limits';

/** Who is connected to a hub through this process, with however many devices and tabs. */
export interface ConnectedUsers {
  keys(): Iterable<string>;
}

export class Hub implements HubActions {
  /** With the session that opened each. */
  private readonly connections = new Map<HubConnection, string>();
  private readonly users = new Groups<HubConnection>();
  private readonly groups = new Groups<HubConnection>();
  private readonly rules: HubRules;

  constructor(rules: (users: ConnectedUsers) => HubRules) {
    this.rules = rules(this.users);
  }

  accept(socket: WebSocket, { userId, sessionId }: TokenHolder, limits: UserLimits) {
    const connection = new HubConnection(userId, socket, this.rules, this.groups, limits);
    this.connections.set(connection, sessionId);
    this.users.add(userId, connection);
    socket.on('close', () => {
      this.connections.delete(connection);
      this.users.remove(userId, connection);
    });
  }

  connectionsOf(userId: string): HubConnection[] {
    return [...this.users.of(userId)];
  }

  deliver(group: string, event: string, args: unknown[]) {
    const text = writeEvent(event, args);
    for (const connection of this.groups.of(group)) connection.forward(text);
  }

  join(userId: string, group: string) {
    for (const connection of this.users.of(userId)) connection.follow('join', group);
  }

  leave(userId: string, group: string) {
    for (const connection of this.users.of(userId)) connection.follow('leave', group);
  }

  close() {
    for (const connection of this.connections.keys()) connection.close();
  }

  /** Lets those go whose session has ended or lost its access tokens. */
  closeSession(sessionId: string) {
    for (const [connection, opener] of this.connections) {
      if (opener === sessionId) connection.close();
    }
  }
}

/** Of all hubs, through this process. Three tabs with a room and a call have a dozen. */
const MAX_CONNECTIONS = 60;

/** Serves each hub at /hubs/<name>, to signed-in users only. */
export function serveHubs(
  api: Api,
  hubs: ReadonlyMap<string, Hub>,
  { tokens, limits }: { tokens: AccessTokens; limits: UserLimits },
) {
  // Clients ask here first how to connect. Nothing is remembered, so any process may take the connection.
  api.post('/hubs/:hub/negotiate', (request, reply) => {
    const holder = tokens.read(request.headers.authorization);
    if (!holder) return reply.code(401).send();
    limits.count(holder.userId);
    const id = randomUUID();
    const availableTransports = [{ transport: 'WebSockets', transferFormats: ['Text'] }];
    return reply.send({ negotiateVersion: 1, connectionId: id, connectionToken: id, availableTransports });
  });

  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 });
  // One that came in while the server is ending would keep it from ever doing so.
  api.addHook('preClose', async () => sockets.close());
  onUpgrade(api.server, (request, socket, head) => {
    if (request.url?.startsWith('/rtc/')) return; // the sound of calls: voice/media/serve-media.ts
    const [path = '', query] = (request.url ?? '').split('?'); // new URL() throws on "//"
    const hub = hubs.get(path.replace('/hubs/', ''));
    // Browsers can send the token only in the address.
    const holder = tokens.read(
      new URLSearchParams(query).get('access_token') ?? request.headers.authorization,
    );
    if (!hub) return refuseUpgrade(socket, '404 Not Found');
    if (!holder) return refuseUpgrade(socket, '401 Unauthorized');
    try {
      limits.count(holder.userId);
    } catch {
      return refuseUpgrade(socket, '429 Too Many Requests');
    }
    const open = [...hubs.values()].flatMap(each => each.connectionsOf(holder.userId));
    if (open.length >= MAX_CONNECTIONS) {
      // The one that was silent for longest has most likely lost its client.
      open.sort((one, other) => one.lastMessageAt - other.lastMessageAt)[0]?.terminate();
    }
    sockets.handleUpgrade(request, socket, head, client => hub.accept(client, holder, limits));
  });
}
