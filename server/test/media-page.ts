/*
 * Puts a small HTTP server in front of an embedded media server, so that a browser finds the page,
 * the client script and the media connection at one address. Plain requests go to answer, which
 * serves the page or a script, or asks the media server to validate. Upgrades are relayed to the
 * media server's port. The caller gets both addresses, the upgraded sockets and two media services
 * that differ in their secret.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { EmbeddedMedia } from '../voice/media/embedded-media';
import { type Media, relay } from '../voice/media/media';
import { MediaService } from '../voice/media/media-service';

/** The embedded media server alone, with the media client's own page. */
export async function startMediaPage() {
  const secret = randomBytes(32).toString('base64url');
  const sockets: Duplex[] = [];
  const server = createServer(
    (request, response) =>
      void answer(request.url ?? '').then(reply => {
        response.writeHead(reply.status, { 'content-type': reply.type }).end(reply.body);
      }),
  );
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  // TCP and UDP ports are counted apart, so the number that the page server holds for TCP can be
  // used here for UDP.
  const embedded = await EmbeddedMedia.start({
    addresses: ['127.0.0.1'],
    udpPort: port,
    key: 'test',
    secret,
  });
  const url = `http://127.0.0.1:${embedded.port}`;
  server.on('upgrade', (request, socket, head) => {
    sockets.push(socket);
    // The cast hands relay an object with nothing but port, so a relay that uses more of Media
    // would fail here.
    void relay({ port: async () => embedded.port } as Media, request, socket, head);
  });

  async function answer(address: string) {
    const [path = '', query = ''] = address.split('?');
    if (path === '/rtc/v1/validate') {
      const { status } = await fetch(`${url}${path}?${query}`);
      return { status, type: 'text/plain', body: '' };
    }
    // The name can't hold a slash, so a request stays within the dist folder. Every path that
    // doesn't match, also that of a source map, gets the page.
    const script = /^\/(livekit-client[\w.]+js)$/.exec(path)?.[1];
    return script
      ? {
          status: 200,
          type: 'text/javascript',
          body: readFileSync(`node_modules/livekit-client/dist/${script}`),
        }
      : { status: 200, type: 'text/html', body: '<script src="/livekit-client.umd.js"></script>' };
  }
  return {
    address: `http://127.0.0.1:${port}`,
    url,
    sockets,
    media: new MediaService({ url, key: 'test', secret }),
    /** Knows the server's key, but not its secret. */
    forger: new MediaService({ url, key: 'test', secret: 'x'.repeat(32) }),
    async end() {
      await embedded.stop();
      server.closeAllConnections();
      server.close();
    },
  };
}
