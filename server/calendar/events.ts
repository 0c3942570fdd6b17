import type { CalendarEvent, CalendarEventRequest, CalendarRange } from '#contract/calendar';
import { DAY_MS } from '#contract/rules/tehran-day';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { withoutNulls } from '../core/without-nulls';
import { listStudied } from '../study/studied';
import { cancelReminder, moveReminder, reminderTime, type RemindedEvent } from './reminders';

/** Of each kind; the latest. */
const MAX_ITEMS = 5000;
/** How many bytes of notes one answer may hold. The earliest events are left out. */
const MAX_NOTES = 1024 * 1024;

/** The student's events and study that begin in the range, both ends included, the earliest first. */
export async function listCalendar(
  sql: Query,
  userId: string,
  range: CalendarRange,
): Promise<CalendarEvent[]> {
  const [events, studied] = await Promise.all([
    sql<Row[]>`
      select ${columns(sql)}
      from (
        select *, sum(octet_length(notes)) over (order by start_at desc, id) as size
        from (
          select * from calendar.events
          where user_id = ${userId} and start_at between ${range.from} and ${range.to}
          order by start_at desc limit ${MAX_ITEMS}
        ) latest
      ) events
      where size is null or size <= ${MAX_NOTES}`,
    listStudied(sql, userId, range, MAX_ITEMS),
  ]);
  const study = studied.map(({ id, source, title, subjectName, color, startedAt, endedAt }) => ({
    id,
    title,
    subjectName,
    startAt: startedAt.toISOString(),
    endAt: endedAt.toISOString(),
    isAllDay: false,
    reminderMinutes: 0,
    color,
    sourceType: source,
  }));
  const items: CalendarEvent[] = [...events.map(toEvent), ...study];
  return items.sort((one, other) => (one.startAt < other.startAt ? -1 : 1));
}

/** The student's own events that are not over yet, the next one first. */
export async function listComingEvents(
  sql: Query,
  userId: string,
  { days, limit }: { days: number; limit: number },
  now: Date,
) {
  const until = new Date(now.getTime() + days * DAY_MS);
  const longestAgo = new Date(now.getTime() - 31 * DAY_MS); // for the index; no event lasts longer
  const rows = await sql<Row[]>`
    select ${columns(sql)} from calendar.events
    where user_id = ${userId} and start_at between ${longestAgo} and ${until} and end_at > ${now}
    order by start_at limit ${limit}`;
  return rows.map(toEvent);
}

export async function findEvent(sql: Query, { userId, id }: OwnedId) {
  const [row] = await sql<Row[]>`
    select ${columns(sql)} from calendar.events where id = ${id} and user_id = ${userId}`;
  return row && withoutNulls(toEvent(row));
}

export async function addEvent(
  sql: Sql,
  { userId, id }: OwnedId,
  event: CalendarEventRequest,
  now: Date,
): Promise<CalendarEvent> {
  return sql.begin(async tx => {
    const [row] = await tx<[Row]>`
      insert into calendar.events ${tx({ id, userId, ...toRow(event) })} returning ${columns(tx)}`;
    await moveReminder(tx, userId, row, now);
    return toEvent(row);
  });
}

/** What the new one does not have goes with the old one. */
export async function replaceEvent(
  sql: Sql,
  { userId, id }: OwnedId,
  event: CalendarEventRequest,
  now: Date,
): Promise<CalendarEvent> {
  return sql.begin(async tx => {
    const [old] = await tx<RemindedEvent[]>`
      select id, start_at, reminder_minutes from calendar.events
      where id = ${id} and user_id = ${userId} for update`;
    if (!old) throw notFound();
    const [row] = await tx<[Row]>`
      update calendar.events set ${tx(toRow(event))} where id = ${id} returning ${columns(tx)}`;
    // An unchanged one may be due at this moment, or has been told already.
    if (reminderTime(row)?.getTime() !== reminderTime(old)?.getTime()) {
      await moveReminder(tx, userId, row, now);
    }
    return toEvent(row);
  });
}

/** What is gone already stays gone: the answer to an earlier request may have been lost. */
export async function deleteEvent(sql: Sql, { userId, id }: OwnedId) {
  await sql.begin(async tx => {
    const { count } = await tx`delete from calendar.events where id = ${id} and user_id = ${userId}`;
    if (count) return cancelReminder(tx, id);
    if ((await tx`select from calendar.events where id = ${id}`).length) throw notFound();
  });
}

type Row = Omit<CalendarEvent, 'startAt' | 'endAt' | 'sourceType'> & { startAt: Date; endAt: Date };

const columns = (sql: Query) =>
  sql`id, title, subject_name, start_at, end_at, is_all_day, activity_type, notes, reminder_minutes, color`;

const toRow = ({ subjectName, activityType, notes, ...event }: CalendarEventRequest) => ({
  ...event,
  subjectName: subjectName || null,
  activityType: activityType ?? null,
  notes: notes || null,
});

const toEvent = ({ startAt, endAt, ...row }: Row): CalendarEvent => ({
  startAt: startAt.toISOString(),
  endAt: endAt.toISOString(),
  sourceType: 'event',
  ...row,
});

const notFound = () => new Refusal(404, 'Calendar.EventNotFound', 'این رویداد پیدا نشد. شاید پاک شده باشد.');
