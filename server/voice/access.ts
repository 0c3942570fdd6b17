import type { AppConfig } from '#contract/app';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';
import { type RoomUser, type RoomAccess, findAccess } from '../rooms/access';

/** Calls are always encrypted: without that there are none. */
export function refuseWhenSwitchedOff({
  rooms: { voice = true, voiceE2ee = true } = {},
}: AppConfig['features']) {
  if (!voice) throw new Refusal(403, 'Voice.Disabled', 'گفتگوی صوتی فعلاً غیرفعال است.');
  if (!voiceE2ee) {
    throw new Refusal(403, 'Voice.E2ee.Disabled', 'گفتگوی صوتی فقط به‌صورت رمزنگاری‌شده انجام می‌شود.');
  }
}

/** Why a user may not be in the calls of a room; nothing if they may. */
export async function refusalToCall(
  sql: Query,
  { userId, roomId }: RoomUser,
  now: Date,
): Promise<{ refusal: Refusal; standing?: never } | { refusal?: never; standing: RoomAccess }> {
  const access = await findAccess(sql, { userId, roomId }, now);
  const refuse = (status: number, code: string, message: string) => ({
    refusal: new Refusal(status, code, message),
  });
  if (access?.denial === 'banned') return refuse(403, 'Voice.Banned', 'دسترسی شما به این اتاق بسته شده است.');
  if (access?.ended === 'left') return refuse(403, 'Voice.Room.Left', 'شما از این اتاق خارج شده‌اید.');
  if (!access || access.denial) return refuse(404, 'Voice.Room.NotAccessible', 'این اتاق پیدا نشد.');
  if (!access.voiceEnabled || !access.permissions.includes('StartVoice')) {
    return refuse(403, 'Voice.Room.Restricted', 'اجازه ورود به ویس چت این اتاق را ندارید.');
  }
  const { count: isBanned } = await sql`
    select from voice.bans
    where room_id = ${roomId} and user_id = ${userId} and (ends_at is null or ends_at > ${now})`;
  if (isBanned) return refuse(403, 'Voice.Banned', 'ورود شما به گفتگوی صوتی این اتاق بسته شده است.');
  return { standing: access };
}

export async function callAccess(sql: Query, who: RoomUser, now: Date): Promise<RoomAccess> {
  const answer = await refusalToCall(sql, who, now);
  if (answer.refusal) throw answer.refusal;
  return answer.standing;
}

/** Whoever may remove members looks after the calls, too. */
export const roleOf = ({ permissions }: RoomAccess) =>
  permissions.includes('KickMember') ? 'moderator' : 'speaker';
