/*
 * Lets real browser pages call each other through a media server and checks who is heard, who may
 * speak and what a page learns when it is cut off. A test asks the server for a grant, and `join`
 * opens a page with it and runs `connect` there, which leaves the room, its events and a way to
 * change keys in the page's global `call`. The helpers read that object from outside, mostly by
 * polling, since sound and rights take a while to arrive. The server is shared by the tests of a
 * worker; a random room for each test keeps them apart.
 */
import { type Browser, expect, type Page, test as base } from '@playwright/test';
import type * as Client from 'livekit-client';
import { startMediaPage } from '../server/test/media-page';
import { callingBrowser, hangUp } from './calling-browser';

declare const LivekitClient: typeof Client;
/**
 * Only types for the compiler: the object exists in the page once `connect` has set it on
 * `window`, so it can be used only inside `evaluate`.
 */
declare const call: { room: Client.Room; events: string[]; installKey(generation: number): Promise<void> };

type Server = Awaited<ReturnType<typeof startMediaPage>>;
const test = base.extend<{ room: string }, { server: Server }>({
  server: [
    async ({}, use) => {
      const server = await startMediaPage();
      await use(server);
      await server.end();
    },
    { scope: 'worker' },
  ],

  room: async ({}, use) => use(crypto.randomUUID()),
});
test.use(await callingBrowser());
test.afterEach(hangUp);

/** Runs in the page. */
async function connect(token: string) {
  // Declared inside the function because `evaluate` sends only the function's source to the page,
  // where nothing else from these modules can be reached.
  class Keys extends LivekitClient.BaseKeyProvider {
    async install(generation: number) {
      const bytes = new Uint8Array(16).fill(generation);
      const key = await crypto.subtle.importKey('raw', bytes, 'HKDF', false, ['deriveBits', 'deriveKey']);
      // The slots of the keyring are used in turn: generation 2 goes to slot 2, and 17 to slot 1,
      // over the key of generation 1. The 16 has to agree with `keyringSize` below.
      this.onSetEncryptionKey(key, undefined, generation % 16);
    }
  }
  const keyProvider = new Keys({
    sharedKey: true,
    ratchetWindowSize: 0,
    keyringSize: 16,
    failureTolerance: -1,
  });
  // The key is in place, and encryption is switched on below, before the room connects, so the
  // microphone is never published without them.
  await keyProvider.install(1);
  const room = new LivekitClient.Room({
    publishDefaults: { red: false, dtx: true, audioPreset: { maxBitrate: 32_000 } },
    encryption: { keyProvider, worker: new Worker('/livekit-client.e2ee.worker.js') },
  });
  // The list only grows, so a short event such as a reconnection is still found by a poll that
  // comes later.
  const events: string[] = [];
  room
    .on('trackSubscribed', track => document.body.append(track.attach()))
    .on('reconnecting', () => events.push('reconnecting'))
    .on('reconnected', () => events.push('reconnected'))
    .on('encryptionError', ({ message }) => events.push(message.split(':')[0] ?? ''))
    .on('disconnected', reason => events.push(LivekitClient.DisconnectReason[reason ?? 0] ?? ''));
  Object.assign(window, { call: { room, events, installKey: keyProvider.install.bind(keyProvider) } });
  await room.setE2EEEnabled(true);
  await room.connect(location.origin, token, { rtcConfig: { iceServers: [] } });
  // With a grant that only allows listening the page joins without a microphone; it has to be
  // switched on later, once the right is given.
  if (room.localParticipant.permissions?.canPublish) await room.localParticipant.setMicrophoneEnabled(true);
}

/**
 * A failed connection rejects the `evaluate` and so this promise, which is what the tests with
 * refused grants rely on.
 */
async function join(browser: Browser, { address }: Server, grant: string): Promise<Page> {
  const page = await browser.newPage({ permissions: ['microphone'] });
  await page.goto(address);
  await page.evaluate(connect, grant);
  return page;
}

/** Whose sound the page decrypts and plays within the next moment. */
async function heardBy(page: Page): Promise<string[]> {
  const measure = () =>
    page.evaluate(async () => {
      const energies: Record<string, number> = {};
      // A participant without a microphone track gets no entry at all, rather than an energy of 0.
      for (const [identity, other] of call.room.remoteParticipants) {
        const track = other.getTrackPublication(LivekitClient.Track.Source.Microphone)?.track;
        (await track?.getRTCStatsReport())?.forEach((entry: RTCInboundRtpStreamStats) => {
          if (entry.type === 'inbound-rtp') energies[identity] = entry.totalAudioEnergy ?? 0;
        });
      }
      return energies;
    });
  // The energy is a running total, so only its growth shows sound. From 0.020 to 0.025 counts, to
  // 0.0205 does not. Someone missing from the first measurement is compared with infinity and is
  // left out this time.
  const before = await measure();
  await page.waitForTimeout(1500);
  const after = Object.entries(await measure());
  return after
    .filter(([who, energy]) => energy > (before[who] ?? Infinity) + 0.001)
    .map(([who]) => who)
    .sort();
}

const soon = <Value>(read: () => Promise<Value>) => expect.poll(read, { timeout: 60_000 });
/**
 * Voices have to be given in alphabetical order, as `heardBy` sorts them. With none given, it
 * waits for a moment in which nobody is heard.
 */
const hears = (page: Page, ...voices: string[]) => soon(() => heardBy(page)).toEqual(voices);
const eventsOf = (page: Page) => soon(() => page.evaluate(() => call.events));
const lastEventOf = (page: Page) => soon(() => page.evaluate(() => call.events.at(-1)));
const installKey = (page: Page, generation: number) => page.evaluate(one => call.installKey(one), generation);

