/*
 * Lets two servers share one database, as two processes would, and follows the counts while people
 * connect, study and leave.
 */
import { expect, test, vi } from 'vitest';
import type { PresenceCounts } from '#contract/presence';
import { createDatabase, startServer } from '../test/server';

test('counts people, not connections, over all server processes', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const [sara, reza] = [await first.signUp(), await first.signUp()];
  const counts = async () => (await sara.get<PresenceCounts>('/app/presence')).data;
  // No hub is connected yet; the 1 is the least that `countPeople` gives.
  expect(await counts()).toEqual({ online: 1, studying: 0 });

  // Three connections but two people, as Sara is on both servers.
  const hubs = [sara.hub('presence'), second.on(sara).hub('presence'), second.on(reza).hub('presence')];
  const heard = hubs.map(hub => {
    const listener = vi.fn();
    hub.on('PresenceUpdated', listener);
    return listener;
  });
  for (const hub of hubs) await hub.start();
  await reza.post('/study/sessions/start', {});
  for (const listener of heard) {
    await vi.waitFor(() => expect(listener).toHaveBeenLastCalledWith({ online: 2, studying: 1 }));
  }
  await expect.poll(counts).toEqual({ online: 2, studying: 1 });

  const latecomer = second.on(sara).hub('presence');
  // Listens before the start, because the known counts are sent right upon connecting.
  const toldAtOnce = new Promise(told => latecomer.on('PresenceUpdated', told));
  await latecomer.start();
  expect(await toldAtOnce).toEqual({ online: 2, studying: 1 });
  await latecomer.stop();

  await hubs[2]?.stop();
  await hubs[1]?.stop();
  // Sara remains through the first server; Reza, who was studying, no longer counts.
  await vi.waitFor(() => expect(heard[0]).toHaveBeenLastCalledWith({ online: 1, studying: 0 }));
  await hubs[0]?.stop();
});
