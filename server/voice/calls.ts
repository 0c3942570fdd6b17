import type { VoiceHubEvents, VoiceParticipantInfo, VoiceSessionInfo } from '#contract/voice';
import { KEYRING_SIZE } from '#contract/rules/voice';
import type { Query } from '../core/database';
import { leaveGroup, publisher } from '../core/events';
import { scheduleJob } from '../core/jobs';
import { Refusal } from '../core/refusal';

export const HUB = 'voice';
/** Everybody in a call hears the group of its id, and each device that of its identity. */
export const publish = publisher<VoiceHubEvents>(HUB);

/** Control frames are ordered within an epoch. No call of ours needs a second one. */
export const EPOCH = 1;
export const UPKEEP = 'voice.upkeep';
export const CALLERS = 'voice.callers';

export interface Session {
  id: string;
  roomId: string;
  keyGeneration: number;
  announcedGeneration: number;
  distributorId: string | null;
}

/** Until the transaction ends, nobody else changes this call. A room is locked before its call. */
export async function lockOpenSession(tx: Query, id: string): Promise<Session | undefined> {
  const [session] = await tx<[Session?]>`
    select id, room_id, key_generation, announced_generation, distributor_id
    from voice.sessions where id = ${id} and ended_at is null for update`;
  return session;
}

export async function lockSession(tx: Query, id: string): Promise<Session> {
  const session = await lockOpenSession(tx, id);
  if (session) return session;
  const { count: isKnown } = await tx`select from voice.sessions where id = ${id}`;
  if (isKnown) throw ended();
  throw unknownSession();
}

export const unknownSession = () => new Refusal(404, 'VoiceSession.NotFound', 'این گفتگوی صوتی پیدا نشد.');
export const notInCall = () => new Refusal(403, 'VoiceSession.NotAParticipant', 'شما در این گفتگو نیستید.');
export const ended = () => new Refusal(410, 'VoiceSession.Ended', 'این گفتگوی صوتی به پایان رسیده است.');
export const replaced = () =>
  new Refusal(409, 'Voice.Connection.Replaced', 'این گفتگو روی دستگاه دیگری از شما باز شده است.');

export interface Caller {
  id: string;
  role: 'moderator' | 'speaker';
}

/** One device of a user that says it is in a call. */
export interface Device {
  userId: string;
  sessionId: string;
  /** Of the device in the call. */
  identity: string | undefined;
}

/** The participation of a user, on the device that says it is in the call. */
export async function callerIn(tx: Query, { userId, sessionId, identity }: Device): Promise<Caller> {
  const [caller] = await tx<[(Caller & { identity: string })?]>`
    select id, role, identity from voice.participants
    where session_id = ${sessionId} and user_id = ${userId} and status = 'joined'`;
  if (!caller) throw notInCall();
  if (caller.identity !== identity) throw replaced();
  return caller;
}

export async function listParticipants(sql: Query, sessionId: string): Promise<VoiceParticipantInfo[]> {
  return sql<VoiceParticipantInfo[]>`
    ${participantsOf(sql, sessionId)} and participants.status = 'joined' order by joined_at, participants.id`;
}

const participantsOf = (sql: Query, sessionId: string) => sql`
  select participants.id as participant_id, identity, user_id, full_name as display_name,
    participants.role, participants.status, is_muted, is_force_muted
  from voice.participants join identity.users on users.id = user_id
  where session_id = ${sessionId}`;

export async function findSession(sql: Query, roomId: string): Promise<VoiceSessionInfo | null> {
  const [session] = await sql<[{ id: string; keyGeneration: number }?]>`
    select id, key_generation from voice.sessions where room_id = ${roomId} and ended_at is null`;
  if (!session) return null;
  return {
    sessionId: session.id,
    epoch: EPOCH,
    status: 'global_active',
    scope: 'global',
    keyGeneration: session.keyGeneration,
    participants: await listParticipants(sql, session.id),
  };
}

export async function publishRoster(tx: Query, sessionId: string) {
  await publish(tx, sessionId, 'VoiceRoster', sessionId, await listParticipants(tx, sessionId));
}

export async function publishParticipant(
  tx: Query,
  { sessionId, participantId }: { sessionId: string; participantId: string },
) {
  const [participant] = await tx<[VoiceParticipantInfo]>`
    ${participantsOf(tx, sessionId)} and participants.id = ${participantId}`;
  await publish(tx, sessionId, 'VoiceParticipant', sessionId, participant);
}

/** Has the media server and the room's presence follow what changed, and ends the call if nobody is left. */
export async function scheduleUpkeep(tx: Query, sessionId: string, now: Date) {
  await scheduleJob(tx, CALLERS, sessionId, now);
  await scheduleJob(tx, UPKEEP, sessionId, now);
}

/** Ends a participation: by itself, or for a reason that the user is told. The session is locked. */
export async function endParticipation(
  tx: Query,
  session: Session,
  userId: string,
  now: Date,
  removedBecause: string | null = null,
) {
  const status = removedBecause === null ? 'left' : 'removed';
  const [gone] = await tx<[{ id: string }?]>`
    update voice.participants set status = ${status}, left_at = ${now}
    where session_id = ${session.id} and user_id = ${userId} and status = 'joined' returning id`;
  if (!gone) return;
  await tx`delete from voice.key_copies where session_id = ${session.id} and user_id = ${userId}`;
  // The reason comes first: it closes the call on the device.
  if (removedBecause !== null) {
    await publish(tx, session.id, 'VoiceRemoved', session.id, userId, removedBecause);
  }
  await publishParticipant(tx, { sessionId: session.id, participantId: gone.id });
  if (removedBecause !== null) await leaveGroup(tx, HUB, { userId, group: session.id });
  if (removedBecause !== null || gone.id === session.distributorId) await askForKey(tx, session);
  await scheduleUpkeep(tx, session.id, now);
}

/** Names who makes the keys from now on, and has the next one made. */
async function askForKey(tx: Query, session: Session) {
  const next = session.keyGeneration + 1;
  const { count } = await tx`
    update voice.sessions set announced_generation = ${next}, distributor_id = heir.id
    from (
      select id from voice.participants
      where session_id = ${session.id} and status = 'joined' order by seen_at desc, joined_at limit 1
    ) heir
    where sessions.id = ${session.id}`;
  if (count) await publish(tx, session.id, 'VoiceKeyGeneration', session.id, next, next % KEYRING_SIZE);
}

/** After silence, whoever was there all the time may come back. The session is locked. */
export async function endSession(
  tx: Query,
  { id }: Pick<Session, 'id'>,
  now: Date,
  by: 'host' | 'switch' | 'silence',
) {
  await tx`
    update voice.sessions set ended_at = ${now}, is_ended_by_host = ${by === 'host'}, distributor_id = null
    where id = ${id}`;
  await tx`
    update voice.participants set status = 'left', left_at = ${now}
    where session_id = ${id} and status = 'joined'`;
  await tx`delete from voice.key_copies where session_id = ${id}`;
  await publish(tx, id, 'VoiceSessionEnded', id, by === 'silence' ? 'timeout' : 'ended');
  await scheduleUpkeep(tx, id, now);
}
