/*
 * Drives the study routes over HTTP as students would, and reads the results back through lists
 * and totals. Each test starts its own server with a clock it can set, then signs up fresh
 * students, so that no totals carry over. Times are written as local times of Tehran, 3.5 hours
 * ahead of the UTC instants in the replies. The clock has to be moved before the request that
 * should see the new time. Many expected numbers are the union of overlapping stretches, not the
 * sum of their durations.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import type {
  Activity,
  ActivityRequest,
  StudyCalendarMonth,
  StudySession,
  StudySessionPage,
  TodayStats,
} from '#contract/study';
import { twoDigits } from '#contract/rules/digits';
import type { Subject } from '#contract/subjects';
import { startServer } from '../test/server';

/** A server whose clock stands at this time of Tehran, until the test moves it. */
async function startServerAt(time: string) {
  // An object rather than a string, because the server's clock function reads `clock.time` at each
  // call. The test gets this same object, so an assignment to it moves the time of the running
  // server.
  const clock = { time };
  const server = await startServer(undefined, () => tehran(clock.time));
  return { ...server, clock };
}

/**
 * The offset is written out, so the results do not depend on the time zone of the machine that
 * runs the tests.
 */
const tehran = (time: string) => new Date(`${time}+03:30`);

/** As the app sends it: from one time of Tehran to another. */
function activity(start: string, end: string, more: Partial<ActivityRequest> = {}): ActivityRequest {
  // The date is cut from the local text and not from the ISO string, which may lie a day earlier:
  // 00:17 in Tehran is 20:47 UTC of the day before. `more` is spread last, so it can override
  // whatever was derived, and `source: undefined` takes the default 1 away.
  const [startedAt, endedAt] = [tehran(start), tehran(end)];
  return {
    activityType: 'learning',
    durationMinutes: Math.round((endedAt.getTime() - startedAt.getTime()) / 60_000),
    date: start.slice(0, 10),
    startedAt: startedAt.toISOString(),
    endedAt: endedAt.toISOString(),
    source: 1,
    ...more,
  };
}

test('stores a piece of study once, however often and however fast it is sent', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const [sara, ali] = [await signUp(), await signUp()];
  // The milliseconds matter twice: 25 minutes and 0.333 seconds must round to 25, and the list
  // below must give both instants back exactly.
  const [key, body] = [randomUUID(), activity('2026-03-10T10:00:00.123', '2026-03-10T10:25:00.456')];
  const replies = await Promise.all(
    Array.from({ length: 10 }, () => sara.post('/study/activities', body, key)),
  );
  // The eleventh request reuses the key with another stretch of 60 minutes. The key decides, so
  // the reply is still the first entry with its 25 minutes.
  replies.push(await sara.post('/study/activities', activity('2026-03-10T08:00', '2026-03-10T09:00'), key));
  for (const reply of replies) expect(reply).toMatchObject({ data: { id: key, durationMinutes: 25 } });
  // Ids are unique across students: a key that is already taken by another one is a conflict, and
  // does not hand out that student's entry.
  expect(await ali.post('/study/activities', body, key)).toMatchObject({ status: 409 });
  const { data } = await sara.get<Activity[]>('/study/activities?date=2026-03-10');
  expect(data).toMatchObject([
    { startedAt: '2026-03-10T06:30:00.123Z', endedAt: '2026-03-10T06:55:00.456Z' },
  ]);
});

