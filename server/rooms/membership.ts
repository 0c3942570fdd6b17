import type { RoomAccessReason } from '#contract/rooms';
import { UserRole } from '#contract/rules/user';
import type { Query, Sql } from '../core/database';
import { joinGroup, leaveGroup } from '../core/events';
import { Refusal } from '../core/refusal';
import {
  requireAccess,
  inLockedRoom,
  lockRoom,
  MEMBER,
  MODERATOR,
  OWNER,
  refusalFor,
  type RoomUser,
  findAccess,
} from './access';
import {
  chatGroupOf,
  HUB,
  publish,
  updatePresence,
  publishRoomChange,
  publishOnlineCount,
  userGroupOf,
} from './presence';
import { announceEjection } from './ejections';

/** Into a public room, or into a private one with an invitation. */
export async function joinRoom(sql: Sql, { userId, roomId }: RoomUser, now: Date) {
  await inLockedRoom(sql, roomId, async tx => {
    const { count: isInvited } = await tx`
      select from rooms.invitations where room_id = ${roomId} and invitee_id = ${userId}`;
    if (!isInvited) await requireAccess(tx, { userId, roomId }, now);
    await addMember(tx, { userId, roomId }, now);
  });
}

/** Whoever calls this knows that the user may come in. The last free place is given once. */
export async function addMember(tx: Query, { userId, roomId }: RoomUser, now: Date) {
  await lockRoom(tx, roomId);
  const access = await findAccess(tx, { userId, roomId }, now);
  if (!access || access.denial === 'banned' || access.denial === 'closed') throw refusalFor(access, now);
  if (access.role) return;
  const { count: isFull } =
    await tx`select from rooms.rooms where id = ${roomId} and member_count >= capacity`;
  if (isFull) throw new Refusal(409, 'Room.Full', 'ظرفیت این اتاق پر شده است.');

  // The service's own staff look after every room they are in, the daily one above all.
  await tx`
    insert into rooms.memberships (room_id, user_id, joined_at, last_seen_at, role)
    values (${roomId}, ${userId}, ${now}, ${now}, (
      select case role when ${UserRole.SuperAdmin} then ${MODERATOR}::int else ${MEMBER}::int end
      from identity.users where id = ${userId}))
    on conflict (room_id, user_id) do update set
      role = excluded.role, joined_at = excluded.joined_at, last_seen_at = excluded.last_seen_at, ended = null`;
  await tx`delete from rooms.invitations where room_id = ${roomId} and invitee_id = ${userId}`;
  const { count: isHere } = await tx`
    select from rooms.connections where room_id = ${roomId} and user_id = ${userId} limit 1`;
  if (isHere) await joinGroup(tx, HUB, { userId, group: chatGroupOf(roomId) });
  await updatePresence(tx, { userId, roomId }, now);
  await publishRoomChange(tx, roomId);
}

/** A host who goes hands the room on; with the last member it closes. */
export async function leaveRoom(sql: Sql, { userId, roomId }: RoomUser, now: Date) {
  await inLockedRoom(sql, roomId, async tx => {
    const access = await findAccess(tx, { userId, roomId }, now);
    if (!access?.role) return; // gone already
    await ejectMember(tx, { userId, roomId }, 'left', now);
    if (access.role !== 'Owner') return;
    const { count: heirs } = await tx`
      update rooms.memberships set role = ${OWNER} where room_id = ${roomId} and user_id = (
        select user_id from rooms.members where room_id = ${roomId} order by role, joined_at, user_id limit 1)`;
    if (!heirs) await closeRoom(tx, roomId, now);
  });
}

/** Ends a membership and whatever goes on in the room for this user, on all devices. The room is locked. */
export async function ejectMember(
  tx: Query,
  { userId, roomId }: RoomUser,
  reason: Extract<RoomAccessReason, 'left' | 'not-member' | 'banned'>,
  now: Date,
) {
  const [gone] = await tx<[{ wasOnline: boolean }?]>`
    with before as (
      select is_online from rooms.members where room_id = ${roomId} and user_id = ${userId}
    )
    update rooms.memberships
    set ended = ${reason === 'left' ? 'left' : 'not-member'}, is_online = false, last_seen_at = ${now}
    where room_id = ${roomId} and user_id = ${userId} and ended is null
    returning (select is_online from before) as was_online`;
  await tx`delete from rooms.connections where room_id = ${roomId} and user_id = ${userId}`;
  for (const group of [roomId, chatGroupOf(roomId)]) await leaveGroup(tx, HUB, { userId, group });
  if (gone?.wasOnline) {
    await publish(tx, roomId, 'MemberLeft', roomId, userId);
    await publishOnlineCount(tx, roomId);
  }
  await publish(tx, userGroupOf(userId), 'RoomAccessDenied', roomId, reason);
  await announceEjection(tx, { roomId, userId });
  await publishRoomChange(tx, roomId);
}

/** Sends everybody out. */
export async function closeRoom(tx: Query, roomId: string, now: Date) {
  await tx`update rooms.rooms set closed_at = ${now} where id = ${roomId}`;
  await tx`
    update rooms.memberships set is_online = false, last_seen_at = ${now} where room_id = ${roomId} and is_online`;
  await tx`delete from rooms.connections where room_id = ${roomId}`;
  await tx`delete from rooms.invitations where room_id = ${roomId}`;
  await publish(tx, roomId, 'RoomClosed', roomId);
  await announceEjection(tx, { roomId, userId: null });
}
