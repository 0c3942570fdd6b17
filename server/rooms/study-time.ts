import type { Query } from '../core/database';

export interface StudiedRoom {
  roomId: string;
  title: string;
  memberCount: number;
  minutes: number;
}

/**
 * The rooms in which most was studied from one Tehran day to another, both included: all public ones, and the
 * private ones of the user who asks.
 */
export async function listMostStudied(
  sql: Query,
  userId: string,
  { from, to, limit }: { from: string; to: string; limit: number },
): Promise<StudiedRoom[]> {
  return sql<StudiedRoom[]>`
    select room_id, title, member_count, sum(seconds) / 60 as minutes
    from rooms.study join rooms.rooms on rooms.id = room_id
    where day between ${from} and ${to} and (closed_at is null or is_daily)
      and (is_public or room_id in (select room_id from rooms.members where user_id = ${userId}))
    group by room_id, title, member_count having sum(seconds) >= 60
    order by minutes desc, room_id limit ${limit}`;
}
