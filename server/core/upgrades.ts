import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';

type Accept = (request: IncomingMessage, socket: Duplex, head: Buffer) => unknown;

/**
 * Hands over the connections that leave HTTP. From then on the HTTP server no longer listens to their errors, and a
 * connection without any listener ends the process when its client resets it.
 */
export function onUpgrade(server: Server, accept: Accept) {
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    accept(request, socket, head);
  });
}

export function refuseUpgrade(socket: Duplex, status: string) {
  socket.once('finish', () => socket.destroy()); // the client might never end its half
  socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`);
}
