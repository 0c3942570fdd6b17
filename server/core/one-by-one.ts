import type { RequestListener } from 'node:http';
import type { Socket } from 'node:net';

/** Browsers and proxies send nothing before they have their answer. */
const MAX_AHEAD = 10;

/**
 * Handles the requests of each connection one after the other. Node would begin with all that have arrived, and
 * thousands fit into a single packet. An answer that is ready too early would also never hear of a lost connection.
 */
export function oneByOne(handle: RequestListener): RequestListener {
  const ahead = new WeakMap<Socket, number>();
  return (request, response) => {
    const { socket } = request;
    if (socket.destroyed) return;
    if (response.socket) return handle(request, response);
    const waiting = (ahead.get(socket) ?? 0) + 1;
    ahead.set(socket, waiting);
    if (waiting > MAX_AHEAD) return void socket.destroy();
    // It gets the socket when the answer before it has left.
    response.once('socket', () => {
      ahead.set(socket, ahead.get(socket)! - 1);
      handle(request, response);
    });
  };
}