test('stores what is free of a stretch that a timer measured, also over midnight, and takes it all away again', async () => {
  const { signUp, clock } = await startServerAt('2026-03-11T12:00');
  const sara = await signUp();
  // Gives the minutes stored, or the status if the request was refused. With `??` a stored 0 stays
  // 0, which the test must tell from a 409.
  const add = async (start: string, end: string, more?: Partial<ActivityRequest>, key?: string) => {
    const body = activity(start, end, more);
    const { data, status } = await sara.post<{ durationMinutes: number }>('/study/activities', body, key);
    return data?.durationMinutes ?? status;
  };
  // Reads both days, since a stretch over midnight is stored under two dates. The times are cut
  // from UTC strings, so 23:30 in Tehran shows as 20:00.
  const entries = async () => {
    const days = ['2026-03-10', '2026-03-11'].map(date =>
      sara.get<Activity[]>(`/study/activities?date=${date}`),
    );
    return (await Promise.all(days)).flatMap(({ data }) =>
      data!.map(each => [each.startedAt?.slice(11, 16), each.durationMinutes, each.subjectName, each.notes]),
    );
  };
  const byHand = { source: undefined };
  const told = { subjectName: 'فیزیک', notes: 'فصل سوم' };
  const key = randomUUID();
  expect(await add('2026-03-10T23:40', '2026-03-10T23:45', byHand)).toBe(5);
  // Of the hour from 23:30 to 00:30, five minutes are taken by hand. What is left is 23:30 to
  // 23:40, 23:45 to midnight and midnight to 00:30: 10 + 15 + 30 = 55. Sending it again must give
  // 55 too, and not 0 because its own pieces now fill the time.
  expect(await add('2026-03-10T23:30', '2026-03-11T00:30', told, key)).toBe(55);
  expect(await add('2026-03-10T23:30', '2026-03-11T00:30', told, key)).toBe(55);
  // Each piece carries the subject, but only the first keeps the notes, so that a note does not
  // show up three times.
  expect(await entries()).toEqual([
    ['20:00', 10, 'فیزیک', 'فصل سوم'],
    ['20:10', 5, undefined, undefined],
    ['20:15', 15, 'فیزیک', undefined],
    ['20:30', 30, 'فیزیک', undefined],
  ]);
  expect(await add('2026-03-10T23:50', '2026-03-11T00:10')).toBe(0); // another timer has measured it
  // These minutes lie wholly inside the entry made by hand, which is a conflict, unlike time that
  // a timer has already covered.
  expect(await add('2026-03-10T23:41', '2026-03-10T23:44')).toBe(409);
  expect(await add('2026-03-10T23:44', '2026-03-10T23:46', byHand)).toBe(409);
  clock.time = '2026-03-11T13:00';
  // The key is the id of the first piece only, yet deleting it removes all three. Just the five
  // minutes by hand remain.
  await sara.delete(`/study/activities/${key}`);
  expect(await entries()).toHaveLength(1);
  expect(await sara.get('/gamification/progress')).toMatchObject({ data: { totalStudyMinutes: 5 } });
});

// Columns: name, start of the pause, end of the pause, and the minutes that other study may fill.
// In the second row the pause lasts 16:55, which rounds to 17.
test.each([
  ['10 minutes', '10:10:00', '10:50:00', 40],
  // The few seconds before the pause are no study of their own, but must not reach over it.
  ['seconds', '10:00:05', '10:17:00', 17],
])('other study fits into a pause that began after %s', async (_, pausedAt, goneOnAt, pause) => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const [sara, at] = [await signUp(), (time: string) => +tehran(`2026-03-10T${time}`)];
  const runs = [
    { start: at('10:00:00'), end: at(pausedAt) },
    { start: at(goneOnAt), end: at('11:30:00') },
  ];
  // Only the runs count, not the pause: 10 + 40 = 50 minutes in the first row, and 5 seconds + 73
  // minutes, rounded to 73, in the second. With the pause filled, both rows come to 90.
  const minutes = Math.round(runs.reduce((sum, { start, end }) => sum + end - start, 0) / 60_000);
  const add = (body: ActivityRequest) => sara.post('/study/activities', body);
  await add(activity('2026-03-10T10:00', '2026-03-10T11:30', { durationMinutes: minutes, runs }));
  const other = activity(`2026-03-10T${pausedAt}`, `2026-03-10T${goneOnAt}`);
  expect(await add(other)).toMatchObject({ data: { durationMinutes: pause } });
  const total = { totalStudyMinutes: minutes + pause, totalXp: minutes + pause };
  expect(await sara.get('/gamification/progress')).toMatchObject({ data: total });
});

test('thousands of pauses that are too short for other study leave it no room', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  const add = (body: ActivityRequest) => sara.post('/study/activities', body);
  for (let minute = 0; minute < 60; minute += 3) {
    const time = `2026-03-10T10:${twoDigits(minute)}`;
    // 600 runs of 50 ms, one starting every 100 ms, fill one minute with gaps of 50 ms. Twenty
    // such minutes, three minutes apart, make 12,000 runs.
    const runs = Array.from({ length: 600 }, (_, i) => {
      const start = +tehran(time) + i * 100;
      return { start, end: start + 50 };
    });
    await add(activity(time, `2026-03-10T10:${twoDigits(minute + 1)}`, { runs }));
  }
  // The tiny gaps count as taken, so each of the twenty minutes is lost as a whole: 60 - 20 = 40.
  expect(await add(activity('2026-03-10T10:00', '2026-03-10T11:00'))).toMatchObject({
    data: { durationMinutes: 40 },
  });
});

