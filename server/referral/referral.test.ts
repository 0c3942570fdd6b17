/*
 * Plays whole referral stories over HTTP against a started server: sign-up, redemption, study,
 * then the summary, invitee list, XP and card that result. The helpers read and write through the
 * same routes as a student would. Three tests hold the time still with `clock`; the one that fills
 * a code keeps the server's default time and writes most invites straight into the table.
 */
import { expect, test } from 'vitest';
import type { InviteCardData, ReferralSummary } from '#contract/referral';
import { ReferralChannel } from '#contract/rules/referral-channel';
import { startServer } from '../test/server';

type Student = Awaited<ReturnType<Awaited<ReturnType<typeof startServer>>['signUp']>>;

const summaryOf = async (student: Student) => (await student.get<ReferralSummary>('/referral/me')).data!;
const xpOf = async (student: Student) =>
  (await student.get<{ totalXp: number }>('/gamification/progress')).data!.totalXp;
/**
 * Source 1 counts as study by timer here and 0 does not. The duration is fixed, so callers pass
 * times half an hour apart.
 */
const study = (student: Student, startedAt: string, endedAt: string, source = 1) =>
  student.post('/study/activities', {
    activityType: 'learning',
    durationMinutes: 30,
    date: '2026-03-10',
    startedAt: `2026-03-10T${startedAt}:00Z`,
    endedAt: `2026-03-10T${endedAt}:00Z`,
    source,
  });

/**
 * Later than the end of each session in these tests, the last of which is 10:30, so none lies in
 * the future.
 */
const clock = () => new Date('2026-03-10T14:00Z');

test('an invite becomes active with the first study by timer, and pays once', async () => {
  const { signUp, send } = await startServer(undefined, clock);
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const { code, link, remainingInvites } = await summaryOf(sara);
  expect(code).toMatch(/^[A-Z0-9]{6}$/);
  expect(link).toBe(`http://localhost/i/${code}`);
  // Codes are made in upper case and the answer must show that form, even when asked for in lower
  // case.
  expect(await send('GET', `/referral/code/${code.toLowerCase()}`)).toMatchObject({
    data: { code, inviterFirstName: 'سارا' },
  });

  const redemption = await omid.post('/referral/redeem', { code: ` ${code.toLowerCase()} `, channel: 2 });
  expect(redemption).toMatchObject({ success: true });
  expect(await summaryOf(sara)).toMatchObject({ invitedCount: 1, activatedCount: 0, xpEarned: 0 });
  expect(await sara.get('/referral/invitees')).toMatchObject({
    data: [{ displayName: 'امید کریمی', status: 'Pending' }],
  });

  // Source 0 is not by timer, so `hasStudiedByTimer` must keep the invite pending.
  await study(omid, '06:00', '06:30', 0);
  expect(await summaryOf(sara)).toMatchObject({ activatedCount: 0, xpEarned: 0 });
  // Both sessions may see the invite still pending. The update repeats `activated_at is null`, so
  // just one of them gets a row back and gives XP.
  const both = [study(omid, '08:00', '08:30'), study(omid, '09:00', '09:30')];
  expect((await Promise.all(both)).map(({ success }) => success)).toEqual([true, true]);
  const { xpEarned, ...counts } = await summaryOf(sara);
  expect(counts).toMatchObject({ code, activatedCount: 1, remainingInvites: remainingInvites - 1 });
  expect(xpEarned).toBeGreaterThan(0);
  // The inviter has not studied, so her whole total comes from the invite.
  expect(await xpOf(sara)).toBe(xpEarned);
  expect(await sara.get('/referral/invitees')).toMatchObject({ data: [{ status: 'Activated' }] });

  // By now `activated_at` is set, so a further study must leave the XP as it was.
  await study(omid, '10:00', '10:30');
  expect(await xpOf(sara)).toBe(xpEarned);
});

