import type { Challenge, ChallengeProgress, ChallengeRequest } from '#contract/arena';
import { toPersianDigits } from '#contract/rules/digits';
import { DAY_MS, HOUR_MS } from '#contract/rules/tehran-day';
import { AccountStatus } from '#contract/rules/user';
import type { Query, Sql } from '../core/database';
import { type JobHandler, scheduleJob } from '../core/jobs';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { notify } from '../notifications/notify';
import { userIdIn, userNotFound } from '../profile/visibility';
import { sumTimedXp } from '../study/earned';

const FINISH = 'arena.finish';
const ARENA = '/leaderboard?tab=battles';
/** Of each kind in the list. The newest stay. */
const MAX_LISTED = 30;
const MAX_FINISHED = 10;
/** How many invitations one student may have sent within a day that wait for an answer. Older ones hinder nobody. */
const MAX_WAITING = 20;
/**
 * A timer reports what it measured when it is stopped, and the server does not hear of it before. So the result waits
 * this long after the end, for those who were studying then: their share until the end counts. What is reported later
 * still changes nothing.
 */
const LAST_REPORTS_MS = HOUR_MS;

interface Battle {
  id: string;
  challengerId: string;
  challengedId: string;
  durationDays: number;
  status: 'pending' | 'active' | 'completed' | 'declined';
  startedAt: Date | null;
  endAt: Date | null;
}

const columns = (sql: Query) =>
  sql`id, challenger_id, challenged_id, duration_days, status, started_at, end_at`;

const notFound = () => new Refusal(404, 'Challenge.NotFound', 'این نبرد پیدا نشد.');

/** Running ones, invitations both ways, and the last that ended; each kind the newest first. */
export function listBattles(sql: Query, userId: string): Promise<Challenge[]> {
  const kind = (status: string, limit: number) => sql`(
    select * from (
      (select * from arena.battles where challenger_id = ${userId} and status = ${status}
       order by created_at desc limit ${limit})
      union all
      (select * from arena.battles where challenged_id = ${userId} and status = ${status}
       order by created_at desc limit ${limit})
    ) both_ways order by created_at desc limit ${limit})`;
  return sql<Challenge[]>`
    select battle.id, battle.status, challenger_id = ${userId} as is_me, duration_days, end_at, winner_id,
           challenger_id, challenger.first_name as challenger_first_name,
           challenger.last_name as challenger_last_name, challenger.avatar_url as challenger_avatar_url,
           challenged_id, challenged.first_name as challenged_first_name,
           challenged.last_name as challenged_last_name, challenged.avatar_url as challenged_avatar_url
    from (
      ${kind('active', MAX_LISTED)} union all ${kind('pending', MAX_LISTED)}
      union all ${kind('completed', MAX_FINISHED)}
    ) battle
    join identity.users challenger on challenger.id = challenger_id
    join identity.users challenged on challenged.id = challenged_id
    where battle.status <> 'pending'
      or (challenger.status = ${AccountStatus.Active} and challenged.status = ${AccountStatus.Active})
    order by battle.created_at desc, battle.id`;
}

export async function challenge(
  sql: Sql,
  userId: string,
  { challengedUserId, durationDays }: Pick<ChallengeRequest, 'challengedUserId' | 'durationDays'>,
  now: Date,
) {
  if (userId === challengedUserId) {
    throw new Refusal(400, 'Challenge.Self', 'با خودت نمی‌توانی نبرد کنی.');
  }
  await sql.begin(async tx => {
    // One after the other, or the limit would not hold.
    const [challenger] = await tx<[{ firstName: string }]>`
      select first_name from identity.users where id = ${userId} for no key update`;
    const [challenged] = await tx`
      select from identity.users where id = ${userIdIn(challengedUserId)} and status = ${AccountStatus.Active}`;
    if (!challenged) throw userNotFound();
    const [{ waiting }] = await tx<[{ waiting: number }]>`
      select count(*) as waiting from arena.battles
      where challenger_id = ${userId} and status = 'pending'
        and created_at > ${new Date(now.getTime() - DAY_MS)}`;
    if (waiting >= MAX_WAITING) {
      throw new Refusal(409, 'Challenge.TooMany', 'دعوت‌های زیادی منتظر پاسخ‌اند. کمی صبر کن.');
    }
    const battle = { challengerId: userId, challengedId: challengedUserId, durationDays, createdAt: now };
    const { count } = await tx`insert into arena.battles ${tx(battle)} on conflict do nothing`;
    if (count === 0) {
      throw new Refusal(409, 'Challenge.Exists', 'با این نفر یک نبرد یا دعوت باز داری.');
    }
    await notify(tx, challengedUserId, {
      type: 'challenge.invite',
      title: `${challenger.firstName} تو را به نبرد دعوت کرد`,
      body: `${toPersianDigits(durationDays)} روز رقابت در مطالعه. قبول می‌کنی؟`,
      actionUrl: ARENA,
      onceADayFrom: userId,
    });
  });
}

