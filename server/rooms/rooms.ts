import type { RoomDetail, RoomEditRequest, RoomSummary, RoomVoiceInfo } from '#contract/rooms';
import type { AppConfig } from '#contract/app';
import type { Query, Sql } from '../core/database';
import { leaveGroup } from '../core/events';
import { Refusal } from '../core/refusal';
import { requireAccess, lockRoom, requireMembership, OWNER, type RoomUser, type RoomAccess } from './access';
import { listMembers } from './member-list';
import { closeRoom } from './membership';
import { HUB, publish, publishRoomChange, userGroupOf } from './presence';
import { announceEjection } from './ejections';
import { roomOptions } from './room-options';
import { displayText, sortTitleOf, tagsOf, wordsOf } from './room-words';

const MEMBERS_AT_ONCE = 10;
/** So many open rooms one user can host. */
const MAX_HOSTED = 20;

export interface RoomRow {
  id: string;
  title: string;
  description: string | null;
  icon: string | null;
  accentColor: string | null;
  capacity: number;
  memberCount: number;
  onlineCount: number;
  isPublic: boolean;
  voiceEnabled: boolean;
  pttEnabled: boolean;
  tags: string[];
  lastActiveAt: Date;
  hostUserId: string | null;
  isMine: boolean;
}

/** The columns of a RoomRow, for the user who asks. */
export const roomColumns = (sql: Query, userId: string) => sql`
  rooms.id, title, description, icon, accent_color, capacity, member_count, online_count, is_public, voice_enabled,
  ptt_enabled, tags, last_active_at,
  (select user_id from rooms.members where room_id = rooms.id and role = ${OWNER} limit 1) as host_user_id,
  exists (select from rooms.members where room_id = rooms.id and user_id = ${userId}) as is_mine`;

export function toSummary({ hostUserId, lastActiveAt, ...room }: RoomRow): RoomSummary {
  return {
    displayTitle: displayText(room.title),
    displayDescription: room.description && displayText(room.description),
    visibility: room.isPublic ? 'Public' : 'Private',
    hostUserId: hostUserId ?? '',
    lastActiveAt: lastActiveAt.toISOString(),
    ...room, // last, as adding to a copy takes Node 20 fifty times as long
  };
}

export async function findRoom(sql: Query, { userId, roomId }: RoomUser): Promise<RoomSummary> {
  const [row] = await sql<[RoomRow]>`
    select ${roomColumns(sql, userId)} from rooms.rooms where id = ${roomId}`;
  return toSummary(row);
}

export async function describeRoom(
  sql: Query,
  { userId, roomId }: RoomUser,
  { features, now }: { features: AppConfig['features']; now: Date },
): Promise<RoomDetail> {
  const access = await requireAccess(sql, { userId, roomId }, now);
  const { role, permissions } = access;
  const [room, members, [{ inviteCode }]] = await Promise.all([
    findRoom(sql, { userId, roomId }),
    listMembers(sql, access, { limit: MEMBERS_AT_ONCE }),
    sql<[{ inviteCode: string | null }]>`select invite_code from rooms.rooms where id = ${roomId}`,
  ]);
  return {
    room,
    permissions,
    isMember: role !== null,
    voice: voiceOf(access, features),
    memberTotal: members.total,
    onlineCount: members.onlineCount,
    memberPreview: members.items,
    inviteCode: permissions.includes('Invite') ? inviteCode : null,
  };
}

/** Whether and how people can call each other in a room. */
export function voiceOf(
  { voiceEnabled, pttEnabled }: Pick<RoomAccess, 'voiceEnabled' | 'pttEnabled'>,
  { rooms: { voice = true } = {} }: AppConfig['features'],
): RoomVoiceInfo {
  return {
    available: voiceEnabled && voice,
    platformEnabled: voice,
    mode: pttEnabled ? 'ptt' : 'open',
    disabledReason: voice ? (voiceEnabled ? null : 'room') : 'platform',
  };
}

