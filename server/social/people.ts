import type { UserSearchRow } from '#contract/social';
import { AccountStatus } from '#contract/rules/user';
import type { Query } from '../core/database';
import { listedAccountIsOpen, requireOpenAccount, type Viewing } from '../profile/visibility';

interface Page {
  page: number;
  pageSize: number;
}

const LAST_LETTER = '\u{10FFFF}';

/** Goes with `withOwnFollow`. */
const columns = (sql: Query, viewerId: string) => sql`
  users.id, first_name, last_name, full_name, username, avatar_url, is_public,
  case when ${listedAccountIsOpen(sql, viewerId)} then grade end as grade,
  case when ${listedAccountIsOpen(sql, viewerId)} then field end as field,
  case when own.accepted then 'Accepted' when not own.accepted then 'Pending' else 'None' end as follow_status`;

const withOwnFollow = (sql: Query, viewerId: string) => sql`
  left join profile.follows own on own.follower_id = ${viewerId} and own.followed_id = users.id`;

const only = (sql: Query, { page, pageSize }: Page) => sql`limit ${pageSize} offset ${(page - 1) * pageSize}`;

/** Exact names first, the rest by the alphabet. */
export function searchPeople(sql: Query, viewerId: string, { q, ...page }: Page & { q: string }) {
  const sought = sql`(select name from asked)`;
  return sql<UserSearchRow[]>`
    with asked as materialized (select social.folded(${q}) as name) -- or it would be folded for each name
    select ${columns(sql, viewerId)}
    from social.names found join identity.users on users.id = found.user_id ${withOwnFollow(sql, viewerId)}
    where ${sought} <> '' and found.name >= ${sought} and found.name < ${sought} || ${LAST_LETTER}
      and users.id <> ${viewerId}
      and not exists ( -- several of a user's names may begin like this
        select from social.names other
        where other.user_id = found.user_id and other.name >= ${sought} and other.name < found.name)
    order by found.name, found.user_id ${only(sql, page)}`;
}

/** Grade and field are written freely, so both are compared without regard to spaces and letter forms. */
export function explorePeople(
  sql: Query,
  viewerId: string,
  { grade, field, ...page }: Page & { grade?: string | undefined; field?: string | undefined },
) {
  return sql<UserSearchRow[]>`
    select ${columns(sql, viewerId)} from identity.users ${withOwnFollow(sql, viewerId)}
    where status = ${AccountStatus.Active} and is_public and users.id <> ${viewerId}
      ${grade ? sql`and social.folded(grade) = social.folded(${grade})` : sql``}
      ${field ? sql`and social.folded(field) = social.folded(${field})` : sql``}
    order by users.created_at desc, users.id ${only(sql, page)}`;
}

export async function listFollowers(sql: Query, { viewerId, userId }: Viewing, page: Page) {
  await requireOpenAccount(sql, { viewerId, userId });
  return sql<UserSearchRow[]>`
    select ${columns(sql, viewerId)}
    from profile.follows listed join identity.users on users.id = listed.follower_id ${withOwnFollow(sql, viewerId)}
    where listed.followed_id = ${userId} and listed.accepted and status = ${AccountStatus.Active}
    order by listed.created_at desc, listed.follower_id ${only(sql, page)}`;
}

export async function listFollowing(sql: Query, { viewerId, userId }: Viewing, page: Page) {
  await requireOpenAccount(sql, { viewerId, userId });
  return sql<UserSearchRow[]>`
    select ${columns(sql, viewerId)}
    from profile.follows listed join identity.users on users.id = listed.followed_id ${withOwnFollow(sql, viewerId)}
    where listed.follower_id = ${userId} and listed.accepted and status = ${AccountStatus.Active}
    order by listed.created_at desc, listed.followed_id ${only(sql, page)}`;
}