/** For each second. A voice takes 50, keeping the connection up a few. */
async function packetsReaching(page: Page): Promise<number> {
  const count = () =>
    page.evaluate(async () => {
      // Without a transport entry the rate stays NaN, which is neither greater nor less than any
      // number, so the polls go on instead of passing by mistake.
      let [packets, at] = [NaN, NaN];
      (await call.room.engine.pcManager?.publisher.getStats())?.forEach((entry: RTCTransportStats) => {
        if (entry.type === 'transport') {
          [packets, at] = [entry.packetsReceived ?? NaN, entry.timestamp / 1000];
        }
      });
      return { packets, at };
    });
  const before = await count();
  await page.waitForTimeout(1000);
  const after = await count();
  // Divided by the time between the two reports, not by the second waited for: 60 packets in 1.2
  // seconds make 50.
  return (after.packets - before.packets) / (after.at - before.at);
}

test('two hear each other, but only with the same key', async ({ browser, server, room }) => {
  const enter = async (who: string) =>
    join(browser, server, await server.media.grant({ room, identity: who, maySpeak: true }));
  const [a, b] = [await enter('a'), await enter('b')];
  await Promise.all([hears(a, 'b'), hears(b, 'a')]);

  // Generation 17 comes to the slot where the first key still lies.
  for (const [generation, complaint] of [
    [2, 'MissingKey'],
    [17, 'InvalidKey'],
  ] as const) {
    // Only one side changes its key at first. For generation 2 the other finds its slot empty, for
    // 17 it finds the older key there, hence the two different complaints. Once it has the same
    // key, both are heard again.
    await installKey(a, generation);
    await hears(b);
    await eventsOf(b).toContain(complaint);
    await installKey(b, generation);
    await Promise.all([hears(a, 'b'), hears(b, 'a')]);
  }
});

test('a withdrawn right holds against a script that ignores it and against an older grant', async ({
  browser,
  server,
  room,
}) => {
  const { media } = server;
  const older = await media.grant({ room, identity: 'b', maySpeak: true });
  const a = await join(browser, server, await media.grant({ room, identity: 'a', maySpeak: true }));
  const b = await join(browser, server, older);
  await soon(() => packetsReaching(a)).toBeGreaterThan(30);
  // Takes away the handlers by which the page would react to the server's message. Its microphone
  // stays on, as checked below, so the drop in packets has to come from the server.
  await b.evaluate(() => {
    call.room.engine.client.onLocalTrackUnpublished = undefined;
    call.room.engine.client.onParticipantUpdate = undefined;
  });
  await media.allowSpeaking({ room, identity: 'b', maySpeak: false });
  await soon(() => packetsReaching(a)).toBeLessThan(10);
  expect(await b.evaluate(() => call.room.localParticipant.isMicrophoneEnabled)).toBe(true);

  // The older grant still lets the page in to listen, but does not bring back the right withdrawn
  // since.
  const again = await join(browser, server, older);
  await hears(again, 'a');
  await hears(a);
  await media.allowSpeaking({ room, identity: 'b', maySpeak: true });
  await soon(() => again.evaluate(() => call.room.localParticipant.permissions?.canPublish)).toBe(true);
  // `void` drops the result, because what `evaluate` returns has to be sent out of the page.
  await again.evaluate(async () => void (await call.room.localParticipant.setMicrophoneEnabled(true)));
  await hears(a, 'b');
});

test('whoever is put out learns why and cannot come back with the old grant', async ({
  browser,
  server,
  room,
}) => {
  const { media } = server;
  const older = await media.grant({ room, identity: 'b', maySpeak: true });
  const a = await join(browser, server, await media.grant({ room, identity: 'a', maySpeak: true }));
  const b = await join(browser, server, older);
  const c = await join(browser, server, await media.grant({ room, identity: 'c', maySpeak: true }));
  await media.remove({ room, identity: 'b' });
  await lastEventOf(b).toBe('PARTICIPANT_REMOVED');
  await expect(join(browser, server, older)).rejects.toThrow('ConnectionError');

  // A second page with the same identity takes the place of the first, which is told why.
  await join(browser, server, await media.grant({ room, identity: 'c', maySpeak: true }));
  await lastEventOf(c).toBe('DUPLICATE_IDENTITY');
  // The callback answers true for one, false for the other and undefined for anybody else.
  // Afterwards the first hears nobody, although the other had joined with the right to speak.
  await media.enforce(room, async identity => ({ a: true, c: false })[identity]);
  await hears(a);
  await media.end(room);
  await lastEventOf(a).toBe('ROOM_DELETED');
  // Removing somebody who is not there must not reject, even when the room has already ended.
  await media.remove({ room, identity: 'nobody' });

  const { forger } = server;
  // What the forger asks for is refused in both ways: its call to the server with 401, and the
  // grant it makes when a page tries to connect with it.
  await expect(forger.end(room)).rejects.toMatchObject({ status: 401 });
  await expect(
    join(browser, server, await forger.grant({ room, identity: 'a', maySpeak: true })),
  ).rejects.toThrow('ConnectionError');
});

test('after a lost socket the client connects anew by itself', async ({ browser, server, room }) => {
  const enter = async (who: string) =>
    join(browser, server, await server.media.grant({ room, identity: who, maySpeak: true }));
  const [a, b] = [await enter('a'), await enter('b')];
  await hears(a, 'b');
  // The last socket is taken to be that of the page that joined second, so the events are expected
  // there.
  server.sockets.at(-1)?.destroy();
  await eventsOf(b).toContain('reconnecting');
  await eventsOf(b).toContain('reconnected');
  await Promise.all([hears(a, 'b'), hears(b, 'a')]);
});
