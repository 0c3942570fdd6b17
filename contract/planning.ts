import * as z from 'zod';
import { MAX_TODO_TITLE_LENGTH, todoPriorities, type TodoPriority } from './rules/todo';

export type { TodoPriority };

export const CreateTodoRequest = z.object({
  title: z
    .string('عنوان وظیفه را بنویسید.')
    .trim()
    .min(1, 'عنوان وظیفه را بنویسید.')
    .max(MAX_TODO_TITLE_LENGTH, 'عنوان وظیفه خیلی بلند است.'),
  description: z.string().trim().max(5000, 'توضیحات خیلی بلند است.').optional(),
  /** A day as yyyy-mm-dd. */
  dueDate: z.iso.date('تاریخ سررسید درست نیست.').optional(),
  priority: z.enum(todoPriorities, 'اولویت درست نیست.'),
});
export type CreateTodoRequest = z.infer<typeof CreateTodoRequest>;

export interface Todo {
  id: string;
  title: string;
  description?: string | null;
  /** A day as yyyy-mm-dd. */
  dueDate?: string | null;
  priority: TodoPriority;
  isCompleted: boolean;
  subjectName?: string | null;
}

export const TodoQuery = z.object({
  completed: z
    .enum(['true', 'false'])
    .transform(text => text === 'true')
    .optional(),
  /** The day on which they are due. */
  date: z.iso.date('تاریخ درست نیست.').optional(),
});

export const TodoCompletion = z.object({ complete: z.boolean() });

export interface PlanningEndpoints {
  /** The newest first. */
  'GET /planning/todos': { query: z.infer<typeof TodoQuery>; reply: Todo[] };
  'POST /planning/todos': { body: CreateTodoRequest; reply: Todo };
  'PATCH /planning/todos/:id/complete': { body: z.infer<typeof TodoCompletion>; reply: Todo };
  'DELETE /planning/todos/:id': { reply: void };
}
