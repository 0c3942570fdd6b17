/*
 * Plays battles and rankings through the API of a real server with a database, on a clock that the
 * tests set by hand. `start` wraps that server with helpers to study, list battles and read
 * notifications. Background jobs run when a test calls `runDueJobs`, so the usual order is to move
 * the clock, study or answer, run the jobs and then look at the result.
 */
import { expect, test } from 'vitest';
import type { Challenge, ChallengeProgress, LeaderboardWindow } from '#contract/arena';
import type { NotificationItem } from '#contract/notifications';
import type { InviteCardData } from '#contract/referral';
import { createDatabase, startServer } from '../test/server';

/**
 * This is 11:30 in Tehran, far enough from midnight that what the tests study just before it falls
 * on the same day.
 */
const START = new Date('2026-04-20T08:00:00Z');
const HOUR = 3_600_000;

/**
 * The server asks for the time through a closure, so setting `clock.now` changes it for later
 * requests. Servers started with the same name share a database, but each has its own clock.
 */
async function start(name?: string) {
  const clock = { now: START };
  const database = await startServer(name, () => clock.now);
  type Student = Awaited<ReturnType<typeof database.signUp>>;
  return {
    ...database,
    clock,
    /** By the timer, ending now. */
    async study(student: Student, minutes: number) {
      const from = new Date(clock.now.getTime() - minutes * 60_000);
      // The date is that of the beginning, in Tehran, 3.5 hours ahead of UTC: a start at 20:40 UTC
      // belongs to the next day, at 00:10.
      const day = new Date(from.getTime() + 3.5 * HOUR).toISOString().slice(0, 10);
      const entry = { activityType: 'learning', durationMinutes: minutes, date: day, source: 1 };
      const reply = await student.post('/study/activities', {
        ...entry,
        startedAt: from,
        endedAt: clock.now,
      });
      // A refused entry fails here, and not later as a score that is hard to explain.
      expect(reply.success).toBe(true);
    },
    battles: async (student: Student) => (await student.get<Challenge[]>('/challenges/mine')).data!,
    // One line for each notification about battles or ranks, the newest first. Those of other
    // kinds are left out, so they can't disturb the comparisons.
    told: async (student: Student) =>
      (await student.get<NotificationItem[]>('/notifications'))
        .data!.filter(({ type }) => /^(challenge|leaderboard)/.test(type))
        .map(({ type, title, body }) => `${type}: ${title} | ${body}`),
  };
}

/**
 * The name is the same whoever is invited, which does no harm: `challenge` takes just the id and
 * the duration.
 */
const invitation = (challengedUserId: string, durationDays = 3) => ({
  challengedUserId,
  challengedUsername: 'رضا کریمی',
  durationDays,
});

test('a battle counts what is studied between the answer and its end, and ends on time by itself', async () => {
  const { signUp, clock, study, battles, told, runDueJobs } = await start();
  const [sara, reza, omid] = [await signUp('سارا'), await signUp('رضا'), await signUp('امید')];
  // Before the battle, so these 50 minutes must not appear in any score below.
  await study(reza, 50);
  expect(await sara.post('/challenges', invitation(reza.id))).toMatchObject({ success: true });
  expect(await battles(reza)).toMatchObject([
    { status: 'pending', isMe: false, challengerFirstName: 'سارا' },
  ]);
  const [{ id }] = (await battles(sara)) as [Challenge];
  const answer = (student: typeof sara, accept: boolean) =>
    student.put(`/challenges/${id}/respond`, { accept });
  // Neither the challenger nor a stranger can answer, and both are told that there is no such
  // battle.
  expect((await answer(sara, true)).status).toBe(404);
  expect((await answer(omid, true)).status).toBe(404);

  clock.now = new Date(START.getTime() + HOUR);
  expect(await answer(reza, true)).toMatchObject({ success: true });
  expect(await answer(reza, true)).toMatchObject({ success: true }); // the first answer was lost
  expect((await answer(reza, false)).status).toBe(409);
  clock.now = new Date(START.getTime() + 1.25 * HOUR);
  // Reported 15 minutes after the start, this reaches from 15 minutes before it to now, so 15 of
  // the 30 minutes count.
  await study(reza, 30); // half of it before the battle
  clock.now = new Date(START.getTime() + 3 * HOUR);
  await study(sara, 40);
  const progress = async () => (await omid.get(`/challenges/${id}/progress`)).status;
  expect(await progress()).toBe(404);
  expect((await reza.get<ChallengeProgress>(`/challenges/${id}/progress`)).data).toEqual({
    challengerXp: 40,
    challengedXp: 15,
  });

  // Accepted one hour after `START`, for three days: 1 + 72 = 73 hours.
  const end = START.getTime() + 73 * HOUR;
  clock.now = new Date(end + 0.5 * HOUR);
  await runDueJobs(); // the timer of somebody who was studying at the end may still run
  // The job is due a full hour after the end, so half an hour after it the battle is still open.
  expect((await battles(sara))[0]).toMatchObject({ status: 'active', endAt: new Date(end).toISOString() });
  // Studied from 20 minutes before the end to 30 after it. That makes 15 + 20 = 35 for `reza`,
  // against 40 for `sara`.
  await study(reza, 50); // the first 20 of them before the end
  clock.now = new Date(end + HOUR);
  await runDueJobs();
  clock.now = new Date(end + 2 * HOUR);
  // This lies wholly after the end, and the battle is settled by now. Another run of the jobs must
  // leave the result at 40 to 35.
  await study(reza, 60);
  await runDueJobs();
  expect((await battles(reza))[0]).toMatchObject({ status: 'completed', winnerId: sara.id });
  expect(await told(sara)).toEqual([
    'challenge.finished: نبرد را بردی! | ۴۰ امتیاز در برابر ۳۵ امتیاز',
    'challenge.accepted: رضا دعوتت را قبول کرد | نبرد شروع شد. از همین حالا مطالعه‌ات حساب می‌شود.',
  ]);
  expect((await told(reza)).map(text => text.split(':')[0])).toEqual([
    'challenge.finished',
    'challenge.invite',
  ]);
});

