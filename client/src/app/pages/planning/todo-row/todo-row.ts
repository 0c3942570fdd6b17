import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { Todo, TodoPriority } from '#contract/planning';
import { formatShortDate } from '#app/shared/persian/dates';
import { readDay } from '#app/shared/persian/month-days';
import { Icon } from '#app/shared/widgets/icon/icon';

const priorityLabels: Record<TodoPriority, string> = {
  Low: 'کم',
  Medium: 'متوسط',
  High: 'زیاد',
  Urgent: 'فوری',
};

@Component({
  selector: 'li[appTodoRow]',
  imports: [Icon],
  templateUrl: './todo-row.html',
  styleUrl: './todo-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TodoRow {
  readonly todo = input.required<Todo>({ alias: 'appTodoRow' });
  readonly toggled = output();
  readonly deleted = output();
  protected readonly priorityLabel = computed(() => priorityLabels[this.todo().priority]);
  protected readonly dueDate = computed(() => formatDate(this.todo().dueDate));
}

/** As ۱۴۰۵/۱/۱ */
function formatDate(date?: string | null): string {
  const day = date && readDay(date);
  return day ? formatShortDate(day) : '';
}
