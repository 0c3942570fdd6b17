import type { JobHandler } from '../core/jobs';
import { logError } from '../core/log';
import type { Context } from '../subsystem';
import { refusalToCall, roleOf } from './access';
import { endSession, endParticipation, lockOpenSession, publishParticipant } from './calls';
import { HEARTBEAT_SECONDS } from './joining';
import type { MediaService } from './media/media-service';

const POLL_MS = 15_000;
/** Three heartbeats are missing. */
const SILENCE_MS = HEARTBEAT_SECONDS * 3_500;
/** How long an unreachable media server is asked to end a call. */
const MEDIA_TIMEOUT_MS = 10 * 60_000;

interface Present {
  id: string;
  userId: string;
  role: string;
  seenAt: Date;
}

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
      const next = new Date(now().getTime() + POLL_MS);
      const session = await lockOpenSession(tx, sessionId);
      if (!session) {
        const { count: isRecent } = await tx`
          select from voice.sessions
          where id = ${sessionId} and ended_at > ${new Date(now().getTime() - MEDIA_TIMEOUT_MS)}`;
        return isFollowed || !isRecent ? undefined : next;
      }
      const { voice = true, voiceE2ee = true } = config.current.features.rooms ?? {};
      const heardLast = new Date(now().getTime() - SILENCE_MS);
      await tx`
        update voice.participants set seen_at = ${now()}
        where session_id = ${sessionId} and seen_at > ${now()}`; // the clock was ahead
      const everybody = await tx<Present[]>`
        select id, user_id, role, seen_at from voice.participants
        where session_id = ${sessionId} and status = 'joined'`;
      let present = 0;
      for (const { id, userId, role, seenAt } of everybody) {
        const { refusal, standing: access } = await refusalToCall(
          tx,
          { userId, roomId: session.roomId },
          now(),
        );
        if (refusal) await endParticipation(tx, session, userId, now(), refusal.code);
        else if (seenAt < heardLast) await endParticipation(tx, session, userId, now());
        else {
          present++;
          if (roleOf(access) === role) continue;
          await tx`update voice.participants set role = ${roleOf(access)} where id = ${id}`;
          await publishParticipant(tx, { sessionId, participantId: id });
        }
      }
      if (present && voice && voiceE2ee) return next;
      await endSession(tx, session, now(), present ? 'switch' : 'silence');
      return undefined;
    },
  };
};