test('a battle ends once, through a restart and with two processes', async () => {
  const name = await createDatabase();
  const [first, second] = [await start(name), await start(name)];
  const [sara, reza] = [await first.signUp('سارا'), await first.signUp('رضا')];
  await sara.post('/challenges', invitation(reza.id));
  const [{ id }] = (await first.battles(sara)) as [Challenge];
  await reza.put(`/challenges/${id}/respond`, { accept: true });
  // The server that took the answer is gone, so the job that ends the battle has to come from the
  // database.
  await first.close();
  const third = await start(name);
  // Accepted at `START`, the battle ends after 72 hours and its job is due after 73. At 74 both
  // processes find it due at the same time.
  second.clock.now = third.clock.now = new Date(START.getTime() + 74 * HOUR);
  await Promise.all([second.runDueJobs(), third.runDueJobs()]);
  // A second round shows that the job doesn't come back. A battle settled twice would leave two
  // notifications, and the list below allows one.
  await Promise.all([second.runDueJobs(), third.runDueJobs()]);
  for (const student of [second.on(sara), third.on(reza)]) {
    expect((await third.battles(student))[0]).toMatchObject({ status: 'completed', winnerId: null });
    const finished = (await third.told(student)).filter(text => text.startsWith('challenge.finished'));
    expect(finished).toEqual(['challenge.finished: نبرد مساوی شد | ۰ امتیاز در برابر ۰ امتیاز']);
  }
});

test('20 invitations without an answer are enough for a day, and not for ever', async () => {
  const { signUp, clock } = await start();
  const sara = await signUp('سارا');
  // Invites somebody new at each call, because a second invitation to the same student would get
  // 409 for another reason.
  const invite = async () => (await sara.post('/challenges', invitation((await signUp()).id))).status;
  for (let sent = 0; sent < 20; sent++) expect(await invite()).toBe(200);
  expect(await invite()).toBe(409);
  // The 20 invitations still wait, but those older than a day no longer count towards the limit.
  clock.now = new Date(START.getTime() + 25 * HOUR);
  expect(await invite()).toBe(200);
});

test('refuses battles that make no sense, and a second one between the same two', async () => {
  const { signUp, battles, told } = await start();
  const [sara, reza] = [await signUp('سارا'), await signUp('رضا')];
  const status = async (student: typeof sara, body: object) =>
    (await student.post('/challenges', body)).status;
  expect(await status(sara, invitation(sara.id))).toBe(400);
  expect(await status(sara, invitation(reza.id, 5))).toBe(400);
  // A well-formed id that belongs to nobody.
  expect(await status(sara, invitation('6b0b5a3e-5f0e-4f3e-9a55-1f8f1b1f0a11'))).toBe(404);
  expect(await status(sara, invitation(reza.id))).toBe(200);
  // An open invitation blocks the pair in both directions.
  expect(await status(reza, invitation(sara.id))).toBe(409);
  const [{ id }] = (await battles(reza)) as [Challenge];
  await reza.put(`/challenges/${id}/respond`, { accept: false });
  // The list holds running, waiting and completed battles, so a declined one vanishes from it.
  expect(await battles(sara)).toEqual([]);
  expect(await told(sara)).toEqual(['challenge.declined: رضا دعوت نبرد را رد کرد | ']);
  // Once declined, the battle no longer stands in the way of a new one between the two.
  expect(await status(reza, invitation(sara.id))).toBe(200);
});

