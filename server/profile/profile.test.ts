/*
 * Runs the profile, settings, milestones and timeline through a test server, from saving a record
 * to what another person reads of it. Each test starts its own server and signs up its own
 * students. Tests whose outcome hangs on today's date pass in a fixed clock. Where no request sets
 * up a state, such as study time or a follow, the rows are written with SQL.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import type { CalendarEvent } from '#contract/calendar';
import type { UserRecord } from '#contract/identity';
import type { MilestoneRecord, TimelinePage, UserProfileView } from '#contract/profile';
import { startServer } from '../test/server';

/**
 * A full record, as the form sends it. The tests spread it and change single fields, since a save
 * without the header of edited fields replaces everything.
 */
const profile = {
  firstName: 'سارا',
  lastName: 'کریمی',
  bio: 'عاشق ریاضی',
  grade: 'دوازدهم',
  field: '',
  isPublic: true,
  headline: null,
  city: 'تهران',
  school: null,
  targetGoal: null,
  birthDate: '2008-03-01',
  instagramUrl: '@sara',
  telegramUrl: null,
  youtubeUrl: null,
  websiteUrl: null,
  provinceId: null,
  cityId: null,
};
/**
 * Everything open, which is also what a new account starts with, as the settings test shows.
 */
const flags = { isPublic: true, showActivity: true, showStats: true, showTimeline: true, showBadges: true };
const milestone = {
  title: 'قبولی در المپیاد',
  description: null,
  occurredOn: '2026-05-01',
  category: 0,
  linkUrl: null,
  isPinned: false,
  isPublic: true,
};
/**
 * Months count from 0, so 10 is November: `at(9)` is 2026-11-11T09:00:00.000Z, the day after the
 * fixed clock.
 */
const at = (hour: number) => new Date(Date.UTC(2026, 10, 11, hour)).toISOString();
const exam = {
  title: 'ریاضی',
  startAt: at(9),
  endAt: at(10),
  isAllDay: false,
  reminderMinutes: 0,
  color: '#2563eb',
};
const clock = () => new Date('2026-11-10T12:00:00Z');

test('a profile is changed as a whole, and refused as a whole', async () => {
  const { signUp } = await startServer(undefined, clock);
  const sara = await signUp();
  // The empty `field` comes back as null.
  expect(await sara.put('/identity/profile', profile)).toMatchObject({
    data: { fullName: 'سارا کریمی', bio: 'عاشق ریاضی', field: null, birthDate: '2008-03-01' },
  });
  const wrong = { ...profile, firstName: 'R2D2', bio: 'ا'.repeat(301), websiteUrl: 'javascript:alert(1)' };
  // Arrays are matched by length and order, so exactly these three faults must be reported, in
  // this order.
  expect(await sara.put('/identity/profile', wrong)).toMatchObject({
    status: 400,
    errors: [{ field: 'firstName' }, { field: 'bio' }, { field: 'websiteUrl' }],
  });
  // Two days after the fixed clock, so nobody can be born on it yet.
  expect(await sara.put('/identity/profile', { ...profile, birthDate: '2026-11-12' })).toMatchObject({
    status: 400,
    errors: [{ field: 'birthDate' }],
  });
  // The refused saves also carried good fields; the old bio shows that no part of them was
  // written.
  expect(await sara.get('/identity/me')).toMatchObject({ data: { bio: 'عاشق ریاضی' } });
});

test('of a whole record only what was edited counts, by the names in the header', async () => {
  const { signUp, send } = await startServer(undefined, clock);
  const { headers, put, get, post } = await signUp();
  await put('/identity/profile', { ...profile, cityId: '1', isPublic: true });
  const { data: event } = await post<CalendarEvent>('/calendar/events', { ...exam, notes: 'فصل ۲' });
  // Sends the whole record, as a form does, but names in the header the fields that the student
  // really changed.
  const edit = (path: string, body: object, edited: string) =>
    send('PUT', path, { body, headers: { ...headers, 'x-edited-fields': edited } });

  // Elsewhere.
  await put('/identity/profile/privacy', { ...flags, isPublic: false, showStats: false });
  // Sent without the header, this replaces the whole event: it moves to 15:00 and, as the body has
  // no notes, loses them.
  await put(`/calendar/events/${event!.id}`, { ...exam, title: 'فیزیک', startAt: at(15), endAt: at(16) });

  // The body still says `isPublic: true` and an old grade, but only bio and city count. `cityId`
  // goes along with the city, so the stored '1' becomes null.
  await edit('/identity/profile', { ...profile, bio: null, city: 'شیراز' }, 'bio,city');
  // `isPublic` and `showStats` are true in this body and false in the store; unnamed, they must
  // stay false.
  await edit('/identity/profile/privacy', { ...flags, showBadges: false }, 'showBadges');
  const user = {
    bio: null,
    city: 'شیراز',
    cityId: null,
    isPublic: false,
    showStats: false,
    showBadges: false,
  };
  expect(await get('/identity/me')).toMatchObject({ data: { grade: 'دوازدهم', ...user } });

  // A new end alone would come before the new start.
  const longer = { ...exam, notes: 'فصل ۲', endAt: at(11) };
  // Start and end travel together. With the end alone the event would run from 15:00 to 11:00; so
  // it becomes 9:00 to 11:00, while the newer title and the removed notes stay.
  expect(await edit(`/calendar/events/${event!.id}`, longer, 'endAt')).toMatchObject({
    data: { title: 'فیزیک', notes: null, startAt: at(9), endAt: at(11) },
  });
  // Naming a field does not spare it the usual checks.
  expect(await edit('/identity/profile', { ...profile, firstName: 'R2D2' }, 'firstName')).toMatchObject({
    status: 400,
  });
});