test('pays two students who invited each other and first study at the same moment', async () => {
  const { signUp } = await startServer(undefined, clock);
  // Whether two transactions meet depends on timing, so several fresh pairs try it.
  for (let pair = 0; pair < 5; pair++) {
    const friends = [await signUp(), await signUp()] as const;
    const codes = await Promise.all(friends.map(async friend => (await summaryOf(friend)).code));
    // `1 - i` crosses the codes: friend 0 redeems `codes[1]` and friend 1 redeems `codes[0]`.
    await Promise.all(friends.map((friend, i) => friend.post('/referral/redeem', { code: codes[1 - i] })));
    // Each study also pays the other friend, whose own study is being recorded meanwhile. If the
    // two got in each other's way, a status other than 200 would show it.
    const replies = await Promise.all(friends.map(friend => study(friend, '08:00', '08:30')));
    expect(replies.map(({ status }) => status)).toEqual([200, 200]);
    // The other 30 are for the student's own half hour.
    expect(await Promise.all(friends.map(xpOf))).toEqual([80, 80]); // 50 for the invite
  }
});

test('refuses the own code, a second one, an unknown one and a full one', async () => {
  const { signUp, sql } = await startServer();
  const [sara, omid, mina] = [await signUp(), await signUp(), await signUp()];
  const { code, remainingInvites } = await summaryOf(sara);
  const redeem = (student: Student, tried: string) => student.post('/referral/redeem', { code: tried });

  expect(await redeem(sara, code)).toMatchObject({ status: 409, errorCode: 'Referral.OwnCode' });
  // The letter O is not among those that codes are made of, so this one can't belong to anybody by
  // chance.
  expect(await redeem(omid, 'NOBODY')).toMatchObject({ status: 404, errorCode: 'Referral.CodeNotFound' });
  await redeem(omid, code);
  const another = (await summaryOf(mina)).code;
  // This code is neither his own nor full, so the refusal can come only from the invite he already
  // has.
  expect(await redeem(omid, another)).toMatchObject({ status: 409, errorCode: 'Referral.AlreadyRedeemed' });

  // `remainingInvites` was read before the first redemption. Of 50 places one is taken since, and
  // 48 more are filled here, which leaves exactly one.
  for (let left = remainingInvites - 2; left > 0; left--) {
    const { id } = await signUp();
    const invite = {
      inviteeId: id,
      inviterId: sara.id,
      channel: ReferralChannel.Link,
      redeemedAt: new Date(),
    };
    await sql`insert into referral.invites ${sql(invite)}`;
  }
  const late = [mina, await signUp(), await signUp()];
  // Three want the last place at once. The lock on the inviter's code row lets them count in turn:
  // the first sees 49 and gets in, the others see 50, and their inserts are rolled back by the
  // refusal.
  const replies = await Promise.all(late.map(student => redeem(student, code)));
  const refused = replies.filter(({ success }) => !success);
  expect(refused.map(({ errorCode }) => errorCode)).toEqual(['Referral.CodeFull', 'Referral.CodeFull']);
  expect(await summaryOf(sara)).toMatchObject({ remainingInvites: 0 });
});

test('tells the card only what the student allows, and nothing that is still zero', async () => {
  const { signUp } = await startServer(undefined, clock);
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const cardOf = async (student: Student, allowed: string) =>
    (await student.get<InviteCardData>(`/referral/card-data?${allowed}`)).data;
  const { code, link } = await summaryOf(sara);
  const everything = 'name=true&rank=true&hours=true';
  // `toEqual` accepts no further values, so rank and hours must be left out rather than shown as
  // zero.
  expect(await cardOf(sara, everything)).toEqual({ name: 'سارا کریمی', code, link });

  const timed = { activityType: 'learning', date: '2026-03-10', source: 1 };
  const day = { startedAt: '2026-03-10T06:00:00Z', endedAt: '2026-03-10T08:10:00Z' };
  await sara.post('/study/activities', { ...timed, ...day, durationMinutes: 130 });
  // The 59 minutes are fewer than the other student's 130, which decides the ranks below.
  await omid.post('/study/activities', { ...timed, ...day, durationMinutes: 59 });
  // 130 minutes are two full hours, rounded down, and both numbers come in Persian digits.
  expect(await cardOf(sara, everything)).toMatchObject({ rank: '۱', hours: '۲' });
  expect(await cardOf(omid, everything)).toMatchObject({ rank: '۲' });
  // She has a rank and hours by now, so only the missing permission can keep them off the card.
  expect(await cardOf(sara, 'name=false&rank=false&hours=false')).toEqual({ code, link });
});
