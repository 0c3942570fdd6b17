/*
 * Plays whole calls against started servers, with a scripted media server that records who may
 * speak. `roomOf` makes a room whose first student is its host, and `call` brings one device into
 * its call and collects what the hub tells it. Events come in their own time, so tests wait for
 * them instead of reading them at once. Tests that set the clock share a `now` variable with the
 * server: they move it on, send heartbeats for those who should stay, and call `runDueJobs` so
 * that upkeep acts on the new time.
 */
import { generateKeyPairSync, randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { VoiceModerationAction } from '#contract/rules/voice';
import type { RoomDetail, RoomEditRequest, RoomSummary } from '#contract/rooms';
import type {
  KeyRecipient,
  OwnKeyCopy,
  VoiceHubEvents,
  VoiceJoin,
  VoiceParticipantInfo,
  VoiceSessionInfo,
} from '#contract/voice';
import { untilLocked } from '../test/locks';
import { createDatabase, startServer } from '../test/server';
import { endSession, lockSession } from './calls';
import { type Media, outsideMedia } from './media/media';
import type { MediaService } from './media/media-service';

type Server = Awaited<ReturnType<typeof startServer>>;
type Student = Awaited<ReturnType<Server['signUp']>>;

/**
 * Serves to create rooms and, spread with one field changed, to edit them. Calls need
 * `voiceEnabled`: without it a join is refused with `Voice.Room.Restricted`.
 */
const settings: RoomEditRequest = {
  title: 'ریاضی',
  capacity: 50,
  isPublic: true,
  voiceEnabled: true,
  pttEnabled: false,
};
/**
 * Sent with each join. The first test expects the same capabilities back under `protocol`.
 */
const request = {
  capabilities: ['e2ee-sframe', 'ptt', 'path-reporting'],
  minVersion: 1,
  maxVersion: 1,
  preferredScope: null,
};

/** A media server where everybody who got a grant is present, and which remembers what it was told. */
function scriptedMedia() {
  // Identities are added but not taken out, so `enforce` also asks about those who have left. That
  // is how their right becomes `undefined`, which tests wait for after a kick.
  const granted = new Map<string, string[]>();
  /** Who may speak, listen, or neither, by identity. */
  const rights = new Map<string, boolean | undefined>();
  // The cast hides that there are just three methods here. Code under test that calls another one
  // fails with a TypeError.
  const service = {
    grant: async ({ room, identity, maySpeak }) => {
      granted.set(room, [...(granted.get(room) ?? []), identity]);
      rights.set(identity, maySpeak);
      return 'grant';
    },
    // Upkeep passes a callback that reads the database: true for a joined participant, false for
    // one who is force-muted, `undefined` for one no longer joined. The answer is kept as it is,
    // so the three cases stay apart.
    enforce: async (room: string, maySpeak: (identity: string) => Promise<boolean | undefined>) => {
      for (const identity of granted.get(room) ?? []) rights.set(identity, await maySpeak(identity));
    },
    // Upkeep calls this instead of `enforce` once the session is over, so whoever was granted a
    // place ends up with no right.
    end: async (room: string) => {
      for (const identity of granted.get(room) ?? []) rights.set(identity, undefined);
    },
  } as MediaService;
  // Without `stop` and `port`, which are optional, this behaves like a media server that browsers
  // do not reach through the app.
  const media: Media = {
    open: async () => ({ service, url: '/' }),
    running: async () => service,
    close: async () => {},
  };
  return { media, rights };
}

/**
 * Two calls with the same `database` give two servers that share their data. With `now` the test
 * owns the clock, and has to run due jobs itself.
 */
async function start(now?: () => Date, database?: string) {
  const { media, rights } = scriptedMedia();
  return { ...(await startServer(database, now, false, { media })), rights };
}

/**
 * Members join one after the other, once the room exists. The host needs no join, having created
 * it.
 */
async function roomOf(host: Student, ...members: Student[]) {
  const { id } = (await host.post<RoomSummary>('/rooms', settings)).data!;
  for (const member of members) await member.post(`/rooms/${id}/join`, {});
  return id;
}

/** Registers a device, joins the call and writes down all that the hub tells. */
async function call(server: Server, student: Student, roomId: string, resumed: object = {}) {
  // Only the public half is used, since no test opens a sealed key. Each `call` has a new key and
  // device id, so one student can appear as phone, laptop and tablet.
  const { publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const key = {
    deviceId: randomUUID(),
    algorithm: 'ECDH-P256',
    publicKey: publicKey.export({ type: 'spki', format: 'der' }).toString('base64'),
  };
  await student.post('/voice/keys/device', key);
  // `resumed` may carry `resumeIdentity` and `resumeSessionId`, which ask for an earlier place.
  // Without them the student comes in as a new device.
  const joined = await student.post<VoiceJoin>(`/voice/rooms/${roomId}/join`, { ...request, ...resumed });
  // The code becomes the message, so that a test can write `rejects.toThrow('Voice.Banned')`.
  if (!joined.success) throw new Error(joined.errorCode!);
  const join = joined.data!;

  const hub = student.hub('voice');
  const heard: unknown[][] = [];
  const events: (keyof VoiceHubEvents)[] = [
    'VoiceRoster',
    'VoiceParticipant',
    'VoiceKeyGeneration',
    'VoiceRemoved',
    'VoiceSessionEnded',
    'VoiceHeartbeatAck',
    'VoiceError',
  ];
  // Listeners have to be there before `Attach`, which sends the roster at once. An entry reads
  // `[event, ...arguments]`, mostly with the session id as first argument.
  for (const event of events) hub.on(event, (...args: unknown[]) => void heard.push([event, ...args]));
  await hub.start();
  // Counts as the first sign of life: it sets `is_heard`, and from then on the short limit for
  // silence holds instead of the longer one for connecting.
  await hub.invoke('Attach', join.sessionId, join.identity);
  // The hub wants a higher number with each frame of an epoch, so the counter belongs to this
  // connection and starts again with the next `call`.
  let seq = 0;
  // The identity header tells the server which device is asking. Without it a replaced device
  // could not be told from the one that replaced it.
  const ask =
    (method: string) =>
    <T>(path: string, body?: object) =>
      server.send<T>(method, `/voice/sessions/${join.sessionId}/${path}`, {
        headers: { ...student.headers, 'x-voice-identity': join.identity },
        ...(body && { body }),
      });
  return {
    ...join,
    deviceId: key.deviceId,
    hub,
    heard,
    // Looks for the whole event with its arguments, anywhere in the list. It proves that the event
    // came, not when or how often.
    hears: (...event: unknown[]) => vi.waitFor(() => expect(heard).toContainEqual(event)),
    // `VoiceError` has the session id, the code and the text, so the code is the third item of an
    // entry.
    refusal: (code: string) =>
      vi.waitFor(() =>
        expect(heard.flatMap(([event, , given]) => (event === 'VoiceError' ? given : []))).toContain(code),
      ),
    get: ask('GET'),
    post: ask('POST'),
    // The default is worked out only when no number is given, so sending an old number leaves the
    // counter alone. `Send` succeeds even if the frame is refused; the refusal comes as a
    // `VoiceError`, hence `refusal` above.
    tell: (t: string, b: object = {}, number = ++seq) =>
      hub.invoke('Send', JSON.stringify({ v: 1, t, sid: join.sessionId, ep: 1, seq: number, ts: 0, b })),
  };
}

const codeOf = async (reply: Promise<{ errorCode: string | null }>) => (await reply).errorCode;
/**
 * The sealed parts are the same for everybody, as the tests look only at who gets a copy and of
 * which generation.
 */
const sealedFor = ({ userId, deviceId }: KeyRecipient) => ({
  recipientUserId: userId,
  recipientDeviceId: deviceId,
  ephemeralPublicKeyBase64: 'AAAA',
  nonceBase64: 'AAAA',
  wrappedKeyBase64: 'AAAA',
});

test('members of two processes come into one call, and others do not', async () => {
  const database = await createDatabase();
  // Both use one database but have connections of their own, so what one tells must reach the hub
  // of the other.
  const [first, second] = [await start(undefined, database), await start(undefined, database)];
  const [sara, omid, stranger] = [
    await first.signUp('سارا'),
    await first.signUp('امید'),
    await first.signUp(),
  ];
  const roomId = await roomOf(sara, omid);
  const host = await call(first, sara, roomId);
  expect(host).toMatchObject({
    role: 'moderator',
    e2eeMode: 'sframe',
    protocol: { capabilities: request.capabilities },
  });
  // The guest signed up at the first server; `on` has the same student speak to the second.
  const guest = await call(second, second.on(omid), roomId);
  expect(guest).toMatchObject({ role: 'speaker', sessionId: host.sessionId });
  const people = (await sara.get<VoiceSessionInfo>(`/voice/rooms/${roomId}/session`)).data!.participants;
  expect(people.map(one => one.displayName)).toEqual(['سارا کریمی', 'امید کریمی']);
  // The host attached before the guest joined, so the roster from `Attach` had one person. This
  // one, with two, must have been sent later.
  await host.hears('VoiceRoster', host.sessionId, people);

  // Only a change is published, so the event below also shows that the guest came in muted.
  await guest.tell('kvcp.participant.update', { muted: false });
  await host.hears('VoiceParticipant', host.sessionId, { ...people[1], isMuted: false });
  await guest.tell('kvcp.heartbeat', {}, 1); // a number that was there already
  // The update took number 1 in epoch 1, so `last` is [1, 1] and a second 1 is not higher.
  await guest.refusal('Voice.Protocol.Replay');

  expect(await codeOf(stranger.post(`/voice/rooms/${roomId}/join`, request))).toBe('Voice.Room.Restricted');
  // Detaching only stops the events for this connection. The place in the call is given up by the
  // `leave` that follows.
  await guest.hub.invoke('Detach', host.sessionId);
  await guest.post('leave', {});
  await host.hears('VoiceParticipant', host.sessionId, { ...people[1], isMuted: false, status: 'left' });
});

test('whoever is in the call of a room is in the room, until they go', async () => {
  let now = Date.now();
  const server = await start(() => new Date(now));
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid);
  const [host, guest] = [await call(server, sara, roomId), await call(server, omid, roomId)];
  // Due jobs run first, so that the count is read after they have caught up with the clock.
  const online = async () => {
    await server.runDueJobs();
    return (await sara.get<RoomDetail>(`/rooms/${roomId}`)).data!.onlineCount;
  };
  expect(await online()).toBe(2);
  // Ten steps of 10 s make 100 s, far more than a silent device is given. Only the heartbeats keep
  // both in.
  for (let step = 0; step < 10; step++) {
    now += 10_000;
    for (const one of [host, guest]) await one.tell('kvcp.heartbeat');
    await server.runDueJobs();
  }
  expect(await online()).toBe(2);
  await guest.post('leave', {});
  expect(await online()).toBe(1);
  // Switching calls off ends this one, so even the host, who is asking, is no longer counted.
  await sara.put(`/rooms/${roomId}`, { ...settings, voiceEnabled: false });
  expect(await online()).toBe(0);
});

test('one device makes the keys, and hands that over when it goes or falls silent', async () => {
  let now = Date.now();
  const server = await start(() => new Date(now));
  const [sara, omid, mina] = [await server.signUp(), await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid, mina);
  const [host, guest] = [await call(server, sara, roomId), await call(server, omid, roomId)];
  const recipients = (await host.get<KeyRecipient[]>('keys/recipients')).data!;
  expect(recipients.map(one => one.deviceId).sort()).toEqual([host.deviceId, guest.deviceId].sort());
  // The keys are made by the device that came first, and only that one may ask for whom to seal
  // them.
  expect(await codeOf(guest.get('keys/recipients'))).toBe('Voice.Key.NotDistributor');

  // The last entry names a device of the call under a user who is not in it. The distribution
  // still succeeds, and the guest finds just one copy.
  const entries = [...recipients, { ...recipients[0]!, userId: mina.id }].map(sealedFor);
  const distribute = (from: typeof host, generation: number) =>
    from.post('keys', { generation, reason: 1, entries });
  expect(await codeOf(distribute(guest, 1))).toBe('Voice.Key.NotDistributor');
  expect((await distribute(host, 1)).success).toBe(true);
  // A generation can't be used twice, nor can a device jump far ahead: 1 and 1000 are both refused
  // after 1.
  expect(await codeOf(distribute(host, 1))).toBe('Voice.Key.Stale');
  expect(await codeOf(distribute(host, 1000))).toBe('Voice.Key.Stale');
  // The last number is the place in the keyring, the generation modulo `KEYRING_SIZE`: 1 gives 1,
  // and 2 gives 2 below.
  await guest.hears('VoiceKeyGeneration', host.sessionId, 1, 1);
  const { data: copies } = await guest.get<OwnKeyCopy[]>('keys/mine?minGeneration=0');
  expect(copies).toMatchObject([{ generation: 1, recipientDeviceId: guest.deviceId }]);
  expect((await guest.get('keys/mine?minGeneration=2')).data).toEqual([]);

  await host.post('leave', {});
  // When the host leaves, generation 2 is announced and the guest may list recipients, which was
  // refused before.
  await guest.hears('VoiceKeyGeneration', host.sessionId, 2, 2);
  expect((await guest.get('keys/recipients')).success).toBe(true);

  const third = await call(server, mina, roomId);
  // Generation 1 was sealed before this device came, so there is no copy for it.
  expect((await third.get<OwnKeyCopy[]>('keys/mine?minGeneration=0')).data).toEqual([]);
  expect(await codeOf(third.get('keys/recipients'))).toBe('Voice.Key.NotDistributor');
  // Ten seconds without a heartbeat cost the guest the making of keys, though a place lasts longer
  // than that, as the test of places shows.
  now += 10_000;
  await server.runDueJobs();
  expect((await third.get('keys/recipients')).success).toBe(true);

  // The algorithm is one that is accepted, so it is the key itself that is refused.
  const wrong = { deviceId: randomUUID(), algorithm: 'ECDH-P256', publicKey: 'AAAA' };
  expect(await codeOf(mina.post('/voice/keys/device', wrong))).toBe('Voice.DeviceKey.Invalid');
});

test('moderators decide who is heard, also where a page ignores it', async () => {
  const server = await start();
  const [sara, omid, mina] = [await server.signUp(), await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid, mina);
  const [host, guest, other] = [
    await call(server, sara, roomId),
    await call(server, omid, roomId),
    await call(server, mina, roomId),
  ];
  const { Mute, Unmute, Kick, Timeout } = VoiceModerationAction;
  const moderate = (who: VoiceJoin, action: number, more = {}) =>
    host.post('moderate', { participantId: who.participantId, action, ...more });
  // The right changes only once upkeep has run after the commit, so it has to be waited for. No
  // clock is set here, and the server runs its jobs by itself.
  const soon = (who: VoiceJoin, right: boolean | undefined) =>
    vi.waitFor(() => expect(server.rights.get(who.identity)).toBe(right));

  await moderate(guest, Mute);
  await soon(guest, false);
  // Takes the flag from each `VoiceParticipant` event, whoever it is about. An event before the
  // mute would add an entry, and `[true]` would not match.
  const isForceMuted = () =>
    guest.heard.flatMap(([event, , who]) =>
      event === 'VoiceParticipant' ? (who as VoiceParticipantInfo).isForceMuted : [],
    );
  // Has to be seen before the unmute, whose event adds a second entry.
  await vi.waitFor(() => expect(isForceMuted()).toEqual([true]));
  await moderate(guest, Unmute);
  await soon(guest, true);

  const refused = guest.post('moderate', { participantId: other.participantId, action: Kick });
  expect(await codeOf(refused)).toBe('Voice.NotAModerator');
  // The host passes the check for moderators but is the target too, which `moderate` refuses with
  // the same code.
  expect(await codeOf(moderate(host, Mute))).toBe('Voice.NotAModerator');

  // A kick writes no ban, so the old place can't be resumed but a fresh join works, with a new
  // identity.
  await moderate(guest, Kick);
  await guest.hears('VoiceRemoved', host.sessionId, omid.id, 'kicked');
  await soon(guest, undefined);
  const resumed = { resumeIdentity: guest.identity, resumeSessionId: guest.sessionId };
  await expect(call(server, omid, roomId, resumed)).rejects.toThrow('Voice.Room.Restricted');
  const again = await call(server, omid, roomId);
  expect(again.identity).not.toBe(guest.identity);
  // This does write a ban, which ends 15 × 60,000 ms after the server's present time, so a fresh
  // join is refused as well.
  await moderate(again, Timeout, { durationMinutes: 15 });
  await expect(call(server, omid, roomId)).rejects.toThrow('Voice.Banned');

  // Whoever loses the room loses its call.
  await sara.post(`/rooms/${roomId}/members/${mina.id}/moderate`, { mode: 2 });
  // Here the reason is the code that would refuse a new join, not `kicked`, because the removal
  // came from the room and not from the call.
  await other.hears('VoiceRemoved', host.sessionId, mina.id, 'Voice.Banned');
  await soon(other, undefined);

  await host.post('end', {});
  // `endCall` gives `host` as its reason, which devices hear as `ended`.
  await host.hears('VoiceSessionEnded', host.sessionId, 'ended');
  await soon(host, undefined);
  const back = { resumeIdentity: host.identity, resumeSessionId: host.sessionId };
  await expect(call(server, sara, roomId, back)).rejects.toThrow('VoiceSession.Ended');
});

test('a call ends when the host switches calls off', async () => {
  const server = await start();
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid);
  const guest = await call(server, omid, roomId);
  // The host is not in the call, so it is the change to the room that ends it.
  await sara.put(`/rooms/${roomId}`, { ...settings, voiceEnabled: false });
  await guest.hears('VoiceSessionEnded', guest.sessionId, 'ended');
  await expect(call(server, omid, roomId)).rejects.toThrow('Voice.Room.Restricted');
});