test('settings are the usual ones until they are saved', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const study = { pomodoroFocusMinutes: 25, pomodoroBreakMinutes: 5, dailyGoalMinutes: 180 };
  // Nothing has been saved yet, so no row exists and the reader falls back to the usual values.
  expect(await sara.get('/identity/settings')).toMatchObject({
    data: { ...flags, study, notifications: { followers: true, dailyRoom: true } },
  });

  const changed = { ...study, dailyGoalMinutes: 240 };
  expect(await sara.put('/identity/preferences/study', changed)).toMatchObject({ data: changed });
  // A day has 24 × 60 = 1440 minutes, and this goal is one more.
  expect(await sara.put('/identity/preferences/study', { ...study, dailyGoalMinutes: 1441 })).toMatchObject({
    status: 400,
  });
  const notifications = {
    calendarReminder: true,
    studyReminder: false,
    followers: true,
    leaderboard: false,
    dailyRoom: true,
  };
  await sara.put('/identity/preferences/notifications', notifications);
  await sara.put('/identity/profile/privacy', { ...flags, showStats: false });
  // Each of the three saves went to its own address, and this one read must show them all.
  expect(await sara.get('/identity/settings')).toMatchObject({
    data: { ...flags, showStats: false, study: changed, notifications },
  });
});

test('shows each viewer what the owner lets them see, and nothing else', async () => {
  const { signUp, sql } = await startServer(undefined, clock);
  const [sara, reza] = [await signUp('سارا'), await signUp('رضا')];
  await sara.put('/identity/profile', profile);
  // Stored with a capital and asked for as `SARA` below: both sides are lowered before they are
  // compared.
  await sql`update identity.users set username = 'Sara' where id = ${sara.id}`;
  await sara.post('/identity/profile/milestones', milestone);
  await sara.post('/identity/profile/milestones', { ...milestone, isPublic: false });
  await sql`insert into study.totals (user_id, xp, minutes) values (${sara.id}, 5000, 700)`;
  // One row of what Reza gets. A refused timeline has no data, so its length is undefined rather
  // than 0.
  const seen = async () => {
    const view = await reza.get<UserProfileView>(`/identity/users/${sara.id}/profile`);
    const timeline = await reza.get<TimelinePage>(`/identity/users/${sara.id}/timeline`);
    const { bio, totalXp, milestonesCount, followStatus, canView } = view.data!;
    return [canView, followStatus, bio, totalXp, milestonesCount, timeline.data?.items.length];
  };

  // Of two milestones he counts only the public one. The totals have no day of study behind them
  // here, so the timeline holds that milestone alone.
  expect(await seen()).toEqual([true, 'None', profile.bio, 5000, 1, 1]);
  // Hidden figures turn into 0 and the timeline is refused, but the bio belongs to neither part
  // and stays.
  await sara.put('/identity/profile/privacy', { ...flags, showStats: false, showTimeline: false });
  expect(await seen()).toEqual([true, 'None', profile.bio, 0, 0, undefined]);
  await sara.put('/identity/profile/privacy', { ...flags, isPublic: false });
  expect(await seen()).toEqual([false, 'None', null, 0, 0, undefined]);
  // A request that still waits changes the status and opens nothing.
  await sql`insert into profile.follows values (${reza.id}, ${sara.id}, false)`;
  expect(await seen()).toEqual([false, 'Pending', null, 0, 0, undefined]);
  await sql`update profile.follows set accepted = true`;
  // Accepted, he sees as much as while the account was public, and the private milestone still
  // stays out.
  expect(await seen()).toEqual([true, 'Accepted', profile.bio, 5000, 1, 1]);

  expect(await reza.get('/identity/public/users/SARA')).toMatchObject({ data: { userId: sara.id } });
  // Sara's own view passes by her flags and counts the private milestone as well.
  expect(await sara.get(`/identity/users/${sara.id}/profile`)).toMatchObject({
    data: { isSelf: true, totalXp: 5000, milestonesCount: 2, followersCount: 1 },
  });
  // Text that is no UUID is turned into null before the query and matches nobody, so both ids end
  // in the same 404 and not in a database error.
  for (const id of ['nobody', randomUUID()]) {
    expect(await sara.get(`/identity/users/${id}/profile`)).toMatchObject({ status: 404 });
  }
});