export async function createRoom(
  sql: Sql,
  { userId, roomId: id }: RoomUser,
  request: RoomEditRequest,
  now: Date,
): Promise<RoomSummary> {
  const settings = settingsOf(request);
  await sql.begin(async tx => {
    await tx`select from identity.users where id = ${userId} for no key update`; // one new room after the other
    const [{ count }] = await tx<[{ count: number }]>`
      select count(*) from rooms.members join rooms.rooms on rooms.id = room_id
      where user_id = ${userId} and role = ${OWNER} and closed_at is null`;
    if (count >= MAX_HOSTED) {
      throw new Refusal(409, 'Room.TooMany', 'اتاق‌های زیادی ساخته‌اید. اول یکی از آن‌ها را ترک کنید.');
    }
    await tx`insert into rooms.rooms ${tx({ id, ...settings, createdAt: now, lastActiveAt: now })}`;
    const host = { roomId: id, userId, role: OWNER, joinedAt: now, lastSeenAt: now };
    await tx`insert into rooms.memberships ${tx(host)}`;
  });
  return findRoom(sql, { userId, roomId: id });
}

/** What `editRoom` replaces, which also says who may. */
export async function findRoomSettings(sql: Query, roomId: string) {
  const [settings] = await sql<object[]>`
    select title, description, icon, accent_color, capacity, is_public, voice_enabled, ptt_enabled
    from rooms.rooms where id = ${roomId}`;
  return settings;
}

export async function editRoom(
  sql: Sql,
  { userId, roomId }: RoomUser,
  request: RoomEditRequest,
  now: Date,
): Promise<RoomSummary> {
  await sql.begin(async tx => {
    await lockRoom(tx, roomId);
    const room = await requireMembership(tx, { userId, roomId }, now, 'Manage');
    await tx`update rooms.rooms set ${tx(settingsOf(request))} where id = ${roomId}`;
    if (room.isPublic && !request.isPublic) await sendVisitorsAway(tx, roomId);
    if (room.voiceEnabled && !request.voiceEnabled) {
      await announceEjection(tx, { roomId, userId: null });
    }
    await publishRoomChange(tx, roomId);
  });
  return findRoom(sql, { userId, roomId });
}

/** Of a room that was public until now: their screens still show it. */
async function sendVisitorsAway(tx: Query, roomId: string) {
  const visitors = await tx<{ userId: string }[]>`
    delete from rooms.connections where room_id = ${roomId}
      and user_id not in (select user_id from rooms.members where room_id = ${roomId})
    returning user_id`;
  for (const visitor of new Set(visitors.map(({ userId }) => userId))) {
    await leaveGroup(tx, HUB, { userId: visitor, group: roomId });
    await publish(tx, userGroupOf(visitor), 'RoomAccessDenied', roomId, 'denied');
  }
}

export async function endRoom(sql: Sql, { userId, roomId }: RoomUser, now: Date) {
  await sql.begin(async tx => {
    await lockRoom(tx, roomId);
    await requireMembership(tx, { userId, roomId }, now, 'Manage');
    await closeRoom(tx, roomId, now);
  });
}

function settingsOf(request: RoomEditRequest) {
  const { title, capacity, isPublic, voiceEnabled } = request;
  const description = request.description || null;
  const icon = request.icon || null;
  if (icon && !roomOptions.icons.includes(icon)) {
    throw new Refusal(400, 'System.Validation', 'این آیکن پیدا نشد.', [
      { field: 'icon', message: 'این آیکن پیدا نشد.' },
    ]);
  }
  const tags = tagsOf(title, description);
  return {
    title,
    description,
    icon,
    accentColor: request.accentColor || null,
    capacity,
    isPublic,
    voiceEnabled,
    pttEnabled: voiceEnabled && request.pttEnabled,
    tags,
    words: toVector(wordsOf(title, description, ...tags)),
    sortTitle: sortTitleOf(title),
  };
}

/** Words hold letters and digits only, so nothing needs quoting. */
export const toVector = (words: string[]) => words.map(word => `'${word}'`).join(' ');