test('the board shows the first and those around the viewer once, and nobody who hides their figures', async () => {
  const { signUp, sql, study } = await start();
  const students: Awaited<ReturnType<typeof signUp>>[] = [];
  for (let place = 1; place <= 10; place++) {
    const student = await signUp(`نفر${place}`);
    await student.put('/identity/profile/privacy', {
      ...{ showActivity: true, showTimeline: true, showBadges: true },
      isPublic: place !== 1,
      showStats: place !== 4,
    });
    // From 100 minutes for the first down to 10 for the tenth, so the place in the array settles
    // the order.
    await study(student, 110 - 10 * place);
    students.push(student);
  }
  const look = async (student: (typeof students)[0], period = 'all') => {
    const path = `/leaderboard/users/window?period=${period}&metric=xp&top=3&above=3&below=1`;
    const { top, around, myRank } = (await student.get<LeaderboardWindow>(path)).data!;
    // Cuts off the three letters before the number: `4 6` means that the sixth student has rank 4.
    const shown = [...top, ...around].map(({ rank, firstName }) => `${rank} ${firstName.slice(3)}`);
    expect(top).toHaveLength(3);
    return { shown: shown.join(', '), myRank };
  };
  // The first has a private account, the fourth hides the figures. They see themselves where they would be.
  expect(await look(students[1]!)).toEqual({ shown: '1 2, 2 3, 3 5', myRank: 1 });
  // Without the first and the fourth, the seventh student has rank 5. The three above have ranks 2
  // to 4, of which 2 and 3 are in the top already and are not repeated.
  expect(await look(students[6]!, 'week')).toEqual({ shown: '1 2, 2 3, 3 5, 4 6, 5 7, 6 8', myRank: 5 });
  expect(await look(students[0]!, 'month')).toEqual({ shown: '1 1, 2 2, 3 3', myRank: 1 });
  // The viewer is within the top three, so no neighbour is added: the fifth student is missing
  // below.
  expect(await look(students[3]!)).toEqual({ shown: '1 2, 2 3, 3 4', myRank: 3 });
  await sql`update identity.users set show_stats = false where id = ${students[8]!.id}`;
  expect(await look(students[8]!)).toEqual({ shown: '1 2, 2 3, 3 5, 4 6, 5 7, 6 8, 7 9, 8 10', myRank: 7 });
  // The ninth has just hidden their figures, so the tenth moves up from rank 8 to 7.
  expect(await look(students[9]!)).toEqual({ shown: '1 2, 2 3, 3 5, 4 6, 5 7, 6 8, 7 10', myRank: 7 });
  // Who has studied nothing has rank 0 and sees the top alone.
  expect(await look(await signUp())).toEqual({ shown: '1 2, 2 3, 3 5', myRank: 0 });
  const { data: card } = await students[4]!.get<InviteCardData>('/referral/card-data?rank=true');
  expect(card).toMatchObject({ rank: '۳' });
});

test('tells in the evening who has moved in the week, once', async () => {
  const { signUp, sql, clock, study, told, runDueJobs } = await start();
  const [sara, reza, omid] = [await signUp('سارا'), await signUp('رضا'), await signUp('امید')];
  await sql`update identity.users set show_stats = false where id = ${omid.id}`;
  await study(sara, 20);
  await study(reza, 10);
  await study(omid, 25);
  clock.now = new Date('2026-04-20T16:00:00Z');
  await runDueJobs();
  // It is 19:30 in Tehran, but on the first evening there is no earlier rank to compare with.
  expect(await told(sara)).toEqual([]);
  clock.now = new Date('2026-04-21T10:00:00Z');
  // `reza` now has 40 minutes, ahead of `omid` with 25 and `sara` with 20. `omid` hides the
  // figures, so `sara` is second and not third, while `omid` is ranked as if visible: first
  // yesterday, second now.
  await study(reza, 30);
  clock.now = new Date('2026-04-21T16:00:00Z');
  await runDueJobs();
  // The second run on the same evening must not tell anybody again.
  await runDueJobs();
  expect(await told(sara)).toEqual(['leaderboard.rank: رتبه‌ات در این هفته ۲ شد | ۱ پله پایین‌تر از دیروز']);
  expect(await told(reza)).toEqual(['leaderboard.rank: رتبه‌ات در این هفته ۱ شد | ۱ پله بالاتر از دیروز']);
  expect(await told(omid)).toEqual(['leaderboard.rank: رتبه‌ات در این هفته ۲ شد | ۱ پله پایین‌تر از دیروز']);
});
