import type { MilestoneRecord, MilestoneRequest } from '#contract/profile';
import { milestoneCategoryOf, type MilestoneCategory } from '#contract/rules/milestone-category';
import type { Query } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { requireVisible, type Viewing } from './visibility';

const MAX_MILESTONES = 500;

interface Row extends Omit<MilestoneRecord, 'icon' | 'color'> {
  /** Orders those of one day. */
  number: number;
  category: MilestoneCategory;
}

const columns = (sql: Query) =>
  sql`id, number, title, description, occurred_on, category, link_url, is_pinned, is_public`;

/** The newest first. */
export async function listMilestones(sql: Query, { viewerId, userId }: Viewing) {
  const { isSelf } = await requireVisible(sql, { viewerId, userId }, 'timeline');
  const first = { day: 'infinity', number: 0, limit: MAX_MILESTONES, withPrivate: isSelf };
  return (await milestonesBefore(sql, userId, first)).map(({ milestone }) => milestone);
}

interface MilestoneQuery {
  day: string;
  number: number;
  limit: number;
  withPrivate: boolean;
}

export async function milestonesBefore(
  sql: Query,
  userId: string,
  { day, number, limit, withPrivate }: MilestoneQuery,
) {
  const rows = await sql<Row[]>`
    select ${columns(sql)} from profile.milestones
    where user_id = ${userId} and (is_public or ${withPrivate}) and (occurred_on, number) < (${day}, ${number})
    order by occurred_on desc, number desc limit ${limit}`;
  return rows.map(read);
}

export async function addMilestone(sql: Query, { userId, id }: OwnedId, milestone: MilestoneRequest) {
  const [{ count }] = await sql<[{ count: number }]>`
    select count(*) from profile.milestones where user_id = ${userId}`;
  if (count >= MAX_MILESTONES) {
    const message = 'نقشه‌ی راهت پر شده است. اول یکی از لحظه‌های قدیمی را حذف کن.';
    throw new Refusal(409, 'Identity.TooManyMilestones', message);
  }
  const [row] = await sql<[Row]>`
    insert into profile.milestones ${sql({ id, userId, ...milestone })} returning ${columns(sql)}`;
  return read(row).milestone;
}

export async function findMilestone(sql: Query, { userId, id }: OwnedId) {
  const [row] = await sql<Row[]>`
    select ${columns(sql)} from profile.milestones where id = ${id} and user_id = ${userId}`;
  return row && read(row).milestone;
}

export async function replaceMilestone(sql: Query, { userId, id }: OwnedId, milestone: MilestoneRequest) {
  const [row] = await sql<Row[]>`
    update profile.milestones set ${sql(milestone)} where id = ${id} and user_id = ${userId}
    returning ${columns(sql)}`;
  if (!row) throw new Refusal(404, 'Identity.MilestoneNotFound', 'این لحظه‌ی مهم دیگر نیست.');
  return read(row).milestone;
}

/** One that is gone already may be deleted again. */
export async function deleteMilestone(sql: Query, { userId, id }: OwnedId) {
  await sql`delete from profile.milestones where id = ${id} and user_id = ${userId}`;
}

function read({ number, ...row }: Row): { number: number; milestone: MilestoneRecord } {
  const { icon, color } = milestoneCategoryOf(row.category);
  return { number, milestone: { icon, color, ...row } };
}
