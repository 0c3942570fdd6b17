/*
 * Loads the to-dos through the planning API and adds, completes and deletes them there. Each
 * answer is then worked into the loaded list without fetching it anew. A failed action leaves the
 * list alone and puts its reason into `actionError`, which `error` shows before a failure to load.
 */
import { computed, inject, signal } from '@angular/core';
import type { Todo, TodoPriority } from '#contract/planning';
import { loading } from '#app/core/api/loading';
import { withFirst } from '#app/core/api/with-first';
import { revalidation } from '#app/core/revalidation';
import { Draft } from '#app/core/drafts/draft';
import { PlanningApi } from '#app/features/planning/planning-api';
import { toolError } from '../frame/tool-error';

/** The planner's to-dos. They change here once the server has changed them. */
export class Todos {
  private readonly planning = inject(PlanningApi);
  private readonly list = loading({ ask: () => this.planning.getTodos(), reloadOn: revalidation });
  readonly todos = computed(() => this.list.data() ?? []);
  readonly busy = this.list.busy;
  /** Why something could not be done, until the list is loaded again. */
  private readonly actionError = signal('');
  readonly error = computed(
    () => this.actionError() || toolError(this.list.failure(), 'برنامه‌ی امروز باز نشد.'),
  );
  readonly completedCount = computed(() => this.todos().filter(({ isCompleted }) => isCompleted).length);
  /**
   * Rounded to whole percent: 2 of 3 give 67. An empty list gives 0 and not NaN.
   */
  readonly completionPct = computed(() =>
    this.todos().length ? Math.round((this.completedCount() / this.todos().length) * 100) : 0,
  );

  readonly draft = new Draft('todo', { title: '' });
  readonly priority = signal<TodoPriority>('Medium');

  open() {
    this.load();
  }

  load() {
    // This is the one place where the message is cleared; an action that succeeds later leaves it
    // standing.
    this.actionError.set('');
    this.list.reload();
  }

  addTodo() {
    if (!this.draft.value().title.trim()) return;
    // Read before the save, so a choice made while it is under way does not change this to-do.
    const priority = this.priority();
    this.draft.save(({ title }, key) => this.planning.createTodo({ title: title.trim(), priority }, key), {
      done: todo => this.list.change(todos => withFirst(todos, todo)),
      failed: failure => {
        this.fail(failure, 'افزودن وظیفه انجام نشد.');
        return true;
      },
    });
  }

  toggleTodo({ id, isCompleted }: Todo) {
    this.planning.completeTodo(id, !isCompleted).subscribe({
      // Sets the very value that was sent, instead of turning round whatever the list holds by
      // now. A new object replaces the old one, and the others stay as they are.
      next: () =>
        this.list.change(todos =>
          todos.map(todo => (todo.id === id ? { ...todo, isCompleted: !isCompleted } : todo)),
        ),
      error: failure => this.fail(failure, 'تغییر وضعیت وظیفه انجام نشد.'),
    });
  }

  deleteTodo(id: string) {
    this.planning.deleteTodo(id).subscribe({
      next: () => this.list.change(todos => todos.filter(todo => todo.id !== id)),
      error: failure => this.fail(failure, 'حذف وظیفه انجام نشد.'),
    });
  }

  private fail(failure: unknown, fallback: string) {
    this.actionError.set(toolError(failure, fallback));
  }
}
