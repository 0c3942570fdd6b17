import type { MistakeEntry, MistakeRequest } from '#contract/knowledge';
import type { Query } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { refuseWhenFull } from './refuse-when-full';

const MAX_MISTAKES = 1000;

const columns = (sql: Query) => sql`id, subject, topic, note, created_at`;

export async function listMistakes(sql: Query, userId: string) {
  return sql<MistakeEntry[]>`
    select ${columns(sql)} from knowledge.mistakes
    where user_id = ${userId} order by number desc limit ${MAX_MISTAKES}`;
}

export async function addMistake(
  sql: Query,
  { userId, id }: OwnedId,
  { subject, topic, note }: MistakeRequest,
  now: Date,
) {
  await refuseWhenFull(sql, 'mistakes', {
    userId,
    most: MAX_MISTAKES,
    message: 'به سقف ۱۰۰۰ اشتباه رسیده‌اید. اول آن‌هایی را که یاد گرفته‌اید حذف کنید.',
  });
  const row = { id, userId, subject, topic, note: note || null, createdAt: now };
  const [added] = await sql<[MistakeEntry]>`
    insert into knowledge.mistakes ${sql(row)} returning ${columns(sql)}`;
  return added;
}

export async function deleteMistake(sql: Query, { userId, id }: OwnedId) {
  await sql`delete from knowledge.mistakes where id = ${id} and user_id = ${userId}`;
}
