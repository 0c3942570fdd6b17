import type { Sql } from '../core/database';
import * as words from './words';

/** What a copy of a student gets, with the columns that hold ids of its own. Parents come first. */
const copied: { table: string; ids?: string[]; owner?: string }[] = [
  { table: 'study.activities', ids: ['id', 'part_of'] },
  { table: 'study.ledger', ids: ['entry_id'] },
  { table: 'study.days' },
  { table: 'study.periods' },
  { table: 'study.totals' },
  { table: 'knowledge.notes', ids: ['id'] },
  { table: 'knowledge.decks', ids: ['id'] },
  {
    table: 'knowledge.cards',
    ids: ['id', 'deck_id'],
    owner: '(select user_id from knowledge.decks where decks.id = row.deck_id)',
  },
  { table: 'knowledge.mistakes', ids: ['id'] },
  { table: 'mood.entries' },
  { table: 'planning.todos', ids: ['id'] },
  { table: 'calendar.events', ids: ['id'] },
  { table: 'profile.milestones', ids: ['id'] },
  { table: 'notifications.notifications', ids: ['id'] },
];
const AT_ONCE = 5000;

/** Adds students who have done what these have: by SQL alone, as a year of each would take half a second. */
export async function addCopies(
  sql: Sql,
  originals: string[],
  count: number,
  first: number,
): Promise<string[]> {
  const all: string[] = [];
  for (let done = 0; done < count; done += AT_ONCE) {
    const now = Math.min(AT_ONCE, count - done);
    all.push(...(await sql.begin(tx => addSome(tx as unknown as Sql, originals, now, first + done))));
    if (count > AT_ONCE) console.log(`${done + now} of ${count}`);
  }
  return all;
}

async function addSome(sql: Sql, originals: string[], count: number, first: number): Promise<string[]> {
  await sql`set local statement_timeout = 0`;
  await sql`create temp table copies (id uuid, original uuid) on commit drop`;
  await sql`
    with added as (
      insert into identity.users (phone, first_name, last_name, username, grade, field, created_at)
      select '0990' || lpad(n::text, 7, '0'), (${words.firstNames}::text[])[n % ${words.firstNames.length} + 1],
        (${words.lastNames}::text[])[n % ${words.lastNames.length} + 1], 'student_' || n,
        (${words.grades}::text[])[n % ${words.grades.length} + 1], (${words.fields}::text[])[n % ${words.fields.length} + 1],
        now() - interval '340 days'
      from generate_series(${first}::int, ${first + count - 1}::int) n
      returning id
    )
    insert into copies
    select id, (${originals}::uuid[])[row_number() over () % ${originals.length} + 1] from added`;
  await sql`analyze copies`;
  for (const { table, ids = [], owner = 'row.user_id' } of copied) {
    const [schema = '', name = ''] = table.split('.');
    const columns = await sql<{ column: string }[]>`
      select column_name as column from information_schema.columns
      where table_schema = ${schema} and table_name = ${name} and is_generated = 'NEVER' and is_identity = 'NO'
      order by ordinal_position`;
    const names = columns.map(({ column }) => column);
    const values = names.map(column => {
      if (column === 'user_id') return 'copies.id';
      // The same for a parent and what names it; the digits are those of a version 8.
      const own = `md5(row.${column}::text || copies.id)`;
      return ids.includes(column)
        ? `overlay(overlay(${own} placing '8' from 13) placing '8' from 17)::uuid`
        : `row.${column}`;
    });
    await sql.unsafe(`
      insert into ${table} (${names.join(', ')})
      select ${values.join(', ')} from ${table} row join copies on copies.original = ${owner}`);
  }
  return (await sql<{ id: string }[]>`select id from copies`).map(({ id }) => id);
}
