import type { InviteCardData, CardQuery, ReferralInvitee, ReferralSummary } from '#contract/referral';
import type { ReferralChannel } from '#contract/rules/referral-channel';
import { toPersianDigits } from '#contract/rules/digits';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { giveXp } from '../study/ledger';
import { findRank } from '../study/standings';
import { findProgress, hasStudiedByTimer } from '../study/totals';
import { codeOf, findInviter } from './codes';

/** How many people one code takes. */
const MAX_INVITES = 50;
const XP_FOR_INVITE = 50;

export const linkOf = (webUrl: string, code: string) => `${webUrl}/i/${code}`;

export async function summarize(sql: Query, userId: string, webUrl: string): Promise<ReferralSummary> {
  const code = await codeOf(sql, userId);
  const [sums] = await sql<[Pick<ReferralSummary, 'invitedCount' | 'activatedCount' | 'xpEarned'>]>`
    select count(*) as invited_count, count(activated_at) as activated_count, coalesce(sum(xp), 0) as xp_earned
    from referral.invites where inviter_id = ${userId}`;
  return {
    code,
    link: linkOf(webUrl, code),
    ...sums,
    remainingInvites: Math.max(0, MAX_INVITES - sums.invitedCount),
    rewardSummary: `وقتی هر دوست اولین بار با تایمر مطالعه کند، ${toPersianDigits(XP_FOR_INVITE)} امتیاز می‌گیری.`,
  };
}

/** The latest first. */
export async function listInvitees(sql: Query, userId: string, limit: number): Promise<ReferralInvitee[]> {
  const rows = await sql<{ displayName: string; avatarUrl: string | null; activated: boolean }[]>`
    select full_name as display_name, avatar_url, activated_at is not null as activated
    from referral.invites join identity.users on id = invitee_id
    where inviter_id = ${userId} order by redeemed_at desc limit ${limit}`;
  return rows.map(({ displayName, avatarUrl, activated }) => {
    return { displayName, ...(avatarUrl && { avatarUrl }), status: activated ? 'Activated' : 'Pending' };
  });
}

/** Only what the student allows, and nothing that is still zero. */
export async function describeForCard(
  sql: Query,
  userId: string,
  allowed: CardQuery,
  { webUrl, now }: { webUrl: string; now: Date },
): Promise<InviteCardData> {
  const code = await codeOf(sql, userId);
  const [[user], rank, { totalStudyMinutes }] = await Promise.all([
    sql<[{ name: string }]>`
      select full_name as name from identity.users where id = ${userId}`,
    findRank(sql, userId, 'all', now),
    findProgress(sql, userId, now),
  ]);
  const hours = Math.floor(totalStudyMinutes / 60);
  return {
    ...(allowed.name && { name: user.name }),
    ...(allowed.rank && rank && { rank: inPersian(rank) }),
    ...(allowed.hours && hours > 0 && { hours: inPersian(hours) }),
    code,
    link: linkOf(webUrl, code),
  };
}

const inPersian = (count: number) => count.toLocaleString('fa');

export async function redeem(
  sql: Sql,
  inviteeId: string,
  { code, channel }: { code: string; channel: ReferralChannel },
  now: Date,
) {
  await sql.begin(async tx => {
    const inviter = await findInviter(tx, code);
    if (!inviter) {
      throw new Refusal(404, 'Referral.CodeNotFound', 'این کد دعوت پیدا نشد. یک بار دیگر نگاهش کن.');
    }
    const inviterId = inviter.userId;
    if (inviterId === inviteeId) {
      throw new Refusal(409, 'Referral.OwnCode', 'این کد خودت است. کد دوستت را وارد کن.');
    }
    await tx`select from referral.codes where user_id = ${inviterId} for update`; // one after the other
    const [{ count }] = await tx<[{ count: number }]>`
      select count(*) from referral.invites where inviter_id = ${inviterId}`;
    const isFull = count >= MAX_INVITES;
    const { count: added } = await tx`
      insert into referral.invites ${tx({ inviteeId, inviterId, channel, redeemedAt: now })}
      on conflict do nothing`;
    if (!added) throw new Refusal(409, 'Referral.AlreadyRedeemed', 'قبلاً یک کد دعوت ثبت کرده‌ای.');
    if (isFull) throw new Refusal(409, 'Referral.CodeFull', 'ظرفیت این کد دعوت پر شده است.');
  });
}

/** Once, when the invitee has studied by timer. */
export async function activateInvite(sql: Sql, inviteeId: string, now: Date) {
  const { count } = await sql`
    select from referral.invites where invitee_id = ${inviteeId} and activated_at is null`;
  if (!count || !(await hasStudiedByTimer(sql, inviteeId))) return; // as after nearly all study
  await sql.begin(async tx => {
    const [invite] = await tx<[{ inviterId: string }?]>`
      update referral.invites set activated_at = ${now}, xp = ${XP_FOR_INVITE}
      where invitee_id = ${inviteeId} and activated_at is null returning inviter_id`;
    if (invite) await giveXp(tx, invite.inviterId, XP_FOR_INVITE, `invite ${inviteeId}`, now);
  });
}
