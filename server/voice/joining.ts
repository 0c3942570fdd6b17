import { randomUUID } from 'node:crypto';
import type { VoiceJoin, VoiceJoinRequest } from '#contract/voice';
import { FRAME_VERSION } from '#contract/rules/voice';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { inLockedRoom, type RoomUser } from '../rooms/access';
import { callAccess, refuseWhenSwitchedOff, roleOf } from './access';
import {
  type Caller,
  ended,
  EPOCH,
  endParticipation,
  lockOpenSession,
  publish,
  replaced,
  publishRoster,
  scheduleUpkeep,
  unknownSession,
} from './calls';

/** Everybody hears everybody: the embedded media server serves so many with half a core. */
const MAX_PEOPLE = 30;
export const HEARTBEAT_SECONDS = 4;
const GRANTED = ['e2ee-sframe', 'ptt', 'opus-fec', 'opus-dtx', 'path-reporting'];

/** So long a call and its moderators may be away, and all is as they left it. */
export const ABSENCE_MS = 60_000;

interface Place extends Caller {
  sessionId: string;
  identity: string;
  isForceMuted: boolean;
}

/** Gives a place in the call of the room, which begins with its first participant. */
export async function joinCall(
  { sql, config, media, now }: Context,
  who: RoomUser,
  request: VoiceJoinRequest,
): Promise<VoiceJoin> {
  refuseWhenSwitchedOff(config.current.features);
  if (request.minVersion > FRAME_VERSION || request.maxVersion < FRAME_VERSION) {
    throw new Refusal(400, 'Voice.Protocol.Version', 'برای ورود به ویس چت، برنامه را به‌روزرسانی کنید.');
  }
  if (!request.capabilities.includes('e2ee-sframe')) {
    throw new Refusal(400, 'Voice.E2ee.Unavailable', 'این برنامه گفتگوی رمزنگاری‌شده را نمی‌شناسد.');
  }
  const { title, pttEnabled } = await callAccess(sql, who, now());
  const { url, service } = await media.open();
  const place = await inLockedRoom(sql, who.roomId, tx => takePlace(tx, who, request, now()));
  await leaveOtherCalls({ sql, now }, who.userId, place);
  const { sessionId, identity, id: participantId, role, isForceMuted } = place;
  return {
    sessionId,
    identity,
    participantId,
    epoch: EPOCH,
    role,
    room: { title, pttEnabled },
    e2eeMode: 'sframe',
    protocol: {
      capabilities: GRANTED.filter(capability => request.capabilities.includes(capability)),
      heartbeatIntervalSeconds: HEARTBEAT_SECONDS,
    },
    sfu: {
      url,
      token: await service.grant({ room: sessionId, identity, maySpeak: !isForceMuted }),
      scope: 'global',
    },
    iceServers: [],
    audio: { maxAverageBitrate: 32_000, useDtx: true, stereo: false },
  };
}

async function takePlace(
  tx: Query,
  { userId, roomId }: RoomUser,
  request: VoiceJoinRequest,
  now: Date,
): Promise<Place> {
  const role = roleOf(await callAccess(tx, { userId, roomId }, now));
  const identity = (await findResumed(tx, userId, request)) ?? randomUUID();
  const sessionId = await lockCallOf(tx, roomId, now);

  const present = await tx<{ userId: string; identity: string }[]>`
    select user_id, identity from voice.participants where session_id = ${sessionId} and status = 'joined'`;
  const before = present.find(one => one.userId === userId);
  if (!before && present.length >= MAX_PEOPLE) {
    throw new Refusal(409, 'VoiceSession.Full', 'ویس چت این اتاق پر است. کمی بعد دوباره تلاش کنید.');
  }
  if (before && before.identity !== identity) {
    await publishReplacement(tx, { sessionId, identity: before.identity });
  }

  const entry = { sessionId, userId, identity, role, joinedAt: now, seenAt: now, isHeard: false };
  const [place] = await tx<[Place]>`
    insert into voice.participants ${tx(entry)}
    on conflict (session_id, user_id) do update
    set identity = excluded.identity, role = excluded.role, seen_at = excluded.seen_at, is_heard = false,
      status = 'joined', is_muted = true, left_at = null
    returning id, session_id, identity, role, is_force_muted`;
  await tx`
    update voice.sessions set distributor_id = ${place.id} where id = ${sessionId} and distributor_id is null`;
  await publishRoster(tx, sessionId);
  await scheduleUpkeep(tx, sessionId, now);
  return place;
}

/**
 * The call that goes on, or did until its people were silent: after a restart or a loss of everybody's line who was
 * muted still is. The room is locked, so nobody else opens a call there.
 */
async function lockCallOf(tx: Query, roomId: string, now: Date): Promise<string> {
  const [latest] = await tx<[{ id: string }?]>`
    update voice.sessions set ended_at = null
    where id = (select id from voice.sessions where room_id = ${roomId} order by ended_at desc limit 1)
      and (ended_at is null or ended_at > ${new Date(now.getTime() - ABSENCE_MS)} and not is_ended_by_host)
    returning id`;
  if (latest) return latest.id;
  const [{ id }] = await tx<[{ id: string }]>`
    insert into voice.sessions (room_id, started_at) values (${roomId}, ${now}) returning id`;
  return id;
}

/** The identity of a device that comes back into a call, unless that is over for it. */
async function findResumed(
  tx: Query,
  userId: string,
  { resumeSessionId, resumeIdentity }: VoiceJoinRequest,
): Promise<string | undefined> {
  if (!resumeSessionId || !resumeIdentity) return undefined;
  const [before] = await tx<[{ identity: string; status: string; isEndedByHost: boolean }?]>`
    select identity, status, is_ended_by_host
    from voice.participants join voice.sessions on sessions.id = session_id
    where session_id = ${resumeSessionId} and user_id = ${userId}`;
  if (!before) throw unknownSession();
  const isElsewhere = (await placesOf(tx, userId)).some(({ identity }) => identity !== resumeIdentity);
  if (before.identity !== resumeIdentity || isElsewhere) throw replaced();
  if (before.status === 'removed') {
    throw new Refusal(403, 'Voice.Room.Restricted', 'مدیر اتاق شما را از این گفتگو خارج کرد.');
  }
  if (before.isEndedByHost) throw ended();
  return resumeIdentity;
}

/** In the calls that go on. */
const placesOf = (sql: Query, userId: string) => sql<
  { participantId: string; sessionId: string; identity: string }[]
>`
  select participants.id as participant_id, session_id, identity
  from voice.participants join voice.sessions on sessions.id = session_id
  where user_id = ${userId} and status = 'joined' and ended_at is null`;

/** Somebody is in one call at a time. */
async function leaveOtherCalls({ sql, now }: Pick<Context, 'sql' | 'now'>, userId: string, { id }: Place) {
  for (const { participantId, sessionId, identity } of await placesOf(sql, userId)) {
    if (participantId === id) continue;
    await sql.begin(async tx => {
      const session = await lockOpenSession(tx, sessionId);
      if (!session) return;
      await publishReplacement(tx, { sessionId, identity });
      await endParticipation(tx, session, userId, now());
    });
  }
}

async function publishReplacement(tx: Query, { sessionId, identity }: Pick<Place, 'sessionId' | 'identity'>) {
  const { code, message } = replaced();
  await publish(tx, identity, 'VoiceError', sessionId, code, message);
}
