/*
 * Loads the student's to-dos, shows them under three filters, and adds, completes and deletes
 * them. The page reads from loaded: the optimistic list wraps it, and the count, the filtered rows
 * and the phase are computed from there. Completing and deleting hand their request to the list,
 * while a new to-do is saved from the draft and enters loaded once the server has answered.
 * showError puts up the message for a refused change for a short time.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, signal } from '@angular/core';
import type { Todo, TodoPriority } from '#contract/planning';
import { MAX_TODO_TITLE_LENGTH, todoPriorities } from '#contract/rules/todo';
import { errorMessage } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { withFirst } from '#app/core/api/with-first';
import { revalidation } from '#app/core/revalidation';
import { OptimisticList } from '#app/core/api/optimistic-list';
import { Draft } from '#app/core/drafts/draft';
import { temporary } from '#app/core/temporary';
import { PlanningApi } from '#app/features/planning/planning-api';
import { priorityLooks } from '#app/features/planning/todo-priorities';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Select } from '#app/shared/forms/select/select';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { JalaliDatepicker } from '#app/shared/widgets/jalali-datepicker/jalali-datepicker';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { TodoRow } from './todo-row/todo-row';

const ERROR_MS = 4000;

/**
 * The filter signal holds a place in this array, and filterNames keeps the same order, so a name
 * and its test cannot drift apart. Place 0 lets every to-do through.
 */
const filters = [
  { name: 'همه', fits: () => true },
  { name: 'در انتظار', fits: ({ isCompleted }: Todo) => !isCompleted },
  { name: 'انجام‌شده', fits: ({ isCompleted }: Todo) => isCompleted },
];

interface TaskForm {
  title: string;
  description: string;
  dueDate: string;
  priority: TodoPriority;
}

/** The student's to-dos, and the form for a new one. */
@Component({
  selector: 'app-planning',
  imports: [
    EmptyState,
    Field,
    FieldControl,
    Icon,
    JalaliDatepicker,
    PageHeader,
    SectionState,
    Select,
    Spinner,
    Tabs,
    TodoRow,
    UiButton,
  ],
  templateUrl: './planning-page.html',
  styleUrl: './planning-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PlanningPage {
  private readonly api = inject(PlanningApi);

  protected readonly loaded = loading({
    ask: () => this.api.getTodos(),
    reloadOn: revalidation,
    fallback: 'بارگذاری وظیفه‌ها انجام نشد.',
  });
  private readonly list = new OptimisticList(this.loaded);
  protected readonly todos = this.list.items;
  protected readonly completedCount = computed(
    () => this.todos().filter(({ isCompleted }) => isCompleted).length,
  );

  protected readonly filterNames = filters.map(({ name }) => name);
  protected readonly filter = signal(0);
  protected readonly filteredTodos = computed(() => this.todos().filter(filters[this.filter()]!.fits));
  protected readonly phase = computed(() => {
    const phase = this.loaded.phase();
    return phase === 'ready' && !this.filteredTodos().length ? 'empty' : phase;
  });

  /** Stays on the device until the student closes the form. */
  protected readonly draft = new Draft<TaskForm>('task', {
    title: '',
    description: '',
    dueDate: '',
    priority: 'Medium',
  });
  protected readonly saving = this.draft.saving.busy;
  protected readonly showForm = signal(false);
  protected readonly maxTitleLength = MAX_TODO_TITLE_LENGTH;
  protected readonly priorities = todoPriorities.map(value => ({
    value,
    label: priorityLooks[value].longLabel,
  }));

  /** What the server refused, for a moment. */
  protected readonly error = temporary('', ERROR_MS);

  constructor() {
    // This only ever opens the form. When the draft is no longer edited the form stays as it is,
    // and closing is left to toggleForm and createTodo.
    effect(() => this.draft.isEdited() && this.showForm.set(true)); // by what was typed before
  }

  protected toggleForm() {
    if (this.showForm()) this.draft.discard();
    this.showForm.update(isShown => !isShown);
  }

  protected createTodo() {
    this.error.clear();
    this.draft.save(
      ({ description, dueDate, ...task }, key) => {
        // The form holds an empty string for a field left blank; it is passed on as undefined, so
        // that a blank description or date counts as not given.
        const more = { description: description || undefined, dueDate: dueDate || undefined };
        return this.api.createTodo({ ...task, ...more }, key);
      },
      {
        done: todo => {
          this.loaded.change(todos => withFirst(todos, todo));
          if (!this.draft.isEdited()) this.showForm.set(false); // or the next one was typed meanwhile
        },
        failed: failure => this.showError(failure, 'افزودن وظیفه انجام نشد. دوباره تلاش کنید.'),
      },
    );
  }

  protected toggleTodo({ id, isCompleted }: Todo) {
    // The row's state at the click is negated once for the list and once for the server, so both
    // are given the same target: an open to-do gives true to each.
    this.list.update(id, { isCompleted: !isCompleted }, this.api.completeTodo(id, !isCompleted), {
      failed: failure => {
        // The to-do may have been deleted while this request was on its way. Its row is gone then,
        // and a message about its state would refer to nothing on the page.
        const isDeleted = !this.todos().some(todo => todo.id === id);
        if (!isDeleted) this.showError(failure, 'تغییر وضعیت وظیفه انجام نشد.');
      },
    });
  }

  protected deleteTodo(id: string) {
    this.list.remove(id, this.api.deleteTodo(id), {
      failed: failure => this.showError(failure, 'حذف وظیفه انجام نشد.'),
    });
  }

  private showError(failure: unknown, fallback: string) {
    this.error.show(errorMessage(failure, fallback));
  }
}