test('the timeline mixes milestones with long days of study, page by page, while it changes', async () => {
  const { signUp, sql } = await startServer(undefined, clock);
  const sara = await signUp();
  const add = (title: string, occurredOn: string) =>
    sara.post<MilestoneRecord>('/identity/profile/milestones', { ...milestone, title, occurredOn });
  // 60 minutes is the least that counts: the day with 59 must be missing and the one with exactly
  // 60 must be there.
  for (const [day, minutes] of [
    ['2026-05-01', 400],
    ['2026-05-02', 59],
    ['2026-04-30', 60],
  ] as const) {
    await sql`insert into study.days (user_id, day, timed_seconds) values (${sara.id}, ${day}, ${minutes * 60})`;
  }
  // Two on one day: the one written later comes first, and the study of that day after both.
  await add('اول', '2026-05-01');
  await add('دوم', '2026-05-01');
  await add('سوم', '2026-04-01');

  const titles: string[] = [];
  // The empty string asks for the first page without a cursor; null ends the loop.
  for (let cursor: string | null = ''; cursor !== null;) {
    const query: string = cursor && `&cursor=${cursor}`;
    // Five items, two at a time, make pages of 2, 2 and 1. The second page starts on the day where
    // the first ended: the cursor holds day and number, and study has number 0, below the
    // milestones of its day.
    const { data } = await sara.get<TimelinePage>(`/identity/users/${sara.id}/timeline?take=2${query}`);
    titles.push(...data!.items.map(({ title }) => title));
    cursor = data!.nextCursor;
    expect(data!.hasMore).toBe(cursor !== null);
    // Newer than every cursor, so it lands above what was read. Were pages counted by offset, it
    // would push items down and one would be read twice.
    await add('تازه', '2026-06-01');
  }
  // 400 minutes read as 6 hours and 40 minutes. None of the milestones added on the way may
  // appear.
  expect(titles).toEqual(['دوم', 'اول', '۶ ساعت و ۴۰ دقیقه مطالعه', '۱ ساعت مطالعه', 'سوم']);
});

test('only the owner changes a milestone', async () => {
  const { signUp } = await startServer();
  const [sara, reza] = [await signUp(), await signUp()];
  const { data } = await sara.post<MilestoneRecord>('/identity/profile/milestones', milestone);
  const path = `/identity/profile/milestones/${data!.id}`;
  const edited = { ...milestone, title: 'ویرایش‌شده', linkUrl: 'https://example.org/' };
  // Not found rather than forbidden, so the answer does not tell Reza that the milestone exists.
  expect(await reza.put(path, edited)).toMatchObject({ status: 404 });
  // The answer is not looked at; the saves by Sara below prove that the milestone is still there.
  await reza.delete(path);
  expect(await sara.put(path, { ...edited, linkUrl: 'javascript:alert(1)' })).toMatchObject({ status: 400 });
  // Each of these letters takes two bytes and is written as six characters, so 280 of them and the
  // 20 before make 1700.
  const longest = new URL(`https://example.org/${'ژ'.repeat(280)}`).href; // as a browser writes it
  expect(await sara.put(path, { ...edited, linkUrl: longest })).toMatchObject({ success: true });
  // The request sends no icon or color; the answer adds them.
  expect(await sara.put(path, edited)).toMatchObject({
    data: { ...edited, icon: 'trophy', color: '#F59E0B' },
  });
  await sara.delete(path);
  expect(await sara.get(`/identity/users/${sara.id}/milestones`)).toMatchObject({ data: [] });
});

test('an unknown preset is refused, and a known one takes the place of the picture', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const change = (body: object) => sara.put<UserRecord>('/identity/profile/appearance', body);
  // Both bodies name a single field, so each refusal can only come from that field.
  expect(await change({ avatarPreset: 'nothing' })).toMatchObject({ status: 400 });
  expect(await change({ accentColor: 'red' })).toMatchObject({ status: 400 });
  expect(await change({ coverPreset: 'aurora', clearCoverUpload: true })).toMatchObject({
    data: { coverPreset: 'aurora', coverUrl: null },
  });
});