test('study over midnight shows all its minutes at once', async () => {
  const { signUp } = await startServerAt('2026-03-10T00:17:40');
  const sara = await signUp();
  // Midnight cuts the stretch into 7:20 and 17:40. Whole minutes cut down on each side would give
  // 7 + 17 = 24, so the total shows that no minute gets lost at the split.
  await sara.post('/study/activities', activity('2026-03-09T23:52:40', '2026-03-10T00:17:40'));
  expect(await sara.get('/gamification/progress')).toMatchObject({ data: { totalStudyMinutes: 25 } });
});

test('refuses a stretch that cannot have been studied, and names the field', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // In order: no length at all; an end 61 seconds ahead of the server; a minute more than a day; a
  // stretch still to come; a date that is not the day of the start; and three minutes more than
  // the ten that passed.
  const cases: [ActivityRequest, string][] = [
    [activity('2026-03-10T10:00', '2026-03-10T10:00', { durationMinutes: 1 }), 'endedAt'],
    [activity('2026-03-10T11:00', '2026-03-10T12:01:01'), 'endedAt'],
    [activity('2026-03-08T10:00', '2026-03-09T10:01', { source: 0 }), 'endedAt'],
    [activity('2026-03-10T22:00', '2026-03-10T23:30', { source: 0 }), 'endedAt'],
    [activity('2026-03-09T10:00', '2026-03-09T10:30', { date: '2026-03-10' }), 'date'],
    [activity('2026-03-10T10:00', '2026-03-10T10:10', { durationMinutes: 13 }), 'durationMinutes'],
  ];
  for (const [body, field] of cases) {
    expect(await sara.post('/study/activities', body)).toMatchObject({ status: 422, errors: [{ field }] });
  }
  // The refused entries that lie on this day must have left nothing behind in its totals.
  expect(await sara.get('/study/stats/today')).toMatchObject({ data: { todaySeconds: 0, totalSessions: 0 } });
});

test('calls it a bad request when a value is one that the database cannot hold', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // PostgreSQL text cannot contain a NUL character, and its dates have no year 0000. Both errors
  // come from the value sent, so the reply has to be a 400 and not a server error.
  const note = activity('2026-03-10T10:00', '2026-03-10T10:30', { notes: 'فصل\0دو' });
  expect(await sara.post('/study/activities', note)).toMatchObject({ status: 400, success: false });
  expect(await sara.get('/study/activities?date=0000-01-01')).toMatchObject({ status: 400 });
});

test('takes what the clock of the app makes of a stretch', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // An end one millisecond before midnight still makes 30 minutes, half a minute may count as 1,
  // and an end 59 seconds ahead of the server passes as a difference between clocks.
  for (const body of [
    activity('2026-03-09T23:30', '2026-03-09T23:59:59.999'),
    activity('2026-03-10T00:00', '2026-03-10T00:00:30', { durationMinutes: 1 }),
    activity('2026-03-10T11:30', '2026-03-10T12:00:59'),
  ]) {
    expect(await sara.post('/study/activities', body)).toMatchObject({ status: 200 });
  }
});

test('replaces an entry as a whole but for its source, and leaves those of others alone', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const [sara, ali] = [await signUp(), await signUp()];
  const first = activity('2026-03-10T10:00', '2026-03-10T10:30', { notes: 'فصل دو', subjectName: 'فیزیک' });
  const { data } = await sara.post<{ id: string }>('/study/activities', first);
  const path = `/study/activities/${data?.id}`;
  // It has another day, another subject, no notes and no source, so the list further down shows
  // which fields are replaced and which one stays.
  const second = activity('2026-03-09T10:10', '2026-03-09T10:40', { subjectName: 'شیمی', source: undefined });

  expect(await ali.put(path, second)).toMatchObject({ status: 404 });
  // The reply is not checked here. That the entry survived is shown by its owner's edit, which
  // still finds it.
  await ali.delete(path);
  expect(await sara.put(path, second)).toMatchObject({ status: 200 });
  expect(await sara.get('/study/activities?date=2026-03-10')).toMatchObject({ data: [] });
  const { data: moved } = await sara.get<Activity[]>('/study/activities?date=2026-03-09');
  // The notes are gone, because the new body has none, while the source is still the 1 of the
  // first request.
  expect(moved).toEqual([{ ...second, id: data?.id, source: 1 }]);
  // Nothing was studied today any more, but the entry moved to yesterday still holds a streak of
  // 1.
  expect(await sara.get('/study/stats/today')).toMatchObject({ data: { todaySeconds: 0, streak: 1 } });

  await sara.delete(path);
  // Deleting what is already gone succeeds, so a client can repeat the request if it missed the
  // reply.
  expect(await sara.delete(path)).toMatchObject({ status: 200 });
  expect(await sara.get('/gamification/progress')).toMatchObject({ data: { totalXp: 0, streak: 0 } });
});

