import { ChangeDetectionStrategy, Component } from '@angular/core';
import { todoPriorities, type TodoPriority } from '#contract/rules/todo';
import { priorityLooks } from '#app/features/planning/todo-priorities';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { openTool } from '../frame/tool-memory';
import { Todos } from './todos';

@Component({
  selector: 'todos-tool',
  imports: [EmptyState, Fa, Icon, Spinner, UiButton],
  templateUrl: './todos-tool.html',
  styleUrls: ['../frame/tool.css', './todos-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TodosTool {
  protected readonly tool = openTool(Todos);
  protected readonly priorities = todoPriorities.map(id => {
    // `toolColor` is used where a priority has one, else its ordinary `color`.
    const { label, color, toolColor = color } = priorityLooks[id];
    return { id, label, color: toolColor };
  });

  /** A value that only a later server knows shows as it came. */
  protected priorityOf(value: string) {
    const unknown = { label: value, color: 'var(--color-text-muted)' };
    return this.priorities.find(({ id }) => id === value) ?? unknown;
  }

  protected choose(value: string) {
    // The cast checks nothing at run time, so the value should be an id out of `priorities`,
    // which, unlike `priorityOf`, allows for no unknown one.
    this.tool.priority.set(value as TodoPriority);
  }
}
