import type { PresetCatalogue, RoomMessage, RoomMessagePage } from '#contract/room-chat';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { requireMembership, type RoomUser } from './access';
import { findPreset, PRESET_VERSION, presetCatalogue } from './message-presets';
import { chatGroupOf, markActive, publish } from './presence';

/** More than anybody says who also studies. */
const RATE_LIMIT = { messages: 6, seconds: 12 };
/** The same message so soon again comes from a device that did not hear the first answer. */
const REPEAT_SECONDS = 3;

export async function listPresets(sql: Sql, who: RoomUser, now: Date): Promise<PresetCatalogue> {
  await requireMembership(sql, who, now);
  return presetCatalogue;
}

/** The latest ones, or those before one of them. */
export async function listMessages(
  sql: Sql,
  { userId, roomId }: RoomUser,
  { pageSize, beforeSequence }: { pageSize: number; beforeSequence?: number | undefined },
  now: Date,
): Promise<RoomMessagePage> {
  await requireMembership(sql, { userId, roomId }, now);
  const rows = await sql<Row[]>`
    select * from rooms.messages
    where room_id = ${roomId} ${beforeSequence === undefined ? sql`` : sql`and sequence < ${beforeSequence}`}
    order by sequence desc limit ${pageSize}`;
  return { items: rows.map(toMessage) };
}

interface Row extends Omit<RoomMessage, 'createdAt' | 'sequence'> {
  sequence: number;
  createdAt: Date;
}

const toMessage = ({ createdAt, ...message }: Row): RoomMessage => {
  return { createdAt: createdAt.toISOString(), ...message };
};

export async function sendMessage(
  sql: Sql,
  { userId, roomId }: RoomUser,
  presetId: string,
  now: Date,
): Promise<RoomMessage> {
  const preset = findPreset(presetId);
  return sql.begin(async tx => {
    await requireMembership(tx, { userId, roomId }, now);
    if (!preset) {
      throw new Refusal(
        409,
        'RoomMessagePreset.Inactive',
        'این پیام دیگر در فهرست نیست. پیام دیگری انتخاب کنید.',
      );
    }
    const [{ sequence }] = await tx<[{ sequence: number }]>`
      insert into rooms.chats as chat values (${roomId}, 1)
      on conflict (room_id) do update set last_sequence = chat.last_sequence + 1 returning last_sequence as sequence`;
    await refuseTooMany(tx, { userId, roomId }, presetId, now);
    const entry = {
      roomId,
      sequence,
      senderId: userId,
      presetId,
      presetVersion: PRESET_VERSION,
      text: preset.text,
      createdAt: now,
    };
    const [row] = await tx<[Row]>`insert into rooms.messages ${tx(entry)} returning *`;
    const message = toMessage(row);
    await publish(tx, chatGroupOf(roomId), 'RoomQuickMessage', message);
    await markActive(tx, roomId, now);
    return message;
  });
}

/** The room's other messages wait meanwhile, so nothing slips through. */
async function refuseTooMany(tx: Query, { userId, roomId }: RoomUser, presetId: string, now: Date) {
  const latest = await tx<{ presetId: string; createdAt: Date }[]>`
    select preset_id, created_at from rooms.messages where room_id = ${roomId} and sender_id = ${userId}
    order by created_at desc limit ${RATE_LIMIT.messages}`;
  const secondsSince = ({ createdAt }: { createdAt: Date }) => (now.getTime() - createdAt.getTime()) / 1000;
  if (latest.some(message => message.presetId === presetId && secondsSince(message) < REPEAT_SECONDS)) {
    throw new Refusal(409, 'RoomMessage.Duplicate', 'این پیام همین حالا فرستاده شد.');
  }
  const first = latest[RATE_LIMIT.messages - 1];
  if (first && secondsSince(first) < RATE_LIMIT.seconds) {
    const refusal = new Refusal(
      429,
      'RoomMessage.RateLimited',
      'کمی آرام‌تر! چند لحظه صبر کنید و دوباره بفرستید.',
    );
    throw Object.assign(refusal, { retryAfter: RATE_LIMIT.seconds - secondsSince(first) });
  }
}