test('an entry by hand over midnight is one for each day, stored together or not at all', async () => {
  const { signUp } = await startServerAt('2026-03-11T12:00');
  const sara = await signUp();
  const [key, path] = [randomUUID(), '/study/activities'];
  const over = (end: string) => activity('2026-03-10T23:00', end, { notes: 'فصل دو', source: undefined });
  const entries = async () => {
    const days = ['2026-03-10', '2026-03-11'].map(date => sara.get<Activity[]>(`${path}?date=${date}`));
    return (await Promise.all(days)).flatMap(({ data }) =>
      data!.map(each => [each.durationMinutes, each.notes]),
    );
  };
  const { data: other } = await sara.post<{ id: string }>(
    path,
    activity('2026-03-11T00:50', '2026-03-11T01:10'),
  );
  // Only 00:50 to 01:00 is taken, but an entry by hand is not cut to fit. The free hour before
  // midnight must not be stored either, so the list holds just the other 20 minutes.
  expect(await sara.post(path, over('2026-03-11T01:00'), key)).toMatchObject({ status: 409 });
  expect(await entries()).toEqual([[20, undefined]]);
  await sara.delete(`${path}/${other?.id}`);
  const both = (minutes: number) => [
    [60, 'فصل دو'],
    [minutes, undefined],
  ];
  // Sent twice with one key, it must still make one part for each day: 23:00 to midnight and
  // midnight to 01:00.
  for (let times = 0; times < 2; times++) await sara.post(path, over('2026-03-11T01:00'), key);
  expect(await entries()).toEqual(both(60));
  // Editing the first part rewrites the second as well: the new end of 00:30 turns its 60 minutes
  // into 30. The second round shows that a repeated edit adds no further part.
  for (let times = 0; times < 2; times++) await sara.put(`${path}/${key}`, over('2026-03-11T00:30'));
  expect(await entries()).toEqual(both(30));
  // Unlike the pieces of a timer, the parts of an entry by hand are deleted one by one. The part
  // after midnight stays until its own id is used.
  await sara.delete(`${path}/${key}`);
  expect(await entries()).toEqual([[30, undefined]]);
  const { data: [next] = [] } = (await sara.get(`${path}?date=2026-03-11`)) as { data?: Activity[] };
  expect(await sara.delete(`${path}/${next?.id}`)).toMatchObject({ status: 200 });
  expect(await entries()).toEqual([]);
});

test('an entry that was moved away from midnight stays when the one before it is edited', async () => {
  const { signUp } = await startServerAt('2026-03-11T12:00');
  const sara = await signUp();
  const entry = (start: string, end: string) => activity(start, end, { source: undefined });
  const list = async () => (await sara.get<Activity[]>('/study/activities?date=2026-03-11')).data!;
  const evening = entry('2026-03-10T23:00', '2026-03-11T00:30');
  const { data } = await sara.post<{ id: string }>('/study/activities', evening);
  const [night] = await list();
  // The part after midnight now starts at 10:00, so it no longer continues the evening entry and
  // must be treated as an entry of its own.
  await sara.put(`/study/activities/${night!.id}`, entry('2026-03-11T10:00', '2026-03-11T10:45'));
  // The edit needs a part from midnight to 00:30 again and makes a new one of 30 minutes. The
  // second round must replace that one, and neither round may touch the 45 minutes at 10:00.
  for (let times = 0; times < 2; times++) await sara.put(`/study/activities/${data!.id}`, evening);
  expect((await list()).map(({ durationMinutes }) => durationMinutes)).toEqual([30, 45]);
});