/** Only the invited student answers, and does not change it. */
export async function respond(sql: Sql, { userId, id }: OwnedId, accept: boolean, now: Date) {
  await sql.begin(async tx => {
    const [battle] = await tx<Battle[]>`
      select ${columns(tx)} from arena.battles where id = ${id} and challenged_id = ${userId} for update`;
    if (!battle) throw notFound();
    if (battle.status === (accept ? 'active' : 'declined')) return; // the first answer was lost
    if (battle.status !== 'pending') {
      throw new Refusal(409, 'Challenge.Answered', 'به این دعوت قبلاً جواب داده‌ای.');
    }
    const [{ firstName }] = await tx<[{ firstName: string }]>`
      select first_name from identity.users where id = ${userId}`;
    if (accept) {
      const endAt = new Date(now.getTime() + battle.durationDays * DAY_MS);
      await tx`update arena.battles set ${tx({ status: 'active', startedAt: now, endAt })} where id = ${id}`;
      await scheduleJob(tx, FINISH, id, new Date(endAt.getTime() + LAST_REPORTS_MS));
    } else {
      await tx`update arena.battles set status = 'declined' where id = ${id}`;
    }
    await notify(tx, battle.challengerId, {
      ...(accept
        ? {
            type: 'challenge.accepted',
            title: `${firstName} دعوتت را قبول کرد`,
            body: 'نبرد شروع شد. از همین حالا مطالعه‌ات حساب می‌شود.',
          }
        : { type: 'challenge.declined', title: `${firstName} دعوت نبرد را رد کرد` }),
      actionUrl: ARENA,
    });
  });
}

export async function findBattleProgress(
  sql: Query,
  { userId, id }: OwnedId,
  now: Date,
): Promise<ChallengeProgress> {
  const [battle] = await sql<Battle[]>`
    select ${columns(sql)} from arena.battles where id = ${id} and ${userId} in (challenger_id, challenged_id)`;
  if (!battle) throw notFound();
  return scoreOf(sql, battle, now);
}

async function scoreOf(sql: Query, { challengerId, challengedId, startedAt, endAt }: Battle, now: Date) {
  if (!startedAt || !endAt) return { challengerXp: 0, challengedXp: 0 };
  const span = { from: startedAt, until: endAt < now ? endAt : now };
  const [challengerXp, challengedXp] = await Promise.all([
    sumTimedXp(sql, challengerId, span),
    sumTimedXp(sql, challengedId, span),
  ]);
  return { challengerXp, challengedXp };
}

/** Settles a battle that is over, once, whether anybody looks or not. */
export const finishBattle = ({ now }: Context): JobHandler => ({
  async run(tx, { key }) {
    const [battle] = await tx<Battle[]>`
      select ${columns(tx)} from arena.battles where id = ${key} and status = 'active' for update`;
    if (!battle) return;
    const { challengerXp, challengedXp } = await scoreOf(tx, battle, now());
    const { challengerId, challengedId } = battle;
    const lead = challengerXp - challengedXp;
    const winnerId = lead > 0 ? challengerId : lead < 0 ? challengedId : null;
    await tx`update arena.battles set ${tx({ status: 'completed', winnerId })} where id = ${key}`;

    const score = (own: number, other: number) => toPersianDigits(`${own} امتیاز در برابر ${other} امتیاز`);
    for (const [userId, body] of [
      [challengerId, score(challengerXp, challengedXp)],
      [challengedId, score(challengedXp, challengerXp)],
    ] as const) {
      const title = !winnerId
        ? 'نبرد مساوی شد'
        : winnerId === userId
          ? 'نبرد را بردی!'
          : 'نبرد تمام شد؛ این بار نشد';
      await notify(tx, userId, { type: 'challenge.finished', title, body, actionUrl: ARENA });
    }
  },
});
