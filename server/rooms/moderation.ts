import type { RoomModerationRequest, RoomReportRequest } from '#contract/rooms';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { requireAccess, lockRoom, mayModerate, requireMembership, ROLES, type RoomUser } from './access';
import { ejectMember } from './membership';
import { reportCategories } from './room-options';

const memberNotFound = () => new Refusal(404, 'Room.MemberNotFound', 'این عضو پیدا نشد.');

/** A ban also holds for who has left already. */
export async function moderate(
  sql: Sql,
  moderatorId: string,
  { id: roomId, userId }: { id: string; userId: string },
  request: RoomModerationRequest,
  now: Date,
) {
  await sql.begin(async tx => {
    await lockRoom(tx, roomId);
    const { role: moderator } = await requireMembership(
      tx,
      { userId: moderatorId, roomId },
      now,
      'KickMember',
    );
    const [member] = await tx<[{ role: number; isGone: boolean }?]>`
      select role, ended is not null as is_gone from rooms.memberships
      where room_id = ${roomId} and user_id = ${userId}`;
    if (!member) throw memberNotFound();
    if (member.isGone && request.mode === 0) return; // by an earlier request, whose answer may be lost
    if (
      userId === moderatorId ||
      !mayModerate({ moderator, target: member.isGone ? null : ROLES[member.role] })
    ) {
      throw new Refusal(403, 'Room.NotAllowed', 'نمی‌توانید این عضو را از اتاق خارج کنید.');
    }
    if (request.mode !== 0) await ban(tx, { roomId, userId, bannedBy: moderatorId }, request, now);
    await ejectMember(tx, { userId, roomId }, request.mode === 0 ? 'not-member' : 'banned', now);
  });
}

async function ban(
  tx: Query,
  who: { roomId: string; userId: string; bannedBy: string },
  request: Exclude<RoomModerationRequest, { mode: 0 }>,
  now: Date,
) {
  const endsAt = request.mode === 1 ? new Date(now.getTime() + request.durationMinutes * 60_000) : null;
  const entry = { ...who, endsAt, madeAt: now };
  await tx`
    insert into rooms.bans ${tx(entry)}
    on conflict (room_id, user_id) do update set ${tx(entry, 'bannedBy', 'endsAt', 'madeAt')}`;
  await tx`delete from rooms.invitations where room_id = ${who.roomId} and invitee_id = ${who.userId}`;
}

/** For the support staff: of somebody who is or was in the room, by somebody who may see it. */
export async function report(
  sql: Sql,
  { userId: reporterId, roomId }: RoomUser,
  { reportedUserId, category, description }: RoomReportRequest,
  now: Date,
) {
  await requireAccess(sql, { userId: reporterId, roomId }, now);
  if (!reportCategories.some(({ id }) => id === category)) {
    throw new Refusal(
      400,
      'Room.ReportCategoryUnknown',
      'این دلیل دیگر در فهرست نیست. دلیل دیگری انتخاب کنید.',
    );
  }
  if (reportedUserId === reporterId) {
    throw new Refusal(400, 'Room.ReportSelf', 'نمی‌توانید خودتان را گزارش کنید.');
  }
  const { count } = await sql`
    insert into rooms.reports (room_id, reporter_id, reported_user_id, category, description, created_at)
    select room_id, ${reporterId}::uuid, user_id, ${category}, ${description || null}, ${now}
    from rooms.memberships
    where room_id = ${roomId} and user_id = ${reportedUserId}`;
  if (!count) throw memberNotFound();
}
