import * as z from 'zod';
import type { RoomCursorPage, RoomListQuery, RoomSort, RoomSummary } from '#contract/rooms';
import { MAX_CROWDED } from '#contract/rules/room';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';
import { readCursor, writeCursor } from './cursor';
import { roomColumns, type RoomRow, toSummary } from './rooms';
import { findFew, matching } from './room-search';
import { beginningsOf } from './room-words';

interface Order {
  columns: string[];
  direction: 'asc' | 'desc';
  /** What a cursor holds for these columns. */
  place: [z.ZodType, ...z.ZodType[]];
}

const count = z.int().min(0).max(1_000_000);
/** Each has an index that begins like it. The id decides between equals. */
const orders: Record<RoomSort, Order> = {
  popular: { columns: ['online_count', 'member_count'], direction: 'desc', place: [count, count] },
  participants: { columns: ['member_count'], direction: 'desc', place: [count] },
  active: { columns: ['last_active_at'], direction: 'desc', place: [z.iso.datetime({ offset: true })] },
  created: { columns: ['created_at'], direction: 'desc', place: [z.iso.datetime({ offset: true })] },
  alphabetical: { columns: ['sort_title'], direction: 'asc', place: [z.string()] },
};

type Asked = RoomListQuery & { sort: RoomSort; limit: number };

/** Open rooms, private ones only to their members. */
export async function listRooms(
  sql: Query,
  userId: string,
  { sort, limit, q = '', cursor, hasCapacity, voiceEnabled, mine, category, tags = [] }: Asked,
): Promise<RoomCursorPage> {
  const { columns, direction } = orders[sort];
  const order = [...columns, 'id'];
  const names = sql.unsafe(order.join(', '));
  const after = cursor ? readPlace(sort, cursor) : null;
  const sought = beginningsOf(q);
  if (q.trim() && !sought.length) return { items: [], nextCursor: null }; // signs alone are in no word
  const few = await findFew(sql, sought);
  const topics = category ? [...tags, category] : tags;
  const nothing = sql``;

  const rows = await sql<(RoomRow & { place: unknown[] })[]>`
    select ${roomColumns(sql, userId)}, jsonb_build_array(${names}) as place
    from rooms.rooms
    where closed_at is null
      ${
        mine
          ? sql`and id in (select room_id from rooms.members where user_id = ${userId})`
          : sql`and ${isListedFor(sql, userId)}`
      }
      ${hasCapacity ? sql`and member_count < capacity` : nothing}
      ${voiceEnabled ? sql`and voice_enabled` : nothing}
      ${topics.length ? sql`and tags && ${topics}` : nothing}
      ${sought.length ? sql`and words @@ ${matching(sought)}::tsquery` : nothing}
      ${few ? sql`and id = any(${few})` : nothing}
      ${after ? sql`and (${names}) ${direction === 'desc' ? sql`<` : sql`>`} (${listed(sql, after)})` : nothing}
    order by ${sql.unsafe(order.map(column => `${column} ${direction}`).join(', '))}
    ${first(sql, limit + 1)}`;
  const items: RoomSummary[] = [];
  let last: unknown[] = [];
  for (const { place, ...room } of rows.slice(0, limit)) {
    items.push(toSummary(room));
    last = place;
  }
  return { items, nextCursor: rows.length > limit ? writeCursor([sort, ...last]) : null };
}

export async function listMostCrowded(sql: Query, userId: string): Promise<RoomSummary[]> {
  const rooms = await sql<RoomRow[]>`
    select ${roomColumns(sql, userId)} from rooms.rooms where closed_at is null and ${isListedFor(sql, userId)}
    order by online_count desc, member_count desc, id desc ${first(sql, MAX_CROWDED)}`;
  return rooms.map(toSummary);
}

/** As a parameter, the number has the database plan each query anew, which takes three times as long as running it. */
const first = (sql: Query, count: number) => sql.unsafe(`limit ${count}`);

const isListedFor = (sql: Query, userId: string) =>
  sql`(is_public or id in (select room_id from rooms.members where user_id = ${userId}))`;

const listed = (sql: Query, values: unknown[]) =>
  values.map((value, i) => (i ? sql`, ${value as string}` : sql`${value as string}`));

function readPlace(sort: RoomSort, cursor: string): unknown[] {
  const [first, ...place] = readCursor(z.array(z.unknown()).min(1), cursor);
  if (first !== sort) {
    throw new Refusal(
      400,
      'Room.CursorSortMismatch.Validation',
      'ترتیب فهرست عوض شده است. دوباره بارگذاری کنید.',
    );
  }
  return readCursor(z.tuple([...orders[sort].place, z.uuid()]), writeCursor(place));
}
