/*
 * Turns one to-do into what its list item shows: the look of its priority, its short due date and
 * a class when it is completed. It changes nothing itself; toggled and deleted carry no value, so
 * the parent has to know which to-do the row stands for.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { Todo } from '#contract/planning';
import { priorityLooks } from '#app/features/planning/todo-priorities';
import { formatShortDate } from '#app/shared/persian/dates';
import { readDay } from '#app/shared/persian/month-days';
import { Icon } from '#app/shared/widgets/icon/icon';

/** What is to be done, with the buttons that check and delete it. */
@Component({
  selector: 'li[appTodoRow]',
  imports: [Icon],
  templateUrl: './todo-row.html',
  styleUrl: './todo-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.done]': 'todo().isCompleted' },
})
export class TodoRow {
  readonly todo = input.required<Todo>({ alias: 'appTodoRow' });
  readonly toggled = output();
  readonly deleted = output();
  protected readonly priority = computed(() => priorityLooks[this.todo().priority]);
  /** As ۱۴۰۵/۱/۱ */
  protected readonly dueDate = computed(() => {
    // A to-do without a due date, or with one that readDay gives no day for, ends as empty text.
    const day = readDay(this.todo().dueDate ?? '');
    return day ? formatShortDate(day) : '';
  });
}
