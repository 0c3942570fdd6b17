/*
 * Runs the to-do endpoints over a started server and its database: order, filters, ownership,
 * repeated deletion, refused input and the limit on descriptions.
 */
import { expect, test } from 'vitest';
import type { Todo } from '#contract/planning';
import { startServer } from '../test/server';

test('keeps the to-dos of each student, the newest first', async () => {
  const { signUp } = await startServer();
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const add = async (todo: object) => (await sara.post<Todo>('/planning/todos', todo)).data!;
  const titles = async (query = '') =>
    (await sara.get<Todo[]>(`/planning/todos${query}`)).data!.map(({ title }) => title);

  // `addTodo` stores the title as it gets it, so the spaces must be gone before that.
  const first = await add({ title: ' مرور فصل ۲ ', priority: 'Medium' });
  expect(first).toMatchObject({ title: 'مرور فصل ۲', dueDate: null, isCompleted: false });
  const second = await add({ title: 'تست', dueDate: '2026-03-21', priority: 'Urgent' });
  expect(second).toMatchObject({ dueDate: '2026-03-21', priority: 'Urgent' });
  expect(await titles()).toEqual(['تست', 'مرور فصل ۲']);

  await sara.patch(`/planning/todos/${first.id}/complete`, { complete: true });
  expect(await titles('?completed=true')).toEqual(['مرور فصل ۲']);
  expect(await titles('?completed=false')).toEqual(['تست']);
  expect(await titles('?date=2026-03-21')).toEqual(['تست']);

  expect((await omid.get('/planning/todos')).data).toEqual([]);
  // Another student's to-do answers as if it did not exist. For the deletion, `deleteTodo` removes
  // no row, finds that the id still exists, and refuses.
  for (const reply of [
    await omid.patch(`/planning/todos/${second.id}/complete`, { complete: true }),
    await omid.delete(`/planning/todos/${second.id}`),
  ]) {
    expect(reply).toMatchObject({ status: 404, success: false });
  }
  expect(await titles('?completed=false')).toEqual(['تست']);

  // A second tap, or a retry after a lost answer, is no failure.
  expect(await sara.delete(`/planning/todos/${second.id}`)).toMatchObject({ status: 200 });
  // Now the row is gone for everybody, so the same lack of a deleted row counts as success.
  expect(await sara.delete(`/planning/todos/${second.id}`)).toMatchObject({ status: 200 });
  expect(await titles()).toEqual(['مرور فصل ۲']);
});

// Each row is laid over a valid body, so just one field is wrong. `urgent` fails by its case
// alone, as `Urgent` is taken above.
test.each([
  [{ title: '  ' }, 'title'],
  [{ title: 'ا'.repeat(301) }, 'title'],
  [{ dueDate: '1405/01/01' }, 'dueDate'],
  [{ priority: 'urgent' }, 'priority'],
])('refuses %o with a sentence', async (wrong, field) => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const reply = await sara.post('/planning/todos', { title: 'تست', priority: 'Low', ...wrong });
  expect(reply).toMatchObject({ status: 400, errors: [{ field }] });
  // A Persian letter in the message shows that the student does not get a validator's English
  // text.
  expect(reply.errors![0]!.message).toMatch(/[آ-ی]/);
  expect((await sara.get('/planning/todos')).data).toEqual([]);
});

test('a list of endless descriptions is full before it has a thousand to-dos', async () => {
  const { signUp, sql } = await startServer();
  const sara = await signUp();
  // Each `ن` takes two bytes in UTF-8, so a description has 10,000 and 150 of them 1,500,000,
  // above the 1,048,576 allowed, while 150 to-dos stay far below 1000. Direct SQL gets past the
  // check in `addTodo`.
  await sql`
    insert into planning.todos (user_id, title, priority, description)
    select ${sara.id}, n, 'Low', repeat('ن', 5000) from generate_series(1, 150) n`;
  expect(await sara.post('/planning/todos', { title: 'تست', priority: 'Low' })).toMatchObject({
    status: 409,
    errorCode: 'Planning.TooMany',
  });
});
