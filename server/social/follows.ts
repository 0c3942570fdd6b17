import type { FollowStatus } from '#contract/profile';
import { AccountStatus } from '#contract/rules/user';
import type { FollowRequest } from '#contract/social';
import type { Query, Sql } from '../core/database';
import { type JobHandler, scheduleJob } from '../core/jobs';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { notify } from '../notifications/notify';
import { userIdIn, visibilityOf } from '../profile/visibility';
import type { Context } from '../subsystem';

const MAX_REQUESTS = 200;
const ACCEPT_JOB = 'follow.accept';
const ACCEPT_BATCH = 100;

interface Follow {
  followerId: string;
  followedId: string;
}

/** May be asked again: a request then waits on, unless the account has opened to all since. */
export async function follow(
  sql: Sql,
  { followerId, followedId }: Follow,
): Promise<{ status: FollowStatus }> {
  if (followerId === followedId) {
    throw new Refusal(400, 'Identity.FollowSelf', 'خودت را نمی‌توانی دنبال کنی.');
  }
  return sql.begin(async tx => {
    const [changed] = await tx<{ accepted: boolean }[]>`
      insert into profile.follows as known (follower_id, followed_id, accepted)
      select ${followerId}, id, is_public from identity.users
      where id = ${userIdIn(followedId)} and status = ${AccountStatus.Active}
      on conflict (follower_id, followed_id) do update set accepted = true, created_at = now()
      where excluded.accepted and not known.accepted
      returning accepted`;
    if (!changed) {
      const { followStatus } = await visibilityOf(tx, { viewerId: followerId, userId: followedId });
      return { status: followStatus };
    }
    await notifyOfFollower(tx, { followerId, followedId }, changed.accepted);
    return { status: changed.accepted ? 'Accepted' : 'Pending' };
  });
}

async function notifyOfFollower(tx: Query, { followerId, followedId }: Follow, accepted: boolean) {
  const name = await nameOf(tx, followerId);
  if (accepted) {
    await notify(tx, followedId, {
      type: 'follow.new',
      title: `${name} دنبالت می‌کند`,
      body: 'پروفایلش را ببین.',
      actionUrl: `/users/${followerId}`,
      onceADayFrom: followerId,
    });
  } else {
    await notify(tx, followedId, {
      type: 'follow.request',
      title: `${name} می‌خواهد دنبالت کند`,
      body: 'درخواستش منتظر پاسخ توست.',
      actionUrl: '/search?requests=open',
      onceADayFrom: followerId,
    });
  }
}

/** Also withdraws a request. */
export async function unfollow(sql: Query, { followerId, followedId }: Follow) {
  await sql`
    delete from profile.follows where follower_id = ${followerId} and followed_id = ${userIdIn(followedId)}`;
}

/** The latest first. */
export function listRequests(sql: Query, userId: string) {
  return sql<FollowRequest[]>`
    select follows.id as request_id, follower_id, full_name, username, avatar_url
    from profile.follows join identity.users on users.id = follower_id
    where followed_id = ${userId} and not accepted and status = ${AccountStatus.Active}
    order by follows.created_at desc, follower_id limit ${MAX_REQUESTS}`;
}

export async function acceptRequest(sql: Sql, { userId, id }: OwnedId) {
  await sql.begin(async tx => {
    const [accepted] = await tx<{ followerId: string }[]>`
      update profile.follows set accepted = true, created_at = now()
      where id = ${id} and followed_id = ${userId} and not accepted returning follower_id`;
    if (accepted) return notifyOfAcceptance(tx, { ...accepted, followedId: userId });
    const [known] = await tx`select from profile.follows where id = ${id} and followed_id = ${userId}`;
    if (!known) throw new Refusal(404, 'Identity.RequestNotFound', 'این درخواست پس گرفته شده است.');
  });
}

async function notifyOfAcceptance(tx: Query, { followerId, followedId }: Follow) {
  await notify(tx, followerId, {
    type: 'follow.accepted',
    title: `${await nameOf(tx, followedId)} درخواستت را پذیرفت`,
    body: 'حالا پروفایلش را می‌بینی.',
    actionUrl: `/users/${followedId}`,
  });
}

/** An account that is open to all leaves nobody waiting. */
export async function acceptAllRequests(tx: Query, userId: string, now: Date) {
  const [waiting] =
    await tx`select from profile.follows where followed_id = ${userId} and not accepted limit 1`;
  if (waiting) await scheduleJob(tx, ACCEPT_JOB, userId, now);
}

/** There may be thousands, and each is told. */
const acceptSome = ({ now }: Context): JobHandler => ({
  async run(tx, { key: followedId }) {
    const accepted = await tx<{ followerId: string }[]>`
      update profile.follows set accepted = true, created_at = now()
      where id in (
        select follows.id from profile.follows join identity.users on users.id = followed_id
        where followed_id = ${followedId} and not accepted and is_public
        order by follows.created_at limit ${ACCEPT_BATCH})
      returning follower_id`;
    for (const { followerId } of accepted) await notifyOfAcceptance(tx, { followerId, followedId });
    return accepted.length === ACCEPT_BATCH ? now() : undefined;
  },
});

export const followJobs = { [ACCEPT_JOB]: acceptSome };

/** One that is gone already may be rejected again. */
export async function rejectRequest(sql: Query, { userId, id }: OwnedId) {
  await sql`delete from profile.follows where id = ${id} and followed_id = ${userId} and not accepted`;
}

async function nameOf(sql: Query, userId: string): Promise<string> {
  const [{ name }] = await sql<[{ name: string }]>`
    select full_name as name from identity.users where id = ${userId}`;
  return name;
}
