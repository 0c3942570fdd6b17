import type { Query } from '../core/database';
import { daysOf, type Period } from '../study/standings';

export interface StudiedRoom {
  roomId: string;
  title: string;
  memberCount: number;
  minutes: number;
}

/** The public rooms in which most was studied. */
export async function listMostStudied(
  sql: Query,
  { period, limit, offset = 0 }: { period: Period; limit: number; offset?: number },
  now: Date,
): Promise<StudiedRoom[]> {
  return sql<StudiedRoom[]>`
    select room_id, title, member_count, seconds / 60 as minutes
    from rooms.periods join rooms.rooms on rooms.id = room_id
    where kind = ${period} and start = ${daysOf(period, now).from} and seconds >= 60
      and is_public and (closed_at is null or is_daily)
    order by seconds desc, room_id limit ${limit} offset ${offset}`;
}
