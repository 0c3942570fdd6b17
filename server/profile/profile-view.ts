import type { PublicProfilePreview, UserProfileView } from '#contract/profile';
import { privacyFlags } from '#contract/rules/privacy';
import { AccountStatus } from '#contract/rules/user';
import type { Query } from '../core/database';
import { findProgress } from '../study/totals';
import { userNotFound, type Viewing, visibilityOf } from './visibility';

type Owner = Omit<
  UserProfileView,
  'handle' | 'isSelf' | 'canView' | 'followStatus' | 'level' | 'totalXp' | 'streak' | 'totalStudyMinutes'
>;

const hiddenAbout = {
  headline: null,
  bio: null,
  grade: null,
  field: null,
  school: null,
  city: null,
  targetGoal: null,
  instagramUrl: null,
  telegramUrl: null,
  youtubeUrl: null,
  websiteUrl: null,
};
const hiddenStats = { level: 0, totalXp: 0, streak: 0, totalStudyMinutes: 0 };

/** A profile as this viewer may see it. Of a private one that is the name and the pictures. */
export async function findProfile(
  sql: Query,
  { viewerId, userId }: Viewing,
  now: Date,
): Promise<UserProfileView> {
  const { canView, isSelf, followStatus, sees } = await visibilityOf(sql, { viewerId, userId });
  const [[owner], { totalXp, level, streak, totalStudyMinutes }] = await Promise.all([
    sql<[Owner]>`
      select id, first_name, last_name, full_name, username, created_at,
        avatar_url, avatar_preset, cover_url, cover_preset, accent_color,
        headline, bio, grade, field, school, city, target_goal,
        instagram_url, telegram_url, youtube_url, website_url,
        ${sql(privacyFlags)},
        (select count(*) from profile.follows where followed_id = users.id and accepted) as followers_count,
        (select count(*) from profile.follows where follower_id = users.id and accepted) as following_count,
        (select count(*) from profile.milestones
         where user_id = users.id and (is_public or ${isSelf})) as milestones_count
      from identity.users where id = ${userId}`,
    findProgress(sql, userId, now),
  ]);
  return {
    ...owner,
    ...(!canView && hiddenAbout),
    handle: owner.username,
    milestonesCount: sees('timeline') ? owner.milestonesCount : 0,
    isSelf,
    canView,
    followStatus,
    ...(sees('stats') ? { level, totalXp, streak, totalStudyMinutes } : hiddenStats),
  };
}

/** What a visitor sees of a private account: enough to sign in and ask to follow. */
const nobodyKnown = { displayName: 'کاربر کتاوو', avatarUrl: null };

/** What the link of a profile shows to anybody. */
export async function findPreview(
  sql: Query,
  { viewerId, handle }: { viewerId: string; handle: string },
): Promise<PublicProfilePreview> {
  const [user] = await sql<(PublicProfilePreview & { isPublic: boolean })[]>`
    select id as user_id, full_name as display_name, avatar_url, is_public
    from identity.users where lower(username) = lower(${handle}) and status = ${AccountStatus.Active}`;
  if (!user) throw userNotFound();
  const { isPublic, ...preview } = user;
  return isPublic || viewerId ? preview : { ...preview, ...nobodyKnown };
}
