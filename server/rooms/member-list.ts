import * as z from 'zod';
import type { RoomMember, RoomMemberPage } from '#contract/rooms';
import type { Query } from '../core/database';
import { ROLES } from './access';
import { readCursor, writeCursor } from './cursor';

interface Row extends Omit<
  RoomMember,
  'role' | 'status' | 'joinedAt' | 'lastSeenAt' | 'isHost' | 'studyMinutes'
> {
  role: number;
  joinedAt: Date;
  lastSeenAt: Date;
  seconds: number;
}

const Place = z.tuple([z.int().min(0).max(2), z.iso.datetime(), z.uuid()]);

interface Page {
  limit: number;
  cursor?: string | undefined;
}

/**
 * The host first, then moderators, then who joined first. How long the others have studied here and when they were
 * last seen is for members alone.
 */
export async function listMembers(
  sql: Query,
  { roomId, role }: { roomId: string; role: unknown },
  { limit, cursor }: Page,
): Promise<RoomMemberPage> {
  const after = cursor ? readCursor(Place, cursor) : null;
  const [rows, [counts]] = await Promise.all([
    selectMembers(
      sql,
      roomId,
      sql`${after ? sql`and (members.role, joined_at, user_id) > (${after[0]}, ${after[1]}, ${after[2]})` : sql``}
        order by members.role, joined_at, user_id limit ${limit + 1}`,
    ),
    sql<[{ total: number; onlineCount: number }]>`
      select member_count as total, online_count from rooms.rooms where id = ${roomId}`,
  ]);
  const hasMore = rows.length > limit;
  const page = rows.slice(0, limit);
  const last = page.at(-1);
  return {
    items: page.map(row => toMember(row, role !== null)),
    nextCursor: hasMore && last ? writeCursor([last.role, last.joinedAt, last.userId]) : null,
    hasMore,
    ...counts,
  };
}

/** Who is in the room now, in the same order. */
export async function listPresent(
  sql: Query,
  { roomId, role }: { roomId: string; role: unknown },
  { page, pageSize }: { page: number; pageSize: number },
): Promise<RoomMember[]> {
  const rows = await selectMembers(
    sql,
    roomId,
    sql`and is_online order by members.role, joined_at, user_id limit ${pageSize} offset ${(page - 1) * pageSize}`,
  );
  return rows.map(row => toMember(row, role !== null));
}

function selectMembers(sql: Query, roomId: string, which: ReturnType<Query>) {
  return sql<Row[]>`
    select user_id, full_name, username, avatar_url, members.role, joined_at,
      last_seen_at, is_online,
      (select coalesce(sum(seconds), 0) from rooms.study
       where study.room_id = members.room_id and study.user_id = members.user_id) as seconds
    from rooms.members join identity.users on users.id = user_id
    where room_id = ${roomId} ${which}`;
}

function toMember({ role, joinedAt, lastSeenAt, seconds, ...member }: Row, toMembers: boolean): RoomMember {
  return {
    role: ROLES[role]!,
    status: 'Active',
    joinedAt: joinedAt.toISOString(),
    lastSeenAt: toMembers ? lastSeenAt.toISOString() : null,
    studyMinutes: toMembers ? Math.floor(seconds / 60) : 0,
    isHost: role === 0,
    ...member,
  };
}