test('whoever leaves the room on another device is told that they left, also when they missed it', async () => {
  const server = await start();
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid);
  const { sessionId, identity, hears } = await call(server, omid, roomId);
  await omid.delete(`/rooms/${roomId}/leave`);
  await hears('VoiceRemoved', sessionId, omid.id, 'Voice.Room.Left');
  // Resuming gives the same code as the event, so a device that was offline learns why it is out.
  const resumed = { resumeIdentity: identity, resumeSessionId: sessionId };
  await expect(call(server, omid, roomId, resumed)).rejects.toThrow('Voice.Room.Left');
});

test('a call is on one device of a user, and outlives a lost connection for a while', async () => {
  let now = Date.now();
  const server = await start(() => new Date(now));
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const [roomId, another] = [await roomOf(sara, omid), await roomOf(omid, sara)];
  const phone = await call(server, sara, roomId);
  const resume = ({ identity, sessionId }: VoiceJoin) => ({
    resumeIdentity: identity,
    resumeSessionId: sessionId,
  });
  // Closing the connection is not leaving: the participant stays joined until upkeep finds the
  // device silent.
  await phone.hub.stop();
  const back = await call(server, sara, roomId, resume(phone));
  expect(back).toMatchObject({ identity: phone.identity, participantId: phone.participantId });

  const laptop = await call(server, sara, roomId);
  // `back` has sent nothing since it attached, so it is told unasked that another device took
  // over.
  await back.refusal('Voice.Connection.Replaced');
  expect(await codeOf(back.get('keys/mine?minGeneration=0'))).toBe('Voice.Connection.Replaced');
  await back.post('leave', {}); // changes nothing for the other device
  await expect(call(server, sara, roomId, resume(phone))).rejects.toThrow('Voice.Connection.Replaced');
  // The limit is one device for each user, not for each room: joining a call elsewhere takes the
  // laptop out of this one.
  const tablet = await call(server, sara, another);
  await laptop.refusal('Voice.Connection.Replaced');

  const others = await call(server, omid, another);
  await server.runDueJobs(); // none runs while the clock is set
  now += 10_000;
  await others.tell('kvcp.heartbeat');
  // The tablet was last heard 20 s ago and the other device 10 s ago, so upkeep lets go of the
  // tablet only.
  now += 10_000;
  await server.runDueJobs();
  const { participants } = (await omid.get<VoiceSessionInfo>(`/voice/rooms/${another}/session`)).data!;
  expect(participants.map(one => one.userId)).toEqual([omid.id]);
  await tablet.tell('kvcp.heartbeat');
  // No joined row matches the heartbeat any more, so `hear` asks `callerIn`, which throws the
  // reason.
  await tablet.refusal('VoiceSession.NotAParticipant');

  await others.tell('kvcp.bye', { reason: 'signout' });
  await server.runDueJobs();
  // The last one has gone, and upkeep ends a call with nobody in it.
  expect((await omid.get(`/voice/rooms/${another}/session`)).data).toBeNull();
  // A call that ended in silence can be returned to with the same identity, unlike one that a
  // moderator ended.
  expect((await call(server, sara, another, resume(tablet))).identity).toBe(tablet.identity);
});

