import type { JobHandler } from '../core/jobs';
import type { Context } from '../subsystem';
import { lockRoom } from '../rooms/access';
import { addConnection, removeConnection } from '../rooms/presence';

const REPEAT_EVERY = 30_000;

/** Whoever is in a room's call is in the room, whatever else their device shows. */
export const keepCallersPresent = ({ now }: Context): JobHandler => ({
  async run(tx, { key: sessionId }) {
    const [session] = await tx<[{ roomId: string }?]>`
      select room_id from voice.sessions where id = ${sessionId}`;
    if (!session) return;
    await lockRoom(tx, session.roomId);
    const people = await tx<{ id: string; userId: string; isInCall: boolean }[]>`
      select id, user_id, status = 'joined' as is_in_call from voice.participants
      where session_id = ${sessionId}
        and (status = 'joined' or id in (select id from rooms.connections where room_id = ${session.roomId}))`;
    for (const { isInCall, ...one } of people) {
      await (isInCall ? addConnection : removeConnection)(tx, { ...one, ...session }, now());
    }
    const isGoingOn = people.some(({ isInCall }) => isInCall);
    return isGoingOn ? new Date(now().getTime() + REPEAT_EVERY) : undefined;
  },
});
