import { formatMinutesText } from '#contract/rules/minutes-text';
import type { RoomAccessReason, RoomPermission, RoomRole } from '#contract/rooms';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { SlotsOfEach } from '../core/slots';

/** By the number that the database holds. */
export const ROLES: readonly RoomRole[] = ['Owner', 'Moderator', 'Member'];
export const [OWNER, MODERATOR, MEMBER] = [0, 1, 2] as const;

/** One user and one room. */
export interface RoomUser {
  userId: string;
  roomId: string;
}

/** Where one user stands in one room. */
export interface RoomAccess extends RoomUser {
  title: string;
  isPublic: boolean;
  voiceEnabled: boolean;
  pttEnabled: boolean;
  /** Null for a visitor. */
  role: RoomRole | null;
  permissions: RoomPermission[];
  /** How their membership ended, if they had one. */
  ended: 'left' | 'not-member' | null;
  /** Why the room is shut to the user; null if it is open. Strangers of a private room are denied. */
  denial: RoomAccessReason | null;
  /** Null for good. */
  banEndsAt: Date | null;
}

interface Row extends Omit<RoomAccess, keyof RoomUser | 'role' | 'permissions' | 'denial'> {
  id: string;
  isClosed: boolean;
  isBanned: boolean;
  role: number | null;
}

/** Undefined without such a room. */
export async function findAccess(
  sql: Query,
  { userId, roomId }: RoomUser,
  now: Date,
): Promise<RoomAccess | undefined> {
  const [row] = await sql<Row[]>`
    select rooms.id, title, is_public, voice_enabled, ptt_enabled, closed_at is not null as is_closed,
      role, ended, bans.room_id is not null as is_banned, ends_at as ban_ends_at
    from rooms.rooms
      left join rooms.memberships on memberships.room_id = rooms.id and memberships.user_id = ${userId}
      left join rooms.bans on bans.room_id = rooms.id and bans.user_id = ${userId}
        and (ends_at is null or ends_at > ${now})
    where rooms.id = ${roomId}`;
  if (!row) return undefined;
  const { id, isClosed, isBanned, ...room } = row;
  const role = row.role === null || room.ended || isBanned ? null : ROLES[row.role]!;
  const isOpen = role !== null || room.isPublic;
  return {
    ...room,
    userId,
    roomId: id,
    role,
    permissions: permissionsOf(role, room.isPublic),
    denial: isBanned ? 'banned' : isClosed ? 'closed' : isOpen ? null : (room.ended ?? 'denied'),
  };
}

/** Ordinary members may ask others into a public room only: a private one is its host's to open. */
function permissionsOf(role: RoomRole | null, isPublic: boolean): RoomPermission[] {
  if (!role) return [];
  if (role === 'Owner') return ['Invite', 'Manage', 'StartVoice', 'KickMember'];
  if (role === 'Moderator') return ['Invite', 'StartVoice', 'KickMember'];
  return isPublic ? ['Invite', 'StartVoice'] : ['StartVoice'];
}

/**
 * Asked first by all that happens in a room, its calls included. Refuses those to whom the room is shut. A private
 * one looks to strangers as if it did not exist.
 */
export async function requireAccess(sql: Query, who: RoomUser, now: Date): Promise<RoomAccess> {
  const access = await findAccess(sql, who, now);
  if (!access || access.denial) throw refusalFor(access, now);
  return access;
}

/** Like `requireAccess`, for members only; with a permission, for those who have it. */
export async function requireMembership(
  sql: Query,
  who: RoomUser,
  now: Date,
  permission?: RoomPermission,
): Promise<RoomAccess & { role: RoomRole }> {
  const access = await requireAccess(sql, who, now);
  const { role } = access;
  if (!role) throw new Refusal(403, 'Room.MembersOnly', 'اول باید عضو این اتاق شوید.');
  if (permission && !access.permissions.includes(permission)) {
    throw new Refusal(403, 'Room.NotAllowed', 'اجازه این کار را در این اتاق ندارید.');
  }
  return { ...access, role };
}

/** Whether one member may remove or mute another. Nobody moderates the host, and only the host moderators. */
export const mayModerate = ({
  moderator,
  target,
}: Record<'moderator' | 'target', RoomRole | null | undefined>): boolean =>
  target !== 'Owner' && (target !== 'Moderator' || moderator === 'Owner');

/** Until the transaction ends, nobody else changes who is in the room. Comes before all that does so. */
export async function lockRoom(tx: Query, roomId: string) {
  await tx`select from rooms.rooms where id = ${roomId} for no key update`;
}

const turns = new SlotsOfEach(1);

/**
 * Runs a transaction in which the room is locked. When hundreds come at the same time, they wait here: in the database
 * each would keep a connection from everybody else. Not for use within a transaction, which already has one.
 */
export function inLockedRoom<T>(sql: Sql, roomId: string, act: (tx: Query) => Promise<T>): Promise<T> {
  const run = async (tx: Query) => {
    await lockRoom(tx, roomId);
    return act(tx);
  };
  return turns.run(roomId, () => sql.begin(run) as Promise<T>);
}

export function refusalFor(access: RoomAccess | undefined, now: Date): Refusal {
  if (access?.denial === 'banned') return banned(access.banEndsAt, now);
  if (access?.denial === 'closed') return new Refusal(404, 'Room.Closed', 'این اتاق بسته شده است.');
  return new Refusal(404, 'Room.NotFound', 'این اتاق پیدا نشد.');
}

function banned(endsAt: Date | null, now: Date): Refusal {
  if (!endsAt) return new Refusal(403, 'Room.Banned', 'ورود شما به این اتاق برای همیشه بسته شده است.');
  const minutes = Math.max(1, Math.ceil((endsAt.getTime() - now.getTime()) / 60_000));
  const wait = minutes < 1440 ? formatMinutesText(minutes) : `${formatDays(minutes)} روز`;
  return new Refusal(403, 'Room.Banned', `ورود شما به این اتاق تا ${wait} دیگر بسته است.`);
}

const formatDays = (minutes: number) => Math.ceil(minutes / 1440).toLocaleString('fa');