test('whoever comes while a call ends gets into a new one, and can come back into it', async () => {
  const server = await start();
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid);
  const before = await call(server, sara, roomId);
  const { sql } = server;
  let joining: ReturnType<typeof call> | undefined;
  // Holds the session's lock while the join starts, so the join has to wait and then finds the
  // call over. Awaiting `joining` in here would hang: it needs the lock that this transaction
  // frees only at its end.
  await sql.begin(async tx => {
    const session = await lockSession(tx, before.sessionId);
    joining = call(server, omid, roomId);
    await untilLocked(sql);
    await endSession(tx, session, new Date(), 'host');
  });
  const { sessionId, identity } = await joining!;
  expect(sessionId).not.toBe(before.sessionId);
  const back = { resumeSessionId: sessionId, resumeIdentity: identity };
  expect(await call(server, omid, roomId, back)).toMatchObject({ sessionId, identity });
});

test('a place is free 10 to 15 s after its device was last heard, which may take a minute to connect', async () => {
  let now = Date.now();
  const server = await start(() => new Date(now));
  const [sara, omid, mina] = [await server.signUp(), await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid, mina);
  const host = await call(server, sara, roomId);
  const closed = await call(server, omid, roomId);
  // This device was heard when it attached, so the short limit applies to it.
  await closed.hub.stop();
  // Joins without attaching, as a page does whose connection is still being made. It is not yet
  // heard and has the longer limit.
  const { data: slow } = await mina.post<VoiceJoin>(`/voice/rooms/${roomId}/join`, request);
  const pass = async (seconds: number) => {
    await server.runDueJobs(); // none runs while the clock is set
    now += seconds * 1000;
    // Sent after the clock has moved, so the host counts as heard at the new time and stays
    // throughout.
    await host.tell('kvcp.heartbeat');
    await server.runDueJobs();
    const { data } = await sara.get<VoiceSessionInfo>(`/voice/rooms/${roomId}/session`);
    return data!.participants.map(one => one.userId).sort();
  };
  expect(await pass(10)).toEqual([sara.id, omid.id, mina.id].sort());
  // At 15 s the device that was heard has lost its place, while the one still connecting keeps
  // hers.
  expect(await pass(5)).toEqual([sara.id, mina.id].sort());
  for (let step = 0; step < 3; step++) await pass(10);
  const hub = mina.hub('voice');
  await hub.start();
  // Comes 45 s after the join, still in time. Being heard now swaps the long limit for the short
  // one, so 15 s later the place is gone.
  await hub.invoke('Attach', slow!.sessionId, slow!.identity);
  expect(await pass(10)).toEqual([sara.id, mina.id].sort());
  expect(await pass(5)).toEqual([sara.id]);

  await mina.post(`/voice/rooms/${roomId}/join`, request); // and closes the page before the answer comes
  for (let step = 0; step < 5; step++) await pass(10);
  // The steps before make 50 s and this one completes the minute. Upkeep compares with `<=`, so
  // reaching the limit is enough.
  expect(await pass(10)).toEqual([sara.id]);
});

