import type { RoomHubEvents } from '#contract/rooms';
import type { Query } from '../core/database';
import { publisher } from '../core/events';
import type { HubConnection } from '../core/hub-connection';
import { ROLES, type RoomUser } from './access';

export const HUB = 'study-room';
const CHAT = ' chat';
const USER = ' user';
/** Who has opened a room gets its events. Those of its chat go to members only. */
export const chatGroupOf = (roomId: string) => roomId + CHAT;
/** What concerns one user alone. A room may have the id of a user, as its host's device chooses it. */
export const userGroupOf = (userId: string) => userId + USER;

/** The rooms that a device has open: its other groups are their chats and its user's own. */
export const roomsOpenOn = ({ joined }: HubConnection) =>
  [...joined].filter(group => !group.endsWith(USER) && !group.endsWith(CHAT));

export const publish = publisher<RoomHubEvents>(HUB);

/** How often the time of a room's last activity is written down, at most. */
const ACTIVITY_STEP = "interval '1 minute'";

export async function markActive(tx: Query, roomId: string, now: Date) {
  await tx`
    update rooms.rooms set last_active_at = ${now}
    where id = ${roomId} and last_active_at < ${now}::timestamptz - ${tx.unsafe(ACTIVITY_STEP)}`;
}

/**
 * Brings up to date whether a member is in the room, by the connections that have it open, and tells those who are
 * there. Counts people, however many devices each has. The room is locked.
 */
export async function updatePresence(tx: Query, { userId, roomId }: RoomUser, now: Date) {
  const [change] = await tx<[{ isOnline: boolean; role: number }?]>`
    update rooms.memberships set is_online = not is_online, last_seen_at = ${now}
    where room_id = ${roomId} and user_id = ${userId} and ended is null
      and is_online <> exists (select from rooms.connections where room_id = ${roomId} and user_id = ${userId})
    returning is_online, role`;
  if (!change) return;
  if (change.isOnline) await publishArrival(tx, { userId, roomId }, change.role);
  else await publish(tx, roomId, 'MemberLeft', roomId, userId);
  await publishOnlineCount(tx, roomId);
  await markActive(tx, roomId, now);
}

/** One of the things by which somebody is in a room: a device that has it open, or a place in its call. */
export interface Connection extends RoomUser {
  id: string;
}

/** To be repeated at least every 90 s. The room is locked. */
export async function addConnection(tx: Query, connection: Connection, now: Date) {
  const { id, roomId, userId } = connection;
  await tx`
    insert into rooms.connections values (${id}, ${roomId}, ${userId}, ${now}, ${now})
    on conflict (id, room_id) do update set seen_at = excluded.seen_at`;
  await updatePresence(tx, connection, now);
}

/** The room is locked. */
export async function removeConnection(tx: Query, connection: Connection, now: Date) {
  await tx`delete from rooms.connections where id = ${connection.id} and room_id = ${connection.roomId}`;
  await updatePresence(tx, connection, now);
}

async function publishArrival(tx: Query, { userId, roomId }: RoomUser, role: number) {
  const [{ fullName }] = await tx<[{ fullName: string }]>`
    select full_name from identity.users where id = ${userId}`;
  await publish(tx, roomId, 'MemberJoined', roomId, { userId, fullName, role: ROLES[role]! });
}

/**
 * Who has the room open should look at it anew: its host has edited it, or there are other members or another host.
 * In the daily room, where somebody joins all the time, that would be too much to ask.
 */
export async function publishRoomChange(tx: Query, roomId: string) {
  const { count } = await tx`select from rooms.rooms where id = ${roomId} and not is_daily`;
  if (count) await publish(tx, roomId, 'RoomChanged', roomId);
}

export async function publishOnlineCount(tx: Query, roomId: string) {
  await publish(tx, roomId, 'RoomPresenceUpdated', roomId, await countOnline(tx, roomId));
}

export async function countOnline(sql: Query, roomId: string): Promise<number> {
  const [room] = await sql<[{ onlineCount: number }?]>`
    select online_count from rooms.rooms where id = ${roomId}`;
  return room?.onlineCount ?? 0;
}
