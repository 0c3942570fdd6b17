import type { KnowledgeNote, NewNote, NoteQuery, NoteRequest } from '#contract/knowledge';
import { NOTE_PAGE } from '#contract/rules/note-page';
import { searchableText } from '#contract/rules/persian-text';
import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';
import { subjectIdOf } from '../study/subjects';
import { refuseWhenFull } from './refuse-when-full';

const columns = (sql: Query) => sql`id, title, content, tags, subject_id, subject_name, created_at`;

export async function listNotes(sql: Query, userId: string, { subjectId, search = '', before }: NoteQuery) {
  const words = searchableText(search).split(/\s+/).filter(Boolean);
  const conditions = [
    sql`user_id = ${userId}`,
    ...words.map(word => sql`and strpos(search_text, ${word}) > 0`),
    ...(subjectId ? [sql`and subject_id = ${subjectId}`] : []),
    ...(before ? [sql`and number < (select number from knowledge.notes where id = ${before})`] : []),
  ];
  return sql<KnowledgeNote[]>`
    select ${columns(sql)} from knowledge.notes where ${conditions} order by number desc limit ${NOTE_PAGE}`;
}

/** With the id of a note that this student has, it is the same one again: the first answer was lost on its way. */
export async function addNote(sql: Query, userId: string, { id, ...note }: NewNote, now: Date) {
  await refuseWhenFull(sql, 'notes', userId, {
    most: 10_000,
    message: 'به سقف ۱۰ هزار یادداشت رسیده‌اید. اول چند یادداشت قدیمی را حذف کنید.',
  });
  const texts = { ...toRow(note), updatedAt: now };
  const row = { ...(id && { id }), userId, ...texts, createdAt: now };
  const [added] = await sql<KnowledgeNote[]>`
    insert into knowledge.notes ${sql(row)}
    on conflict (id) do update set ${sql(texts)} where notes.user_id = ${userId}
    returning ${columns(sql)}`;
  if (!added) throw new Refusal(409, 'Knowledge.NoteExists', 'این یادداشت ذخیره نشد. آن را دوباره بنویسید.');
  return added;
}

export async function replaceNote(sql: Query, userId: string, id: string, note: NoteRequest, now: Date) {
  const row = { ...toRow(note), updatedAt: now };
  const [changed] = await sql<KnowledgeNote[]>`
    update knowledge.notes set ${sql(row)} where id = ${id} and user_id = ${userId} returning ${columns(sql)}`;
  if (!changed) throw new Refusal(404, 'Knowledge.NoteNotFound', 'این یادداشت پیدا نشد. شاید پاک شده باشد.');
  return changed;
}

export async function deleteNote(sql: Query, userId: string, id: string) {
  await sql`delete from knowledge.notes where id = ${id} and user_id = ${userId}`;
}

function toRow({ title, content, tags, subjectName }: NoteRequest) {
  return {
    title,
    content,
    tags: tags || null,
    searchText: searchableText([title, tags ?? '', content].join('\n')),
    ...(subjectName && { subjectName, subjectId: subjectIdOf(subjectName) }),
  };
}
