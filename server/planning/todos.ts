import type { CreateTodoRequest, Todo } from '#contract/planning';
import { type DayRange, nextTehranMidnight, tehranDayStart } from '#contract/rules/tehran-day';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';

/** As many as one list shows. */
const MAX_TODOS = 1000;
/** How many bytes the descriptions of all to-dos may have together. */
const MAX_DESCRIPTIONS = 1024 * 1024;

export async function listTodos(
  sql: Query,
  userId: string,
  {
    completed = null,
    date = null,
  }: { completed?: boolean | null | undefined; date?: string | null | undefined },
): Promise<Todo[]> {
  return sql<Todo[]>`
    select ${columns(sql)} from planning.todos
    where user_id = ${userId}
      and (${completed}::boolean is null or is_completed = ${completed})
      and (${date}::date is null or due_date = ${date})
    order by created_at desc limit ${MAX_TODOS}`;
}

export async function addTodo(
  sql: Sql,
  { userId, id }: OwnedId,
  { title, description, dueDate, priority }: CreateTodoRequest,
): Promise<Todo> {
  const texts = { title, description: description || null, dueDate: dueDate ?? null, priority };
  const [{ count, size }] = await sql<[{ count: number; size: number }]>`
    select count(*), coalesce(sum(octet_length(description)), 0) as size
    from planning.todos where user_id = ${userId}`;
  if (count >= MAX_TODOS || size > MAX_DESCRIPTIONS) {
    throw new Refusal(409, 'Planning.TooMany', 'فهرستت پر شده است. اول چند وظیفه‌ی انجام‌شده را حذف کن.');
  }
  const [todo] = await sql<[Todo]>`
    insert into planning.todos ${sql({ id, userId, ...texts })} returning ${columns(sql)}`;
  return todo;
}

export async function completeTodo(
  sql: Query,
  userId: string,
  { id, complete }: { id: string; complete: boolean },
  now: Date,
): Promise<Todo> {
  const [todo] = await sql<Todo[]>`
    update planning.todos
    set is_completed = ${complete},
        completed_at = case when ${complete} then coalesce(completed_at, ${now}::timestamptz) end
    where id = ${id} and user_id = ${userId}
    returning ${columns(sql)}`;
  if (!todo) throw notFound();
  return todo;
}

/** What is gone already stays gone: the answer to an earlier request may have been lost. */
export async function deleteTodo(sql: Query, { userId, id }: OwnedId) {
  const { count } = await sql`delete from planning.todos where id = ${id} and user_id = ${userId}`;
  if (count === 0 && (await sql`select from planning.todos where id = ${id}`).length) throw notFound();
}

export async function countOpenTodos(sql: Query, userId: string): Promise<number> {
  const [{ count }] = await sql<[{ count: number }]>`
    select count(*) from planning.todos where user_id = ${userId} and not is_completed`;
  return count;
}

export interface DoneTodos {
  count: number;
  /** Of the latest. */
  titles: string[];
}

/** Those done from one Tehran day to another, both as yyyy-mm-dd and included. */
export async function findDoneTodos(sql: Query, userId: string, { from, to }: DayRange): Promise<DoneTodos> {
  const end = nextTehranMidnight(tehranDayStart(to));
  const latest = await sql<{ title: string; count: number }[]>`
    select title, count(*) over () from planning.todos
    where user_id = ${userId} and completed_at >= ${tehranDayStart(from)} and completed_at < ${end}
    order by completed_at desc, id limit 8`;
  return { count: latest[0]?.count ?? 0, titles: latest.map(({ title }) => title) };
}

const columns = (sql: Query) => sql`id, title, description, due_date, priority, is_completed`;

const notFound = () => new Refusal(404, 'Planning.TodoNotFound', 'این وظیفه پیدا نشد. شاید پاک شده باشد.');
