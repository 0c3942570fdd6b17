import type { Query } from '../core/database';

export interface StudiedRoom {
  roomId: string;
  title: string;
  memberCount: number;
  minutes: number;
}

/** The public rooms in which most was studied from one Tehran day to another, both included. */
export async function listMostStudied(
  sql: Query,
  { from, to, limit, offset = 0 }: { from: string; to: string; limit: number; offset?: number },
): Promise<StudiedRoom[]> {
  return sql<StudiedRoom[]>`
    select room_id, title, member_count, sum(seconds) / 60 as minutes
    from rooms.study join rooms.rooms on rooms.id = room_id
    where day between ${from} and ${to} and (closed_at is null or is_daily) and is_public
    group by room_id, title, member_count having sum(seconds) >= 60
    order by minutes desc, room_id limit ${limit} offset ${offset}`;
}
