import type { Query } from '../core/database';
import { findAccess } from './access';

/** What a session counts is studied in its room. One that says a room that is shut to the student has none. */
export async function placeSession(
  tx: Query,
  { userId, ...place }: { sessionId: string; userId: string; roomId: string },
  now: Date,
) {
  const access = await findAccess(tx, { userId, roomId: place.roomId }, now);
  if (access?.role && !access.denial) await tx`insert into rooms.sessions ${tx(place)}`;
}