test('ends a session by the time its device knows, once', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T10:00');
  const sara = await signUp();
  const start = () => sara.post<StudySession>('/study/sessions/start', { subjectName: 'ریاضی' });
  const end = (session: StudySession | null, body: object) =>
    sara.put<StudySession>(`/study/sessions/${session?.id}/end`, body);

  // This session gets no end for now, as if its device had failed. The one started at 11:00 is
  // then the active one, since the latest comes first.
  const { data: crashed } = await start();
  clock.time = '2026-03-10T11:00';
  const { data: current } = await start();
  const { data: today } = await sara.get<TodayStats>('/study/stats/today');
  expect(today).toMatchObject({ todaySeconds: 0, activeSession: { id: current?.id, subjectName: 'ریاضی' } });

  clock.time = '2026-03-10T12:00';
  // Three ends at the same moment must all give the same result. The claimed 99,999 seconds are
  // held to the 3600 that passed on the server between 11:00 and 12:00.
  const ends = [1, 2, 3].map(() => end(current, { activeSeconds: 99_999 }));
  for (const reply of await Promise.all(ends)) {
    expect(reply).toMatchObject({ data: { durationSeconds: 3600, xpEarned: 60 } });
  }
  clock.time = '2026-03-12T12:00';
  // Two days have passed, but the device knows of only 600.9 seconds. The lower number counts, cut
  // down to whole seconds, for 10 XP.
  expect(await end(crashed, { activeSeconds: 600.9 })).toMatchObject({
    data: { durationSeconds: 600, xpEarned: 10 },
  });

  const { data: page } = await sara.get<StudySessionPage>('/study/sessions?page=1&pageSize=20');
  expect(page?.items.map(({ id }) => id)).toEqual([current?.id, crashed?.id]);
  // The first session now covers 10:00 to 10:10 and the second 11:00 to 12:00. They do not
  // overlap, so 10 + 60 = 70.
  expect(await sara.get('/gamification/progress')).toMatchObject({
    data: { totalXp: 70, totalStudyMinutes: 70 },
  });
  expect(await sara.get('/study/activities?date=2026-03-10')).toMatchObject({ data: [] });
});

test('a session whose start was not answered is there once, however much later it is tried again', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T20:00');
  const sara = await signUp();
  const key = randomUUID();
  const start = async (secondsBefore: number) =>
    (await sara.post<StudySession>('/study/sessions/start', { secondsBefore }, key)).data;
  const first = await start(0);
  clock.time = '2026-03-10T20:01';
  // The retry comes a minute later and says that the start lay 60 seconds back, which is 20:00
  // again. The whole reply has to equal the first, including the id.
  expect(await start(60)).toEqual(first);
});

test('does not take up a session that was forgotten, and counts a day of it at most', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T20:00');
  const sara = await signUp();
  const { data: session } = await sara.post<StudySession>('/study/sessions/start', {});
  const active = async () => (await sara.get<TodayStats>('/study/stats/today')).data?.activeSession;
  // A session is offered for less than twelve hours: at 11:59 after its start it still is, at
  // exactly 12:00 no longer.
  clock.time = '2026-03-11T07:59';
  expect(await active()).toMatchObject({ id: session?.id });
  clock.time = '2026-03-11T08:00';
  expect(await active()).toBeNull();
  clock.time = '2026-03-15T08:00';
  // Four and a half days after the start, the duration stops at 24 hours. XP stops earlier, at 16
  // hours: 16 * 60 = 960.
  expect(await sara.put(`/study/sessions/${session?.id}/end`, {})).toMatchObject({
    data: { durationSeconds: 86_400, xpEarned: 960 },
  });
});

test('tells a session in a room from one that any page may go on with, which comes first', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T10:00');
  const sara = await signUp();
  const room = { title: 'ریاضی', capacity: 10, isPublic: true, voiceEnabled: false, pttEnabled: false };
  const { data: opened } = await sara.post<{ id: string }>('/rooms', room);
  const active = async () => (await sara.get<TodayStats>('/study/stats/today')).data?.activeSession;
  const { data: own } = await sara.post<StudySession>('/study/sessions/start', {});
  clock.time = '2026-03-10T10:10';
  const { data: inRoom } = await sara.post<StudySession>('/study/sessions/start', { roomId: opened?.id });
  // The session in the room began ten minutes later, yet the one outside comes first. Only when
  // that has ended is the one in the room reported.
  expect(await active()).toMatchObject({ id: own?.id, isInRoom: false });
  await sara.put(`/study/sessions/${own?.id}/end`, {});
  expect(await active()).toMatchObject({ id: inRoom?.id, isInRoom: true });
});