test('whom a moderator has muted may speak again as host, or a minute after the last one has gone', async () => {
  let now = Date.now();
  const server = await start(() => new Date(now));
  const [sara, omid] = [await server.signUp(), await server.signUp()];
  const roomId = await roomOf(sara, omid);
  const [host, guest] = [await call(server, sara, roomId), await call(server, omid, roomId)];
  await host.post('moderate', { participantId: guest.participantId, action: VoiceModerationAction.Mute });
  // Moves on in steps of 10 s, so that callers who send heartbeats don't fall silent on the way.
  // The run after the loop also serves for 0 seconds, and picks up the upkeep that lifting a mute
  // schedules. The result is `undefined` when there is no call or the student is not in it.
  const isMutedAfter = async (seconds: number, ...callers: (typeof guest)[]) => {
    for (let step = 0; step < seconds; step += 10) {
      now += 10_000;
      for (const one of callers) await one.tell('kvcp.heartbeat');
      await server.runDueJobs();
    }
    await server.runDueJobs();
    const { data } = await omid.get<VoiceSessionInfo>(`/voice/rooms/${roomId}/session`);
    return data?.participants.find(({ userId }) => userId === omid.id)?.isForceMuted;
  };
  await host.post('leave', {}); // and reloads the page
  // After 50 s the host's `left_at` is still within `ABSENCE_MS`, so she counts as a moderator who
  // may come back.
  expect(await isMutedAfter(50, guest)).toBe(true);
  const back = await call(server, sara, roomId);
  // 70 s would be long enough to lift the mute, had the moderator not returned.
  expect(await isMutedAfter(70, guest, back)).toBe(true);

  expect(await isMutedAfter(20)).toBeUndefined(); // nobody reaches the server
  const resumed = { resumeIdentity: guest.identity, resumeSessionId: guest.sessionId };
  // Resuming brings the mute back too, so reloading the page is no way round a moderator.
  const again = await call(server, omid, roomId, resumed);
  expect(await isMutedAfter(40, again)).toBe(true);
  expect(server.rights.get(again.identity)).toBe(false);
  // With the 40 s before, this makes 70 s since the host was let go, and no moderator is left who
  // could unmute.
  expect(await isMutedAfter(30, again)).toBe(false);
  expect(server.rights.get(again.identity)).toBe(true);

  const last = await call(server, sara, roomId);
  await last.post('moderate', { participantId: again.participantId, action: VoiceModerationAction.Mute });
  await sara.delete(`/rooms/${roomId}/leave`); // and hands it to whom she has muted
  // No waiting this time: the muted student now owns the room, and `liftMutes` frees the host at
  // once, even though a moderator left just now.
  expect(await isMutedAfter(0, again)).toBe(false);
  expect(server.rights.get(again.identity)).toBe(true);
});

