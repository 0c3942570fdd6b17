/*
 * Binds the four to-do endpoints to the functions that run the SQL. The user's id comes from
 * `serve` beside the parsed query, body and path, and goes into each call, where it limits the
 * to-dos touched.
 */
import * as z from 'zod';
import { CreateTodoRequest, TodoCompletion, TodoQuery, type PlanningEndpoints } from '#contract/planning';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { addTodo, completeTodo, deleteTodo, listTodos } from './todos';

/**
 * For both routes with an id. Inside their handlers `params` means the parsed values, not this
 * schema.
 */
const params = z.object({ id: z.uuid() });

export function planningRoutes(api: Api, { sql, now }: Context) {
  const serve = endpoints<PlanningEndpoints>(api);
  serve('GET /planning/todos', { query: TodoQuery }, ({ userId, query }) => listTodos(sql, userId, query));
  serve('POST /planning/todos', { body: CreateTodoRequest, once: true }, ({ userId, newId, body }) =>
    addTodo(sql, { userId, id: newId }, body),
  );
  serve('PATCH /planning/todos/:id/complete', { params, body: TodoCompletion }, ({ userId, params, body }) =>
    completeTodo(sql, userId, { id: params.id, complete: body.complete }, now()),
  );
  serve('DELETE /planning/todos/:id', { params }, ({ userId, params }) =>
    deleteTodo(sql, { userId, id: params.id }),
  );
}