test('counts time that was logged in two ways once, and splits it at midnight', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T23:00');
  const sara = await signUp();
  const { data: session } = await sara.post<StudySession>('/study/sessions/start', {});
  clock.time = '2026-03-11T01:00';
  // With the session from 23:00 to 01:00, the timed entry adds nothing new, and the one with
  // source 0 adds only 22:50 to 23:00. The tenth therefore has 10 + 60 = 70 minutes and the
  // eleventh 60.
  await sara.post('/study/activities', activity('2026-03-10T23:10', '2026-03-10T23:35'));
  await sara.post('/study/activities', activity('2026-03-10T22:50', '2026-03-10T23:10', { source: 0 }));
  await sara.put(`/study/sessions/${session?.id}/end`, {});

  const minutesOn = async (day: number) => {
    // The month is asked for in Gregorian numbers, but the days in the reply are numbered by the
    // Persian calendar: 10 March 2026 is 19 Esfand.
    const { data } = await sara.get<StudyCalendarMonth>('/study/calendar?year=2026&month=3');
    return data?.days.find(entry => entry.day === day)?.totalMinutes;
  };
  expect([await minutesOn(19), await minutesOn(20)]).toEqual([70, 60]); // of Esfand
  expect(await sara.get('/analytics/heatmap?from=2026-03-10&to=2026-03-11')).toMatchObject({
    data: [
      { date: '2026-03-10', minutes: 70, systemMinutes: 60, manualMinutes: 10 },
      { date: '2026-03-11', minutes: 60, systemMinutes: 60, manualMinutes: 0 },
    ],
  });
  // XP comes only from the 120 minutes that were timed, while the total also has the 10 that were
  // logged with source 0.
  expect(await sara.get('/gamification/progress')).toMatchObject({
    data: { totalXp: 120, totalStudyMinutes: 130, streak: 2, level: 3, levelProgress: 0, xpToNextLevel: 120 },
  });
});

test('holds a streak through the day after it, and begins weeks on Saturday', async () => {
  const { signUp, clock } = await startServerAt('2026-03-14T10:00'); // a Saturday
  const sara = await signUp();
  // The tenth is left out, so the streak on the fourteenth is 4 and not 6. Source 0 earns no XP,
  // but it does count for streaks and minutes.
  for (const day of ['09', '11', '12', '13', '14']) {
    await sara.post(
      '/study/activities',
      activity(`2026-03-${day}T08:00`, `2026-03-${day}T09:00`, { source: 0 }),
    );
  }
  const stats = async () => (await sara.get<TodayStats>('/study/stats/today')).data;
  expect(await stats()).toMatchObject({ streak: 4, todaySeconds: 3600, weekSeconds: 3600, todayXp: 0 });
  // The last minute of a day without study still keeps the streak; a minute later a whole day has
  // been missed and it is 0. The week, begun on the fourteenth, keeps its hour.
  clock.time = '2026-03-15T23:59';
  expect(await stats()).toMatchObject({ streak: 4, todaySeconds: 0, weekSeconds: 3600, totalSessions: 0 });
  clock.time = '2026-03-16T00:00';
  expect(await stats()).toMatchObject({ streak: 0, weekSeconds: 3600 });

  const { data: month } = await sara.get<StudyCalendarMonth>('/study/calendar?year=2026&month=3');
  expect(month?.todayDay).toBe(25); // of Esfand
  // The list of days ends with today: the 13th and 14th have an hour each, the 15th and 16th none.
  expect(month?.days.slice(-4).map(({ totalMinutes }) => totalMinutes)).toEqual([60, 60, 0, 0]);
});

