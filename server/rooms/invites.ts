import { randomInt } from 'node:crypto';
import { foldPersianText } from '#contract/rules/persian-text';
import type { RoomInvitation, RoomInviteCode, RoomSummary } from '#contract/rooms';
import { AccountStatus } from '#contract/rules/user';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { userNotFound } from '../profile/visibility';
import { inLockedRoom, lockRoom, requireMembership, type RoomUser, findAccess } from './access';
import { addMember } from './membership';
import { publish, userGroupOf } from './presence';
import { findRoom } from './rooms';

/** Without what is easily mistaken for something else when read out. */
const LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 12;
const MAX_INVITATIONS = 50;

const newCode = () => Array.from({ length: CODE_LENGTH }, () => LETTERS[randomInt(LETTERS.length)]).join('');

/** Null while the room has none. */
export async function findInviteCode(
  sql: Sql,
  { userId, roomId }: RoomUser,
  now: Date,
): Promise<RoomInviteCode> {
  await requireMembership(sql, { userId, roomId }, now, 'Invite');
  const [{ code }] = await sql<[{ code: string | null }]>`
    select invite_code as code from rooms.rooms where id = ${roomId}`;
  if (!code) throw new Refusal(404, 'Room.NoInviteCode', 'این اتاق هنوز کد دعوت ندارد.');
  return { code };
}

/** A fresh code, after which the old one leads nowhere. Those who only may invite make the first one. */
export async function makeInviteCode(
  sql: Sql,
  { userId, roomId }: RoomUser,
  now: Date,
): Promise<RoomInviteCode> {
  return sql.begin(async tx => {
    await lockRoom(tx, roomId);
    const { permissions } = await requireMembership(tx, { userId, roomId }, now, 'Invite');
    const [{ code }] = await tx<[RoomInviteCode]>`
      update rooms.rooms
      set invite_code = case when ${permissions.includes('Manage')} then ${newCode()}
                             else coalesce(invite_code, ${newCode()}) end
      where id = ${roomId} returning invite_code as code`;
    return { code };
  });
}

export async function joinByCode(sql: Sql, userId: string, typed: string, now: Date): Promise<RoomSummary> {
  const code = foldPersianText(typed)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');
  const [room] = await sql<[{ id: string }?]>`select id from rooms.rooms where invite_code = ${code}`;
  if (!room) throw new Refusal(404, 'Room.InviteCodeInvalid', 'این کد معتبر نیست.');
  await inLockedRoom(sql, room.id, tx => addMember(tx, { userId, roomId: room.id }, now));
  return findRoom(sql, { userId, roomId: room.id });
}

const invitations = (sql: Query, userId: string) => sql<RoomInvitation[]>`
  select invitations.id, room_id, title as room_title, inviter_id,
    full_name as inviter_name, invitations.created_at
  from rooms.invitations join rooms.rooms on rooms.id = room_id join identity.users on users.id = inviter_id
  where invitee_id = ${userId}
  order by invitations.created_at desc limit ${MAX_INVITATIONS}`;

export async function listInvitations(sql: Query, userId: string): Promise<RoomInvitation[]> {
  return invitations(sql, userId);
}

/** Opens the room to one user. Asked again, the same invitation stands. */
export async function invite(
  sql: Sql,
  inviterId: string,
  { id: roomId, userId: inviteeId }: { id: string; userId: string },
  now: Date,
): Promise<RoomInvitation> {
  return sql.begin(async tx => {
    await requireMembership(tx, { userId: inviterId, roomId }, now, 'Invite');
    const invitee = await findAccess(tx, { userId: inviteeId, roomId }, now);
    if (invitee?.role) throw new Refusal(409, 'Room.AlreadyMember', 'این کاربر عضو اتاق است.');
    if (invitee?.denial === 'banned') {
      throw new Refusal(409, 'Room.InviteeBanned', 'ورود این کاربر به اتاق بسته است.');
    }
    const { count: added } = await tx`
      insert into rooms.invitations (room_id, inviter_id, invitee_id, created_at)
      select ${roomId}::uuid, ${inviterId}::uuid, id, ${now} from identity.users
      where id = ${inviteeId} and status = ${AccountStatus.Active}
      on conflict do nothing`;
    const invitation = (await invitations(tx, inviteeId)).find(entry => entry.roomId === roomId);
    if (!invitation) throw userNotFound();
    if (added) await publish(tx, userGroupOf(inviteeId), 'NewInvitation', invitation);
    return invitation;
  });
}

export async function acceptInvitation(sql: Sql, { userId, id }: OwnedId, now: Date) {
  await sql.begin(async tx => {
    const [invitation] = await tx<[{ roomId: string }?]>`
      select room_id from rooms.invitations where id = ${id} and invitee_id = ${userId}`;
    if (!invitation) throw new Refusal(404, 'Room.InvitationNotFound', 'این دعوت دیگر برقرار نیست.');
    await addMember(tx, { userId, roomId: invitation.roomId }, now);
  });
}

export async function declineInvitation(sql: Sql, { userId, id }: OwnedId) {
  await sql`delete from rooms.invitations where id = ${id} and invitee_id = ${userId}`;
}
