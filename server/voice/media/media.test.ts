import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { connect } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createDatabase, startServer } from '../../test/server';
import { EmbeddedMedia } from './embedded-media';
import { noMedia, SharedMedia } from './media';

test('processes share one embedded media server, and another runs it when the first has gone', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const open = ({ sql }: typeof first) =>
    new SharedMedia(sql, 'secret', { addresses: ['127.0.0.1'], udpPort: 0 });
  const [one, other] = [open(first), open(second)];
  expect(await one.running()).toBeUndefined();
  const port = await one.port();
  expect(port).toBeGreaterThan(0);
  expect(await other.port()).toBe(port);
  await (await other.open()).service.end('nobody'); // it knows the secret

  await one.close();
  const next = await other.port();
  expect(next).toBeGreaterThan(0);
  await (await other.open()).service.end('nobody');
  await other.stop(); // as if it had crashed
  await (await other.open()).service.end('nobody');
  await other.close();
});

test('browsers that hang up while they are led to the media server leave the process alone', async () => {
  const asked: (() => void)[] = [];
  const port = () => new Promise<undefined>(resolve => asked.push(() => resolve(undefined)));
  const { address } = await startServer(undefined, undefined, false, { media: { ...noMedia, port } });
  const upgrade = async () => {
    const socket = connect(Number(new URL(address).port), '127.0.0.1');
    await once(socket, 'connect');
    socket.write('GET /rtc/v1 HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    const count = asked.length;
    await vi.waitFor(() => expect(asked.length).toBe(count + 1));
    return socket;
  };
  const [early, late] = [await upgrade(), await upgrade()];
  early.resetAndDestroy();
  expect((await fetch(`${address}/health`)).ok).toBe(true); // the reset has arrived before this
  for (const answer of asked) answer();
  const [refusal] = (await once(late, 'data')) as [Buffer];
  expect(refusal.toString()).toContain('503');
  late.resetAndDestroy();
  expect((await fetch(`${address}/health`)).ok).toBe(true);
});

test('an embedded media server that dies leaves a line in the log, and one that is ended does not', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const settings = { addresses: ['127.0.0.1'], udpPort: 0, key: 'test', secret: 'secret' };
  await (await EmbeddedMedia.start(settings)).stop();
  expect(log).not.toHaveBeenCalled();
  const { child } = (await EmbeddedMedia.start(settings)) as unknown as { child: ChildProcess };
  child.kill('SIGKILL');
  await vi.waitFor(() =>
    expect(log).toHaveBeenCalledWith(
      'The embedded media server has died.',
      expect.stringContaining('SIGKILL'),
    ),
  );
});