test('offers the subjects of the app, and on demand those a student has added', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // One name is among the app's own subjects and must not be listed again. The other is also a
  // property that plain JavaScript objects inherit, so a careless lookup by name would find
  // something for it.
  for (const [i, subjectName] of ['فیزیک', 'constructor'].entries()) {
    await sara.post(
      '/study/activities',
      activity(`2026-03-10T0${i}:00`, `2026-03-10T0${i}:10`, { subjectName }),
    );
  }
  const { data: offered } = await sara.get<Subject[]>('/content/subjects?systemOnly=true');
  const { data: all } = await sara.get<Subject[]>('/content/subjects?systemOnly=false');
  expect(offered?.every(({ color }) => /^#[0-9a-f]{6}$/.test(color))).toBe(true);
  expect(all?.slice(offered?.length)).toMatchObject([{ name: 'constructor', category: 'دلخواه' }]);
});

test('gives no XP for time in which nobody can have studied, and stores the study all the same', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T00:30');
  // Signs up a new student for each list, so that the results do not add up or overlap from one
  // case to the next.
  const progressAfter = async (bodies: ActivityRequest[]) => {
    const student = await signUp();
    for (const body of bodies) {
      expect(await student.post('/study/activities', body)).toMatchObject({ status: 200 });
    }
    const { data } = await student.get<{ totalXp: number; totalStudyMinutes: number }>(
      '/gamification/progress',
    );
    return [data?.totalXp, data?.totalStudyMinutes];
  };
  const two = (digits: number) => String(digits).padStart(2, '0');
  // The i-th half minute after midnight: 5 gives 00:02:30, and 60 gives 00:30:00, the end of the
  // last entry and the present time of the server.
  const half = (i: number) => `2026-03-10T00:${two(Math.floor(i / 2))}:${i % 2 ? '30' : '00'}`;

  // 60 half minutes that count as one each make no hour of half an hour.
  const halves = Array.from({ length: 60 }, (_, i) => activity(half(i), half(i + 1), { durationMinutes: 1 }));
  expect(await progressAfter(halves)).toEqual([30, 30]);
  // Twenty entries of one millisecond claim two minutes each. They cover practically no time, so
  // neither minutes nor XP may come of them.
  const instants = Array.from({ length: 20 }, (_, i) =>
    activity(`2026-03-09T10:${two(i)}:00.000`, `2026-03-09T10:${two(i)}:00.001`, { durationMinutes: 2 }),
  );
  expect(await progressAfter(instants)).toEqual([0, 0]);

  clock.time = '2026-03-10T12:00';
  expect(await progressAfter([activity('1990-03-10T10:00', '1990-03-10T20:00')])).toEqual([0, 600]);
  // The end decides whether study is too old for XP. Here it lies seven days and a minute back and
  // earns nothing; in the next case it lies exactly seven days back, and all 59 minutes earn,
  // although the start is older.
  expect(await progressAfter([activity('2026-03-03T11:00', '2026-03-03T11:59')])).toEqual([0, 59]);
  expect(await progressAfter([activity('2026-03-03T11:01', '2026-03-03T12:00')])).toEqual([59, 59]);
});

test('bounds what earns XP in a day and without a rest, and leaves the minutes alone', async () => {
  const { signUp, clock } = await startServerAt('2026-03-10T23:59');
  const progressOf = async (bodies: ActivityRequest[]) => {
    const student = await signUp();
    for (const body of bodies) {
      expect(await student.post('/study/activities', body)).toMatchObject({ status: 200 });
    }
    const { data } = await student.get<{ totalXp: number; totalStudyMinutes: number }>(
      '/gamification/progress',
    );
    return [data?.totalXp, data?.totalStudyMinutes];
  };
  const days = ['04', '05', '06', '07', '08', '09'].map(day => `2026-03-${day}`);
  // Six full days without a break count as one long stretch and earn 16 hours of XP in all, not 16
  // for each day. The minutes stay complete at 6 * 1440, and the order in which the days arrive
  // must not matter.
  const endless = days.map(day => activity(`${day}T00:00`, `${day}T23:59:59.999`));
  expect(await progressOf(endless)).toEqual([16 * 60, 6 * 1440]);
  expect(await progressOf([...endless].reverse())).toEqual([16 * 60, 6 * 1440]);
  // 14.5 hours a day are 870 minutes, with a rest of 9.5 hours each night. That is enough for the
  // next day to earn in full again.
  const hard = days.map(day => activity(`${day}T08:00`, `${day}T22:30`));
  expect(await progressOf(hard)).toEqual([6 * 870, 6 * 870]);

  clock.time = '2026-03-10T22:00'; // and one who forgets to end a session
  const omid = await signUp();
  const { data: session } = await omid.post<StudySession>('/study/sessions/start', {});
  clock.time = '2026-03-11T21:00';
  // The session lasts 23 hours, or 1380 minutes, and crosses midnight. The new day brings no new
  // allowance, so XP stays at 960.
  expect(await omid.put(`/study/sessions/${session?.id}/end`, {})).toMatchObject({ data: { xpEarned: 960 } });
});

