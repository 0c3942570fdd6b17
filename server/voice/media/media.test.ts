import { expect, test } from 'vitest';
import { createDatabase, startServer } from '../../test/server';
import { SharedMedia } from './media';

test('processes share one embedded media server, and another runs it when the first has gone', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const open = ({ sql }: typeof first) =>
    new SharedMedia(sql, 'secret', {
      addresses: ['127.0.0.1'],
      udpPort: Number(new URL(first.address).port),
    });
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
