import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import { setLogFormat } from '../../../core/log';
import { onUpgrade, refuseUpgrade } from '../../../core/upgrades';
import type { EmbeddedStart } from '../embedded-media';
import { Admission } from './admission';
import { answerRoomService } from './room-service';
import { Rooms } from './rooms';
import { serveSignals } from './signals';
import { holdPort } from './transport';

const [settings] = (await once(process, 'message')) as [EmbeddedStart];
setLogFormat(settings.logFormat);
// Without its parent it has no purpose. exit() would wait for the native threads.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
// A terminal and some operating systems send these to parent and child alike. The parent decides.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => {});
process.stdout.on('error', () => {}); // whoever read the log is gone, and the calls go on

holdPort(settings.udpPort);
const admission = new Admission(settings.key, settings.secret);
const rooms = new Rooms();

function readAddress(url = '') {
  const [path, query] = url.split('?');
  return { path, query: new URLSearchParams(query) };
}

const server = createServer(async (request, response) => {
  const { path, query } = readAddress(request.url);
  if (path === '/rtc/v1/validate') {
    response.writeHead((await admission.admit(query.get('access_token'))) ? 200 : 401).end();
  } else {
    const { status, body } = await answerRoomService(request, rooms, admission);
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  }
});

const sockets = new WebSocketServer({ noServer: true, maxPayload: 256 * 1024 });
onUpgrade(server, async (request, socket, head) => {
  const { path, query } = readAddress(request.url);
  const entry = path === '/rtc/v1' && (await admission.admit(query.get('access_token')));
  if (!entry) return refuseUpgrade(socket, '401 Unauthorized');
  sockets.handleUpgrade(request, socket, head, client =>
    serveSignals(client, entry, query.get('join_request') ?? '', rooms, settings),
  );
});

server.listen(0, '127.0.0.1', () => process.send?.((server.address() as AddressInfo).port));
