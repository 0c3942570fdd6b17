/*
 * Exercises the calendar through requests to a server whose clock the test can set. One helper
 * turns Tehran times into moments for the clock, the event bodies and the ranges, so expected
 * values can be compared exactly. Reminders appear after a test has moved the clock and run the
 * due jobs itself.
 */
import { expect, test } from 'vitest';
import type { CalendarEvent } from '#contract/calendar';
import type { NotificationItem } from '#contract/notifications';
import {
  notificationPreferencesOf,
  saveNotificationPreferences,
} from '../notifications/notification-preferences';
import { createDatabase, startServer } from '../test/server';

/** A server whose clock stands at this time of Tehran, until the test moves it. */
async function startServerAt(time: string, database?: string) {
  // The server's clock function reads this object at each call, so a test that sets clock.time
  // later moves the server's time too. Passing the plain string would freeze it.
  const clock = { time };
  const server = await startServer(database, () => tehran(clock.time));
  return { ...server, clock };
}

const tehran = (time: string) => new Date(`${time}+03:30`);

/**
 * The extra fields come last, so a test can replace any default, even with a wrong value.
 */
const event = (start: string, end: string, more: object = {}) => ({
  title: 'کلاس شیمی',
  startAt: tehran(start),
  endAt: tehran(end),
  isAllDay: false,
  reminderMinutes: 15,
  color: '#8B5CF6',
  ...more,
});

const range = (from: string, to: string) =>
  `/calendar/events?from=${tehran(from).toISOString()}&to=${tehran(to).toISOString()}`;

test('shows own events beside sessions and activities, by the moment of their start', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T08:00');
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const { data: session } = await sara.post<{ id: string }>('/study/sessions/start', {
    subjectName: 'فیزیک',
  });
  // The session stays open for four hours but counts only 1800 active seconds, so the calendar
  // must end it at 08:30 and not at 12:00.
  clock.time = '2026-03-10T12:00';
  await sara.put(`/study/sessions/${session!.id}/end`, { activeSeconds: 1800 });
  await sara.post('/study/activities', {
    activityType: 'review',
    durationMinutes: 60,
    date: '2026-03-10',
    startedAt: tehran('2026-03-10T09:00'),
    endedAt: tehran('2026-03-10T10:00'),
  });
  await sara.post('/calendar/events', event('2026-03-10T08:30', '2026-03-10T08:45'));
  // Begins one millisecond after the range asked for below, so it must stay out. Omid's event lies
  // inside the range and must stay out because of its owner.
  await sara.post('/calendar/events', event('2026-03-11T00:00', '2026-03-11T01:00'));
  await omid.post('/calendar/events', event('2026-03-10T08:30', '2026-03-10T08:45'));

  const { data } = await sara.get<CalendarEvent[]>(range('2026-03-10T00:00', '2026-03-10T23:59:59.999'));
  expect(data!.map(({ title, sourceType, endAt }) => [title, sourceType, endAt])).toEqual([
    ['فیزیک', 'session', tehran('2026-03-10T08:30').toISOString()],
    ['کلاس شیمی', 'event', tehran('2026-03-10T08:45').toISOString()],
    ['مرور', 'activity', tehran('2026-03-10T10:00').toISOString()],
  ]);
  for (const { color } of data!) expect(color).toMatch(/^#[\da-f]{6}$/i);
});

test('replaces and deletes an event as a whole, and nobody else can', async () => {
  const { signUp } = await startServerAt('2026-03-10T08:00');
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const full = event('2026-03-10T10:00', '2026-03-10T11:00', {
    subjectName: 'شیمی',
    activityType: 'تست',
    notes: 'فصل ۲',
  });
  const { data: added } = await sara.post<CalendarEvent>('/calendar/events', full);
  expect(added).toMatchObject({
    subjectName: 'شیمی',
    activityType: 'تست',
    notes: 'فصل ۲',
    sourceType: 'event',
  });
  const path = `/calendar/events/${added!.id}`;

  // Omid gets 404 for both requests because the event exists but is not his.
  expect(await omid.put(path, full)).toMatchObject({ status: 404, success: false });
  expect(await omid.delete(path)).toMatchObject({ status: 404, success: false });
  // Leaves out the subject, the activity type and the notes, which must then become null and not
  // keep their old values. The spaces around the title must go as well.
  const plain = event('2026-03-12T10:00', '2026-03-12T11:00', { title: ' کلاس ' });
  expect((await sara.put<CalendarEvent>(path, plain)).data).toMatchObject({
    id: added!.id,
    title: 'کلاس',
    startAt: plain.startAt.toISOString(),
    subjectName: null,
    activityType: null,
    notes: null,
  });
  expect(await sara.delete(path)).toMatchObject({ status: 200 });
  // A second delete finds no row under this id at all and still succeeds, so a client that lost
  // the first answer can simply repeat it.
  expect(await sara.delete(path)).toMatchObject({ status: 200 });
  expect((await sara.get(range('2026-03-01T00:00', '2026-03-30T00:00'))).data).toEqual([]);
});

