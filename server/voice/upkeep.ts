import type { Query } from '../core/database';
import type { JobHandler } from '../core/jobs';
import { logError } from '../core/log';
import type { Context } from '../subsystem';
import { refusalToCall, roleOf } from './access';
import { endSession, endParticipation, lockOpenSession, publishParticipant, scheduleUpkeep } from './calls';
import { ABSENCE_MS, HEARTBEAT_SECONDS } from './joining';
import { GRANT_LIFE, type MediaService } from './media/media-service';

/** A place is free when its device has sent no heartbeat for so long, for whatever reason: three are missing. */
const SILENCE_MS = HEARTBEAT_SECONDS * 3_500;
/** A device that has yet to be heard may be on a slow line, and gets in for so long. */
const CONNECTING_MS = GRANT_LIFE * 1_000;
/** After this the media server is told again what it has missed. */
const RETRY_MS = 15_000;
/** How long an unreachable media server is asked to end a call. */
const MEDIA_TIMEOUT_MS = 10 * 60_000;

interface Present {
  id: string;
  userId: string;
  role: string;
  seenAt: Date;
  isHeard: boolean;
}

const silentAt = ({ seenAt, isHeard }: Present) => seenAt.getTime() + (isHeard ? SILENCE_MS : CONNECTING_MS);

/**
 * Looks after one call until it is over: has the media server follow what was decided about its people, and lets go
 * of those who are silent or may no longer be in the room.
 */
export const callUpkeep = ({ sql, config, media, now }: Context): JobHandler<unknown, boolean> => {
  const instruct = async (service: MediaService | undefined, sessionId: string) => {
    const [session] = await sql<[{ isOver: boolean }?]>`
      select ended_at is not null as is_over from voice.sessions where id = ${sessionId}`;
    if (!session || session.isOver) return service?.end(sessionId);
    await service?.enforce(sessionId, async identity => {
      const [one] = await sql<[{ isForceMuted: boolean }?]>`
        select is_force_muted from voice.participants
        where session_id = ${sessionId} and identity = ${identity} and status = 'joined'`;
      return one && !one.isForceMuted;
    });
  };
  return {
    /** Whether the media server follows. While it can't be reached, the rest goes on. */
    async send({ key: sessionId }) {
      try {
        await instruct(await media.running(), sessionId);
        return true;
      } catch (error) {
        logError('The media server could not be told who is in a call.', error);
        return false;
      }
    },

    async run(tx, { key: sessionId }, isFollowed) {
      const session = await lockOpenSession(tx, sessionId);
      if (!session) {
        const { count: isRecent } = await tx`
          select from voice.sessions
          where id = ${sessionId} and ended_at > ${new Date(now().getTime() - MEDIA_TIMEOUT_MS)}`;
        return isFollowed || !isRecent ? undefined : new Date(now().getTime() + RETRY_MS);
      }
      const { voice = true, voiceE2ee = true } = config.current.features.rooms ?? {};
      await tx`
        update voice.participants set seen_at = ${now()}
        where session_id = ${sessionId} and seen_at > ${now()}`; // the clock was ahead
      const everybody = await tx<Present[]>`
        select id, user_id, role, seen_at, is_heard from voice.participants
        where session_id = ${sessionId} and status = 'joined'`;
      const present: Present[] = [];
      let hostId: string | null = null;
      for (const one of everybody) {
        const { id, userId, role } = one;
        const { refusal, standing: access } = await refusalToCall(
          tx,
          { userId, roomId: session.roomId },
          now(),
        );
        if (refusal) await endParticipation(tx, session, userId, now(), refusal.code);
        else if (silentAt(one) <= now().getTime()) await endParticipation(tx, session, userId, now());
        else {
          present.push(one);
          if (access.role === 'Owner') hostId = id;
          if (roleOf(access) === role) continue;
          await tx`update voice.participants set role = ${roleOf(access)} where id = ${id}`;
          await publishParticipant(tx, { sessionId, participantId: id });
        }
      }
      if (!present.length || !voice || !voiceE2ee) {
        await endSession(tx, session, now(), present.length ? 'switch' : 'silence');
        return undefined;
      }
      await liftMutes(tx, { sessionId, hostId }, now());
      return new Date(Math.min(now().getTime() + SILENCE_MS, ...present.map(silentAt)));
    },
  };
};

/**
 * Whom nobody could allow to speak again: the host, who was muted as a member, and everybody once the last other
 * moderator has gone. One who only reloads the page is soon back.
 */
async function liftMutes(
  tx: Query,
  { sessionId, hostId }: { sessionId: string; hostId: string | null },
  now: Date,
) {
  const muted = await tx<{ id: string }[]>`
    update voice.participants muted set is_force_muted = false
    where session_id = ${sessionId} and is_force_muted and (id = ${hostId} or not exists (
      select from voice.participants
      where session_id = ${sessionId} and role = 'moderator' and id <> muted.id
        and (status = 'joined' or left_at > ${new Date(now.getTime() - ABSENCE_MS)})))
    returning id`;
  for (const { id } of muted) await publishParticipant(tx, { sessionId, participantId: id });
  if (muted.length) await scheduleUpkeep(tx, sessionId, now);
}
