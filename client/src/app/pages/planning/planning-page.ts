import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import type { Todo, TodoPriority } from '#contract/planning';
import { MAX_TODO_TITLE_LENGTH } from '#contract/rules/todo';
import { errorMessage } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { OptimisticList } from '#app/core/api/optimistic-list';
import { temporary } from '#app/core/temporary';
import { Draft } from '#app/features/knowledge/draft';
import { PlanningApi } from '#app/features/planning/planning-api';
import { IgnoreDoubleTap } from '#app/shared/forms/ignore-double-tap';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { JalaliDatepicker } from '#app/shared/widgets/jalali-datepicker/jalali-datepicker';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { TodoRow } from './todo-row/todo-row';

const FLASH_MS = 4000;

const filters = [
  { name: 'همه', fits: () => true },
  { name: 'در انتظار', fits: ({ isCompleted }: Todo) => !isCompleted },
  { name: 'انجام‌شده', fits: ({ isCompleted }: Todo) => isCompleted },
];

const priorities: readonly { value: TodoPriority; label: string }[] = [
  { value: 'Low', label: 'کم‌اولویت' },
  { value: 'Medium', label: 'متوسط' },
  { value: 'High', label: 'پراولویت' },
  { value: 'Urgent', label: 'فوری' },
];

@Component({
  selector: 'app-planning',
  imports: [
    EmptyState,
    Icon,
    IgnoreDoubleTap,
    JalaliDatepicker,
    PageHeader,
    SectionState,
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
  protected readonly page = loading({
    ask: () => this.api.getTodos(),
    fallback: 'بارگذاری وظیفه‌ها انجام نشد.',
  });
  private readonly list = new OptimisticList<Todo>({
    items: computed(() => this.page.data() ?? []),
    change: this.page.change,
    reload: this.page.reload,
  });
  protected readonly todos = this.list.items;
  protected readonly filter = signal(0);
  protected readonly filterNames = filters.map(({ name }) => name);
  protected readonly filteredTodos = computed(() => this.todos().filter(filters[this.filter()]!.fits));
  protected readonly completedCount = computed(
    () => this.todos().filter(({ isCompleted }) => isCompleted).length,
  );
  /** Those whose change is on its way to the server, so that a second tap doesn't overtake it. */
  private readonly changing = new Set<string>();

  /** Stays on the device until the student closes the form. */
  private readonly draft = new Draft('task', { title: '', description: '', dueDate: '' });
  protected readonly fields = this.draft.fields;
  protected readonly showForm = signal(this.draft.isUnsaved);
  protected readonly newPriority = signal<TodoPriority>('Medium');
  protected readonly priorities = priorities;
  protected readonly titleLength = MAX_TODO_TITLE_LENGTH;
  protected readonly saving = this.draft.saving.busy;

  protected readonly error = temporary('', FLASH_MS);

  constructor() {
    // The answer to a save was lost, and the list shows that the server has it.
    effect(() => {
      const stored = this.todos().find(({ id }) => id === this.draft.newId);
      untracked(() => {
        if (stored?.title !== this.fields.title().trim()) return;
        this.draft.clear();
        this.closeForm();
      });
    });
  }

  protected toggleForm() {
    if (this.showForm()) this.draft.discard();
    this.showForm.update(isShown => !isShown);
  }

  protected createTodo() {
    const { title, description, dueDate } = this.draft.typed();
    if (!title.trim()) return;
    this.error.clear();
    const request = {
      title,
      description: description || undefined,
      dueDate: dueDate || undefined,
      priority: this.newPriority(),
    };
    this.draft.save(this.api.createTodo(request, this.draft.newId), {
      done: todo => {
        // After a lost answer the list may show it already.
        if (this.page.data()) this.page.change(todos => [todo, ...todos.filter(({ id }) => id !== todo.id)]);
        else this.page.reload(); // the list is still on its way, or has never come
        this.draft.clearSaved();
        if (!this.fields.title()) this.closeForm(); // or the next one was typed meanwhile
      },
      failed: failure => this.flashError(failure, 'افزودن وظیفه انجام نشد. دوباره تلاش کنید.'),
    });
  }

  protected toggleTodo({ id, isCompleted }: Todo) {
    if (this.changing.has(id)) return;
    this.changing.add(id);
    const request = this.api.completeTodo(id, !isCompleted);
    this.list.update(id, { isCompleted: !isCompleted }, request, {
      done: () => this.changing.delete(id),
      failed: failure => {
        this.changing.delete(id);
        const isShown = this.todos().some(todo => todo.id === id);
        if (isShown) this.flashError(failure, 'تغییر وضعیت وظیفه انجام نشد.');
      },
    });
  }

  protected deleteTodo(id: string) {
    this.list.remove(id, this.api.deleteTodo(id), {
      failed: failure => this.flashError(failure, 'حذف وظیفه انجام نشد.'),
    });
  }

  private closeForm() {
    this.newPriority.set('Medium');
    this.showForm.set(false);
  }

  /** For a moment. Returns true, as there is nothing left to say. */
  private flashError(failure: unknown, fallback: string): true {
    this.error.show(errorMessage(failure, fallback));
    return true;
  }
}
