import type { Query } from '../core/database';
import { standingIn } from './access';

/** What a session counts is studied in its room. One that says a room that is shut to the student has none. */
export async function placeSession(
  tx: Query,
  { userId, ...place }: { sessionId: string; userId: string; roomId: string },
  now: Date,
) {
  const standing = await standingIn(tx, { userId, roomId: place.roomId }, now);
  if (standing?.role && !standing.shut) await tx`insert into rooms.sessions ${tx(place)}`;
}
