import { VoiceModerationAction } from '#contract/rules/voice';
import type { VoiceModerationRequest } from '#contract/voice';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { mayModerate, findAccess } from '../rooms/access';
import {
  callerIn,
  type Device,
  endSession,
  endParticipation,
  lockSession,
  type Session,
  publishParticipant,
  scheduleUpkeep,
} from './calls';

/** What is said of a participant whom a moderator removed, for a while or for good. */
const KICKED = 'kicked';
const notAllowed = () => new Refusal(403, 'Voice.NotAModerator', 'اجازه این کار را در این گفتگو ندارید.');

async function lockAsModerator(tx: Query, device: Device): Promise<Session> {
  const session = await lockSession(tx, device.sessionId);
  const { role } = await callerIn(tx, device);
  if (role !== 'moderator') throw notAllowed();
  return session;
}

export async function endCall(sql: Sql, device: Device, now: Date) {
  await sql.begin(async tx => endSession(tx, await lockAsModerator(tx, device), now, 'host'));
}

export async function moderate(sql: Sql, device: Device, request: VoiceModerationRequest, now: Date) {
  const { action, participantId, durationMinutes } = request;
  await sql.begin(async tx => {
    const session = await lockAsModerator(tx, device);
    const [target] = await tx<[{ userId: string }?]>`
      select user_id from voice.participants
      where id = ${participantId} and session_id = ${session.id} and status = 'joined'`;
    if (!target) throw new Refusal(404, 'Voice.ParticipantNotFound', 'این عضو دیگر در گفتگو نیست.');
    const { userId } = target;
    const { roomId } = session;
    const mine = await findAccess(tx, { userId: device.userId, roomId }, now);
    const theirs = await findAccess(tx, { userId, roomId }, now);
    const isAllowed = mayModerate({ moderator: mine?.role, target: theirs?.role });
    if (userId === device.userId || !isAllowed) throw notAllowed();

    if (action === VoiceModerationAction.Mute || action === VoiceModerationAction.Unmute) {
      const isForceMuted = action === VoiceModerationAction.Mute;
      await tx`
        update voice.participants set is_force_muted = ${isForceMuted}, is_muted = is_muted or ${isForceMuted}
        where id = ${participantId}`;
      await publishParticipant(tx, { sessionId: session.id, participantId });
      await scheduleUpkeep(tx, session.id, now);
      return;
    }
    if (action !== VoiceModerationAction.Kick) {
      const endsAt = durationMinutes ? new Date(now.getTime() + durationMinutes * 60_000) : null;
      const ban = { roomId, userId, endsAt, bannedBy: device.userId, madeAt: now };
      await tx`
        insert into voice.bans ${tx(ban)}
        on conflict (room_id, user_id) do update set ${tx(ban, 'endsAt', 'bannedBy', 'madeAt')}`;
    }
    await endParticipation(tx, session, userId, now, KICKED);
  });
}
