/*
 * Writes several requests at once into bare sockets, so that later ones arrive while the first is
 * still unanswered. The first test holds that answer back with a table lock and hangs up
 * meanwhile; the second reads the answers in order, then sends far more than may wait.
 */
import { connect } from 'node:net';
import { expect, test } from 'vitest';
import { untilLocked } from '../test/locks';
import { startServer } from '../test/server';

const request = (path: string) => `GET /api/v1${path} HTTP/1.1\r\nhost: localhost\r\n\r\n`;
const SLOW = request('/referral/code/ABCDEFGH');

async function start() {
  const { sql, address, send } = await startServer();
  const { hostname, port } = new URL(address);
  return { sql, send, open: () => connect(Number(port), hostname) };
}

test('whoever hangs up before an answer that others wait behind keeps nobody of the network out', async () => {
  const { sql, send, open } = await start();
  await sql.begin(async tx => {
    await tx`lock table identity.users`;
    const sockets = Array.from({ length: 8 }, open);
    for (const socket of sockets) socket.write(SLOW + request('/app/config'));
    await untilLocked(sql);
    // Happens while the lock still holds, so the clients are gone before their first answer
    // exists.
    for (const socket of sockets) socket.destroy();
  });
  expect(await send('GET', '/app/config')).toMatchObject({ status: 200 });
});

test('what is asked ahead is answered in its order, and thousands of requests end the connection', async () => {
  const { open } = await start();
  const patient = open();
  let text = '';
  patient.setEncoding('utf8').on('data', (part: string) => (text += part));
  patient.write(SLOW + request('/app/version') + request('/nowhere'));
  // SLOW finds no such code and gives the first 404; the unknown path gives the last.
  await expect.poll(() => text.match(/(?<=HTTP\/1.1 )\d+/g)).toEqual(['404', '200', '404']);
  patient.destroy();

  const flooding = open().on('error', () => {}); // it may be reset
  // In oneByOne the first request runs, ten wait, and one more closes the socket.
  flooding.write(SLOW.repeat(2000));
  // Unread answers would hold back the end of the stream, and with it 'close'.
  await new Promise(closed => flooding.resume().on('close', closed));
});
