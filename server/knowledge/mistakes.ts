import type { MistakeEntry, MistakeRequest } from '#contract/knowledge';
import type { Query } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { idTaken } from '../core/refusal';
import { refuseWhenFull } from './refuse-when-full';

const MAX_MISTAKES = 1000;

const columns = (sql: Query) => sql`id, subject, topic, note, created_at`;

export async function listMistakes(sql: Query, userId: string) {
  return sql<MistakeEntry[]>`
    select ${columns(sql)} from knowledge.mistakes
    where user_id = ${userId} order by number desc limit ${MAX_MISTAKES}`;
}

export async function findMistake(sql: Query, { userId, id }: OwnedId) {
  const [mistake] = await sql<MistakeEntry[]>`
    select ${columns(sql)} from knowledge.mistakes where id = ${id} and user_id = ${userId}`;
  return mistake;
}

export async function addMistake(
  sql: Query,
  { userId, id }: OwnedId,
  { subject, topic, note }: MistakeRequest,
  now: Date,
) {
  await refuseWhenFull(sql, 'mistakes', {
    userId,
    id,
    most: MAX_MISTAKES,
    message: 'به سقف ۱۰۰۰ اشتباه رسیده‌اید. اول آن‌هایی را که یاد گرفته‌اید حذف کنید.',
  });
  const texts = { subject, topic, note: note || null };
  const [added] = await sql<MistakeEntry[]>`
    insert into knowledge.mistakes ${sql({ id, userId, ...texts, createdAt: now })}
    on conflict (id) do update set ${sql(texts)} where mistakes.user_id = ${userId}
    returning ${columns(sql)}`;
  if (!added) throw idTaken();
  return added;
}

export async function deleteMistake(sql: Query, { userId, id }: OwnedId) {
  await sql`delete from knowledge.mistakes where id = ${id} and user_id = ${userId}`;
}
