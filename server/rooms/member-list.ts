import * as z from 'zod';
import type { RoomMember, RoomMemberPage } from '#contract/rooms';
import type { Query } from '../core/database';
import { listedActivityIsVisible, listedStatsAreVisible } from '../profile/visibility';
import { ROLES, type RoomAccess } from './access';
import { readCursor, writeCursor } from './cursor';

interface Row extends Omit<
  RoomMember,
  'role' | 'status' | 'joinedAt' | 'lastSeenAt' | 'isHost' | 'studyMinutes'
> {
  role: number;
  joinedAt: Date;
  lastSeenAt: Date | null;
  seconds: number;
}

const Place = z.tuple([z.int().min(0).max(2), z.iso.datetime(), z.uuid()]);

/** Who asks, and about which room. */
type Viewer = Pick<RoomAccess, 'userId' | 'roomId' | 'role'>;

interface Page {
  limit: number;
  cursor?: string | undefined;
}

/** The host first, then moderators, then who joined first. */
export async function listMembers(
  sql: Query,
  viewer: Viewer,
  { limit, cursor }: Page,
): Promise<RoomMemberPage> {
  const after = cursor ? readCursor(Place, cursor) : null;
  const [rows, [counts]] = await Promise.all([
    selectMembers(
      sql,
      viewer,
      sql`${after ? sql`and (members.role, joined_at, user_id) > (${after[0]}, ${after[1]}, ${after[2]})` : sql``}
        order by members.role, joined_at, user_id limit ${limit + 1}`,
    ),
    sql<[{ total: number; onlineCount: number }]>`
      select member_count as total, online_count from rooms.rooms where id = ${viewer.roomId}`,
  ]);
  const hasMore = rows.length > limit;
  const page = rows.slice(0, limit);
  const last = page.at(-1);
  return {
    items: page.map(toMember),
    nextCursor: hasMore && last ? writeCursor([last.role, last.joinedAt, last.userId]) : null,
    hasMore,
    ...counts,
  };
}

/** Who is in the room now, in the same order. */
export async function listPresent(
  sql: Query,
  viewer: Viewer,
  { page, pageSize }: { page: number; pageSize: number },
): Promise<RoomMember[]> {
  const rows = await selectMembers(
    sql,
    viewer,
    sql`and is_online order by members.role, joined_at, user_id limit ${pageSize} offset ${(page - 1) * pageSize}`,
  );
  return rows.map(toMember);
}

/** How long the others have studied here and when they were last seen is for members, of those who show it. */
function selectMembers(sql: Query, { userId, roomId, role }: Viewer, which: ReturnType<Query>) {
  const isActivityShown = role ? listedActivityIsVisible(sql, userId) : sql`false`;
  return sql<Row[]>`
    select user_id, full_name, username, avatar_url, members.role, joined_at, is_online,
      case when ${isActivityShown} then last_seen_at end as last_seen_at,
      case when ${isActivityShown} and ${listedStatsAreVisible(sql, userId)} then
        (select coalesce(sum(seconds), 0) from rooms.study
         where study.room_id = members.room_id and study.user_id = members.user_id)
      else 0 end as seconds
    from rooms.members join identity.users on users.id = user_id
      left join profile.follows own on own.follower_id = ${userId} and own.followed_id = user_id
    where room_id = ${roomId} ${which}`;
}

function toMember({ role, joinedAt, lastSeenAt, seconds, ...member }: Row): RoomMember {
  return {
    role: ROLES[role]!,
    status: 'Active',
    joinedAt: joinedAt.toISOString(),
    lastSeenAt: lastSeenAt?.toISOString() ?? null,
    studyMinutes: Math.floor(seconds / 60),
    isHost: role === 0,
    ...member,
  };
}
