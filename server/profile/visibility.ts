import * as z from 'zod';
import type { FollowStatus } from '#contract/profile';
import { privacyFlags } from '#contract/rules/privacy';
import { AccountStatus } from '#contract/rules/user';
import type { PrivacyFlags } from '#contract/settings';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';

/** A part of a profile that its owner can hide. */
export type ProfilePart = 'activity' | 'stats' | 'timeline' | 'badges';

/** Who looks at whom. */
export interface Viewing {
  /** Empty for a visitor who is not signed in. */
  viewerId: string;
  userId: string;
}

/** What one viewer may see of one user. All that shows people to others asks here. */
export interface Visibility {
  /** The account itself: a private one opens to accepted followers only. */
  canView: boolean;
  isSelf: boolean;
  followStatus: FollowStatus;
  sees(part: ProfilePart): boolean;
}

export async function visibilityOf(sql: Query, { viewerId, userId }: Viewing): Promise<Visibility> {
  const [owner] = await sql<(PrivacyFlags & { isFollowed: boolean | null })[]>`
    select ${sql(privacyFlags)},
      (select accepted from profile.follows
       where follower_id = ${viewerId || null} and followed_id = users.id) as is_followed
    from identity.users where id = ${userIdIn(userId)} and status = ${AccountStatus.Active}`;
  if (!owner) throw userNotFound();

  const isSelf = viewerId === userId;
  const canView = isSelf || owner.isPublic || owner.isFollowed === true;
  const shown = {
    activity: owner.showActivity,
    stats: owner.showStats,
    timeline: owner.showTimeline,
    badges: owner.showBadges,
  };
  return {
    canView,
    isSelf,
    followStatus: owner.isFollowed === null ? 'None' : owner.isFollowed ? 'Accepted' : 'Pending',
    sees: part => isSelf || (canView && shown[part]),
  };
}

export async function privacyFlagsOf(sql: Query, userId: string): Promise<PrivacyFlags> {
  const [flags] = await sql<PrivacyFlags[]>`
    select ${sql(privacyFlags)}
    from identity.users where id = ${userId}`;
  if (!flags) throw userNotFound();
  return flags;
}

/** Refuses when the owner hides the part from this viewer. */
export async function requireVisible(sql: Query, viewing: Viewing, part: ProfilePart) {
  const visibility = await visibilityOf(sql, viewing);
  if (!visibility.sees(part)) throw hidden();
  return visibility;
}

/** Refuses when the account is private and the viewer no accepted follower. */
export async function requireOpenAccount(sql: Query, viewing: Viewing) {
  if (!(await visibilityOf(sql, viewing)).canView) throw hidden();
}

/** The same rule for a list of `users`, joined with the viewer's own follow of each as `own`. */
export const listedAccountIsOpen = (sql: Query, viewerId: string) =>
  sql`(is_public or own.accepted is true or users.id = ${viewerId})`;

/** And whether the viewer sees the figures of each, as on the profile. */
export const listedStatsAreVisible = (sql: Query, viewerId: string) =>
  sql`(users.id = ${viewerId} or (show_stats and ${listedAccountIsOpen(sql, viewerId)}))`;

/** And whether the viewer sees when and where each studies. */
export const listedActivityIsVisible = (sql: Query, viewerId: string) =>
  sql`(users.id = ${viewerId} or (show_activity and ${listedAccountIsOpen(sql, viewerId)}))`;

const hidden = () => new Refusal(403, 'Identity.ProfileHidden', 'این بخش از پروفایل برای تو باز نیست.');

export const userNotFound = () => new Refusal(404, 'Identity.UserNotFound', 'این کاربر پیدا نشد.');

/** An id from an address may be any text. */
export const userIdIn = (id: string) => z.uuid().safeParse(id).data ?? null;