// Each case spoils one field of a valid event from 10:00 to 11:00. The two wrong ends are one
// equal to the start and one a hundred years later.
test.each([
  [{ title: '   ' }, 'title'],
  [{ endAt: tehran('2026-03-10T10:00') }, 'endAt'],
  [{ endAt: tehran('2126-03-10T10:00') }, 'endAt'],
  [{ reminderMinutes: 7 }, 'reminderMinutes'],
  [{ activityType: 'exam' }, 'activityType'],
  [{ color: 'red;' }, 'color'],
])('refuses %o with a sentence', async (wrong, field) => {
  const { signUp } = await startServerAt('2026-03-10T08:00');
  const sara = await signUp();
  const reply = await sara.post('/calendar/events', event('2026-03-10T10:00', '2026-03-10T11:00', wrong));
  // The list must hold exactly one error, so a single wrong field may not cause complaints about
  // others.
  expect(reply).toMatchObject({ status: 400, errors: [{ field }] });
  expect(reply.errors![0]!.message).toMatch(/[آ-ی]/);
  expect((await sara.get(range('2026-03-01T00:00', '2026-03-30T00:00'))).data).toEqual([]);
  // Reading is bounded too: a range of a hundred years is refused.
  expect((await sara.get(range('1926-03-01T00:00', '2026-03-30T00:00'))).status).toBe(400);
});

test('reminds once, at the time that the event has last', async () => {
  // Two servers share one database and run their due jobs at the same moment, so a reminder that
  // both of them picked up would show twice.
  const database = await createDatabase();
  const one = await startServerAt('2026-03-10T08:00', database);
  const other = await startServerAt('2026-03-10T08:00', database);
  const sara = await one.signUp();
  const add = async (title: string, start: string, more: object = {}) => {
    const added = await sara.post<CalendarEvent>(
      '/calendar/events',
      event(`2026-03-10T${start}`, '2026-03-10T23:00', { title, ...more }),
    );
    return `/calendar/events/${added.data!.id}`;
  };
  const toldAt = async (time: string) => {
    one.clock.time = other.clock.time = `2026-03-10T${time}`;
    await Promise.all([one.runDueJobs(), other.runDueJobs()]);
    const { data } = await sara.get<NotificationItem[]>('/notifications');
    // The notifications arrive newest first; reversing them lets the expected lists read in the
    // order of telling.
    return data!.map(({ title, body }) => `${title}: ${body}`).reverse();
  };

  await add('آزمون', '10:00');
  await add('بی‌صدا', '10:00', { reminderMinutes: 0 });
  // Its reminder would have been due at 07:55, before the clock's 08:00, so it is never told.
  await add('دیر شده', '08:10');
  const moved = await add('مشاوره', '10:00', { reminderMinutes: 60 });
  // Moves the start from 10:00 to 12:00, and with it the reminder from 09:00 to 11:00. Had the old
  // one survived, it would show up in the check at 09:44.
  await sara.put(
    moved,
    event('2026-03-10T12:00', '2026-03-10T13:00', { title: 'مشاوره', reminderMinutes: 60 }),
  );
  await sara.delete(await add('لغو شد', '10:00'));

  expect(await toldAt('09:44')).toEqual([]);
  const first = 'آزمون: ۱۵ دقیقه‌ی دیگر شروع می‌شود.';
  // Fifteen minutes before 10:00. The silent and the cancelled event begin at 10:00 as well and
  // must not appear here.
  expect(await toldAt('09:45')).toEqual([first]);
  expect(await toldAt('10:59')).toEqual([first]);
  const both = [first, 'مشاوره: یک ساعت دیگر شروع می‌شود.'];
  expect(await toldAt('11:00')).toEqual(both);
  // A new title is no reason to remind again.
  await sara.put(
    moved,
    event('2026-03-10T12:00', '2026-03-10T13:00', { title: 'مشاور', reminderMinutes: 60 }),
  );
  expect(await toldAt('14:00')).toEqual(both);

  // Saves the whole set of preferences, so the present ones are spread in first and only the
  // calendar reminder changes.
  await saveNotificationPreferences(one.sql, sara.id, {
    ...(await notificationPreferencesOf(one.sql, sara.id)),
    calendarReminder: false,
  });
  await add('خاموش', '16:00');
  expect(await toldAt('15:45')).toEqual(both);
});

test('a range has a bounded answer, however much is written about its events', async () => {
  const { signUp, sql } = await startServerAt('2026-03-10T08:00');
  const sara = await signUp();
  // Event n begins n hours after the start of March, so number 300 is the latest. Every even one
  // has a note of 5000 two-byte letters, 10,000 bytes each.
  await sql`
    insert into calendar.events (user_id, title, start_at, end_at, is_all_day, notes, reminder_minutes, color)
    select ${sara.id}, n, at, at + interval '1 hour', false, case when n % 2 = 0 then repeat('ن', 5000) end, 0, ''
    from generate_series(1, 300) n, lateral (select ${tehran('2026-03-01T00:00')}::timestamptz + n * interval '1 hour' as at) hours`;
  const { data } = await sara.get<CalendarEvent[]>(range('2026-03-01T00:00', '2026-04-01T00:00'));
  expect(data!.at(-1)!.title).toBe('300');
  // Notes are added up from the latest event backwards until they pass 1,048,576 bytes. 104 of
  // them fit, which reaches back to event 93 and leaves 208 events.
  expect(data!.length).toBeGreaterThan(200);
  // Counts characters, not bytes: 104 notes make 520,000, while all 150 would make 750,000 and
  // break the limit.
  expect(JSON.stringify(data).length).toBeLessThan(700_000);
});
