import { randomUUID } from 'node:crypto';
import { WebSocketServer, type WebSocket } from 'ws';
import type { Api } from './api';
import type { HubActions } from './events';
import { Groups } from './groups';
import { HubConnection, type HubRules } from './hub-connection';
import type { AccessTokens, TokenHolder } from './tokens';

/** Who is connected to a hub through this process, with however many devices and tabs. */
export interface ConnectedUsers {
  has(userId: string): boolean;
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

  accept(socket: WebSocket, { userId, sessionId }: TokenHolder) {
    const connection = new HubConnection(userId, socket, this.rules, this.groups);
    this.connections.set(connection, sessionId);
    this.users.add(userId, connection);
    socket.on('close', () => {
      this.connections.delete(connection);
      this.users.remove(userId, connection);
    });
  }

  deliver(group: string, event: string, args: unknown[]) {
    for (const connection of this.groups.of(group)) connection.tell(event, ...args);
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
    for (const [connection, opener] of this.connections) if (opener === sessionId) connection.close();
  }
}

/** Serves each hub at /hubs/<name>, to signed-in users only. */
export function serveHubs(api: Api, hubs: ReadonlyMap<string, Hub>, tokens: AccessTokens) {
  // Clients ask here first how to connect. Nothing is remembered, so any process may take the connection.
  api.post('/hubs/:hub/negotiate', (request, reply) => {
    if (!tokens.read(request.headers.authorization)) return reply.code(401).send();
    const id = randomUUID();
    const availableTransports = [{ transport: 'WebSockets', transferFormats: ['Text'] }];
    return reply.send({ negotiateVersion: 1, connectionId: id, connectionToken: id, availableTransports });
  });

  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 });
  // One that came in while the server is ending would keep it from ever doing so.
  api.addHook('preClose', async () => sockets.close());
  api.server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const [path = '', query] = (request.url ?? '').split('?'); // new URL() throws on "//"
    const hub = hubs.get(path.replace('/hubs/', ''));
    // Browsers can send the token only in the address.
    const holder = tokens.read(
      new URLSearchParams(query).get('access_token') ?? request.headers.authorization,
    );
    if (hub && holder) {
      sockets.handleUpgrade(request, socket, head, client => hub.accept(client, holder));
    } else {
      socket.end(`HTTP/1.1 ${hub ? '401 Unauthorized' : '404 Not Found'}\r\nConnection: close\r\n\r\n`);
    }
  });
}