test('the switches of the whole app are obeyed', async () => {
  const { signUp, sql } = await start();
  const sara = await signUp();
  const roomId = await roomOf(sara);
  // The first switch stays off when the second is turned, so the order matters: `Voice.Disabled`
  // in the second round shows that it takes precedence.
  for (const [flag, code] of [
    ['voiceE2ee', 'Voice.E2ee.Disabled'],
    ['voice', 'Voice.Disabled'],
  ] as const) {
    // `jsonb_set` adds the last key of the path if it is missing, but not `rooms` itself, which
    // has to be there.
    await sql`update app.config set features = jsonb_set(features, ${['rooms', flag]}, 'false')`;
    await sql`notify app_config`;
    // The server takes up the new settings some time after the notification, so the join is tried
    // until it gives the expected code.
    await vi.waitFor(async () =>
      expect(await codeOf(sara.post(`/voice/rooms/${roomId}/join`, request))).toBe(code),
    );
  }
});

test('who fell silent is gone also while the media server cannot be reached', async () => {
  let now = Date.now();
  // Nothing is expected to listen at this port, so upkeep's `send` fails and returns false.
  // Joining works all the same.
  const media = outsideMedia({ url: 'http://127.0.0.1:1', key: 'key', secret: 'secret' });
  const server = await startServer(undefined, () => new Date(now), false, { media });
  const sara = await server.signUp();
  const roomId = await roomOf(sara);
  const { sessionId, hears } = await call(server, sara, roomId);
  await server.runDueJobs();
  // Well beyond the limit for silence. `run` lets go of participants whatever `send` returned, so
  // the call ends.
  now += 40_000;
  await server.runDueJobs();
  expect((await sara.get(`/voice/rooms/${roomId}/session`)).data).toBeNull();
  // Silence is told as `timeout`, where an end by the host is told as `ended`.
  await hears('VoiceSessionEnded', sessionId, 'timeout'); // and may come back
});