// The last two columns are the XP of the student without a session and the minutes of the one with
// it. An edited entry earns only where it still overlaps its first stretch of 10:00 to 10:30:
// moved to 10:20 to 10:50, that is 10 minutes.
test.each([
  ['longer', '2026-03-10T10:00', '2026-03-10T12:00', 30, 120],
  ['moved by a part', '2026-03-10T10:20', '2026-03-10T10:50', 10, 50],
  ['moved to another week', '2026-03-06T10:00', '2026-03-06T10:30', 0, 60],
  ['shorter', '2026-03-10T10:00', '2026-03-10T10:10', 10, 30],
])('an edit never adds XP: %s', async (_, start, end, xp, minutes) => {
  const { signUp, clock } = await startServerAt('2026-03-10T10:00');
  const [sara, omid] = [await signUp(), await signUp()];
  // Omid's study was timed by the server too, and must not count twice when the activity goes elsewhere.
  const { data: session } = await omid.post<StudySession>('/study/sessions/start', {});
  clock.time = '2026-03-10T10:30';
  await omid.put(`/study/sessions/${session?.id}/end`, {});
  clock.time = '2026-03-10T13:00';
  for (const student of [sara, omid]) {
    const first = activity('2026-03-10T10:00', '2026-03-10T10:30');
    const { data } = await student.post<{ id: string }>('/study/activities', first);
    await student.put(`/study/activities/${data?.id}`, activity(start, end));
  }
  expect(await sara.get('/gamification/progress')).toMatchObject({ data: { totalXp: xp } });
  // The session from 10:00 to 10:30 keeps its 30 XP whatever becomes of the activity. The minutes
  // are the union of both: 10:00 to 10:50 gives 50, and a stretch in another week gives 30 + 30.
  expect(await omid.get('/gamification/progress')).toMatchObject({
    data: { totalXp: 30, totalStudyMinutes: minutes },
  });
});

test('counts no more time than entries cover, but for what was rounded', async () => {
  const { signUp } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // Starting at 10 keeps both minutes at two digits, as the time format needs, without padding.
  for (let minute = 10; minute < 50; minute += 2) {
    const more = { durationMinutes: 4 };
    await sara.post(
      '/study/activities',
      activity(`2026-03-10T10:${minute}`, `2026-03-10T10:${minute + 2}`, more),
    );
  }
  const { data } = await sara.get<TodayStats>('/study/stats/today');
  // Twenty entries of two minutes claim four each, 80 in all, but cover 40. Beyond these, only 15
  // minutes are granted for rounding.
  expect(data?.todaySeconds).toBe(60 * (40 + 15));
});

test('takes so many entries of a day that they are counted quickly', async () => {
  const { signUp, sql } = await startServerAt('2026-03-10T12:00');
  const sara = await signUp();
  // Written straight to the table, which spares 499 requests: one entry begins at each second from
  // 01:00:00 to 01:08:18, both included.
  await sql`
    insert into study.activities (user_id, activity_type, date, started_at, ended_at, duration_minutes, source)
    select ${sara.id}, 'learning', '2026-03-10', since, since + interval '1 s', 1, 0
    from generate_series(${tehran('2026-03-10T01:00')}::timestamptz, ${tehran('2026-03-10T01:08:18')}, '1 s') since`;
  const add = (start: string, end: string) => sara.post('/study/activities', activity(start, end));
  // This is the 500th entry of the day and still fits; the next is refused. The limit holds for a
  // single day, so the day before still takes one.
  expect(await add('2026-03-10T10:00', '2026-03-10T10:25')).toMatchObject({ status: 200 });
  const full = { status: 409, errorCode: 'Study.DayFull' };
  expect(await add('2026-03-10T10:25', '2026-03-10T10:50')).toMatchObject(full);
  expect(await add('2026-03-09T10:25', '2026-03-09T10:50')).toMatchObject({ status: 200 });
});
