import type { KnowledgeNote, NoteQuery, NoteRequest } from '#contract/knowledge';
import { NOTE_PAGE, NOTE_PAGE_LETTERS } from '#contract/rules/note-page';
import { searchableText } from '#contract/rules/persian-text';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import { SlotsWithRest } from '../core/slots';
import { withoutNulls } from '../core/without-nulls';
import { subjectIdOf } from '../study/subjects';
import { refuseWhenFull } from './refuse-when-full';

const columns = (sql: Query) => sql`id, title, content, tags, subject_id, subject_name, created_at`;

/** A search reads all notes of a student, which may be very long. In milliseconds. */
const SEARCH_TIMEOUT_MS = 2_000;
const MAX_WORDS = 10;
const CANCELLED = '57014';

const searches = new SlotsWithRest();

export async function listNotes(sql: Sql, userId: string, query: NoteQuery) {
  const words = wordsOf(query.search ?? '');
  if (!words.length) return findNotes(sql, userId, query, words);
  return searches.run(userId, () => searchNotes(sql, userId, query, words));
}

async function searchNotes(sql: Sql, userId: string, query: NoteQuery, words: string[]) {
  try {
    return await sql.begin(async tx => {
      await tx`select set_config('statement_timeout', ${String(SEARCH_TIMEOUT_MS)}, true)`;
      return findNotes(tx, userId, query, words);
    });
  } catch (error) {
    if ((error as { code?: string }).code !== CANCELLED) throw error;
    throw new Refusal(
      400,
      'Knowledge.SearchTooSlow',
      'این جستجو خیلی طول کشید. کلمه‌های کمتر و کامل‌تری بنویسید.',
    );
  }
}

/** What has to be looked for: nothing that a longer word holds anyway, and of very many words the longest. */
function wordsOf(search: string): string[] {
  const words = [...new Set(searchableText(search).split(/\s+/).filter(Boolean))];
  words.sort((one, other) => other.length - one.length);
  return words
    .filter((word, index) => !words.slice(0, index).some(longer => longer.includes(word)))
    .slice(0, MAX_WORDS);
}

async function findNotes(sql: Query, userId: string, { subjectId, before }: NoteQuery, words: string[]) {
  const conditions = [
    sql`user_id = ${userId}`,
    ...words.map(word => sql`and strpos(search_text, ${word}) > 0`),
    ...(subjectId ? [sql`and subject_id = ${subjectId}`] : []),
    ...(before ? [sql`and number < (select number from knowledge.notes where id = ${before})`] : []),
  ];
  return sql<KnowledgeNote[]>`
    select ${columns(sql)}
    from (
      select *, sum(char_length(content)) over (order by number desc) - char_length(content) as letters_before
      from (
        select * from knowledge.notes where ${conditions} order by number desc limit ${NOTE_PAGE}
      ) newest
    ) page
    where letters_before < ${NOTE_PAGE_LETTERS} order by number desc`;
}

export async function findNote(sql: Query, { userId, id }: OwnedId) {
  const [note] = await sql<KnowledgeNote[]>`
    select ${columns(sql)} from knowledge.notes where id = ${id} and user_id = ${userId}`;
  return note && withoutNulls(note);
}

export async function addNote(sql: Query, { userId, id }: OwnedId, note: NoteRequest, now: Date) {
  await refuseWhenFull(sql, 'notes', {
    userId,
    most: 10_000,
    message: 'به سقف ۱۰ هزار یادداشت رسیده‌اید. اول چند یادداشت قدیمی را حذف کنید.',
  });
  const row = { id, userId, ...toRow(note), createdAt: now, updatedAt: now };
  const [added] = await sql<[KnowledgeNote]>`
    insert into knowledge.notes ${sql(row)} returning ${columns(sql)}`;
  return added;
}

export async function replaceNote(sql: Query, { userId, id }: OwnedId, note: NoteRequest, now: Date) {
  const row = { ...toRow(note), updatedAt: now };
  const [changed] = await sql<KnowledgeNote[]>`
    update knowledge.notes set ${sql(row)} where id = ${id} and user_id = ${userId} returning ${columns(sql)}`;
  if (!changed) throw new Refusal(404, 'Knowledge.NoteNotFound', 'این یادداشت پیدا نشد. شاید پاک شده باشد.');
  return changed;
}

export async function deleteNote(sql: Query, { userId, id }: OwnedId) {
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
