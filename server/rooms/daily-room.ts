import { clockText, toPersianDigits } from '#contract/rules/digits';
import type { DailyRoomStatus, RoomMember } from '#contract/rooms';
import { DAY_MS, HOUR_MS, tehranHour } from '#contract/rules/tehran-day';
import type { Query, Sql } from '../core/database';
import type { JobHandler } from '../core/jobs';
import { scheduleJob } from '../core/jobs';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { notify } from '../notifications/notify';
import { inLockedRoom, lockRoom, requireAccess } from './access';
import { listPresent } from './member-list';
import { addMember, closeRoom } from './membership';
import { toVector } from './rooms';
import { sortTitleOf, tagsOf, wordsOf } from './room-words';

const OPENS_AT = 8;
const OPEN_HOURS = 18; // until two at night
/** A server that was down at the hour still opens the room, but wakes nobody for it later. */
const NOTIFY_WITHIN_MS = HOUR_MS;
/** Who has not been there for longer is left in peace. */
const LATELY_MS = 14 * DAY_MS;
const NOTIFY_BATCH = 200;

const TITLE = 'اتاق روزانه';
const DESCRIPTION = 'هر روز باز است. بیایید کنار هم درس بخوانیم.';
const CAPACITY = 5000;
const NOTIFY_JOB = 'rooms.daily-news';

/** When it opened last, as seen from this moment, and whether it still is. */
function openingBefore(now: Date) {
  const today = tehranHour(now, OPENS_AT).getTime();
  const openedAt = today <= now.getTime() ? today : today - DAY_MS;
  return { openedAt, isOpen: now.getTime() < openedAt + OPEN_HOURS * HOUR_MS };
}

interface Row {
  id: string;
  title: string;
  isOpen: boolean;
  onlineCount: number;
}

async function findDaily(sql: Query): Promise<Row | undefined> {
  const [room] = await sql<Row[]>`
    select id, title, closed_at is null as is_open, online_count from rooms.rooms where is_daily`;
  return room;
}

/** Opens and closes the daily room when it is time. While it is switched off it stays closed. */
export const keepDailyRoom = ({ now, config }: Context): JobHandler => ({
  every: moment => new Date(Math.floor(moment.getTime() / 60_000 + 1) * 60_000),
  async run(tx) {
    const room = await findDaily(tx);
    const { openedAt, isOpen: isTime } = openingBefore(now());
    const isOpen = isTime && isSwitchedOn(config.current.features);
    if (isOpen === (room?.isOpen ?? false)) return;
    if (room) await lockRoom(tx, room.id);
    if (!isOpen) return closeRoom(tx, room!.id, now());

    await openRoom(tx, now());
    if (now().getTime() - openedAt < NOTIFY_WITHIN_MS) await scheduleJob(tx, NOTIFY_JOB, '', now());
  },
});

/** The room is the same every day, with new members: else it would soon be full of those who are long gone. */
async function openRoom(tx: Query, now: Date) {
  const tags = tagsOf(TITLE);
  const settings = {
    title: TITLE,
    description: DESCRIPTION,
    icon: 'room',
    capacity: CAPACITY,
    isPublic: true,
    tags,
    words: toVector(wordsOf(TITLE, DESCRIPTION)),
    sortTitle: sortTitleOf(TITLE),
    lastActiveAt: now,
  };
  const [{ id }] = await tx<[{ id: string }]>`
    insert into rooms.rooms ${tx({ ...settings, isDaily: true, createdAt: now })}
    on conflict (is_daily) where is_daily do update set ${tx({ ...settings, closedAt: null })}
    returning id`;
  await tx`update rooms.memberships set ended = 'left' where room_id = ${id} and ended is null`;
}

/** Tells those who were there lately, some at a time. */
export const notifyOfDailyRoom = ({ now, config }: Context): JobHandler<string | null> => ({
  async run(tx, { payload: after }) {
    const room = await findDaily(tx);
    if (!room?.isOpen || !isSwitchedOn(config.current.features)) return;
    const guests = await tx<{ userId: string }[]>`
      select user_id from rooms.memberships
      where room_id = ${room.id} and last_seen_at > ${new Date(now().getTime() - LATELY_MS)}
        and not exists (
          select from rooms.bans
          where bans.room_id = memberships.room_id and bans.user_id = memberships.user_id
            and (ends_at is null or ends_at > ${now()}))
        ${after ? tx`and user_id > ${after}` : tx``}
      order by user_id limit ${NOTIFY_BATCH}`;
    for (const { userId } of guests) {
      await notify(tx, userId, {
        type: 'room.daily-open',
        title: 'اتاق روزانه باز شد',
        body: 'بیا امروز را کنار بقیه شروع کن.',
        actionUrl: '/rooms',
      });
    }
    const last = guests.at(-1);
    if (guests.length === NOTIFY_BATCH && last) await scheduleJob(tx, NOTIFY_JOB, '', now(), last.userId);
  },
});

const isSwitchedOn = ({ dailyRoom = true, studyRooms = true }: Context['config']['current']['features']) =>
  dailyRoom && studyRooms;

export async function findDailyStatus(sql: Sql): Promise<DailyRoomStatus> {
  const room = await findDaily(sql);
  return {
    roomId: room?.id ?? null,
    roomTitle: room?.title ?? null,
    isOpen: room?.isOpen ?? false,
    participantCount: room?.onlineCount ?? 0,
    openTime: clockText(OPENS_AT, 0),
  };
}

export async function joinDailyRoom(sql: Sql, userId: string, now: Date) {
  const room = await findDaily(sql);
  if (!room?.isOpen) {
    const hour = toPersianDigits(OPENS_AT);
    throw new Refusal(409, 'Room.DailyClosed', `اتاق روزانه هر روز ساعت ${hour} صبح باز می‌شود.`);
  }
  await inLockedRoom(sql, room.id, tx => addMember(tx, { userId, roomId: room.id }, now));
}

/** Who is in the daily room now. */
export async function listParticipants(
  sql: Sql,
  userId: string,
  page: { page: number; pageSize: number },
  now: Date,
): Promise<{ items: RoomMember[]; total: number }> {
  const room = await findDaily(sql);
  if (!room?.isOpen) return { items: [], total: 0 };
  const access = await requireAccess(sql, { userId, roomId: room.id }, now);
  return { items: await listPresent(sql, access, page), total: room.onlineCount };
}
