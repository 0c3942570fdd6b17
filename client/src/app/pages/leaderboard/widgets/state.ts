/*
 * Fills the place of a board with a message, either for emptiness or for an error. The kind
 * decides the icon, the role announced to screen readers and whether there is a button to try
 * again. The loading itself is left to the parent, which hears of the click through retry.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Stands in place of a board that is empty or did not come. */
@Component({
  selector: 'lb-state',
  imports: [EmptyState, Icon, UiButton],
  template: `
    <ui-empty-state [title]="title()" [hint]="hint()">
      <app-icon icon [name]="kind() === 'error' ? 'warning' : icon()" [size]="48" />
      @if (kind() === 'error') {
        <button ui-button type="button" variant="outline" (click)="retry.emit()">دوباره تلاش کن</button>
      }
    </ui-empty-state>
  `,
  styles: `
    :host {
      display: block;
    }
    app-icon {
      animation: float 3.6s ease-in-out infinite;
    }
    @keyframes float {
      50% {
        transform: translateY(-5px);
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.role]': "kind() === 'error' ? 'alert' : 'status'", '[attr.title]': 'null' },
})
export class State {
  readonly kind = input<'empty' | 'error'>('empty');
  /**
   * Written as a static attribute, a title would also stay on the element and show as a browser
   * tooltip, which the host binding to null prevents.
   */
  readonly title = input.required<string>();
  readonly hint = input('');
  /**
   * This counts only for the empty kind; an error has its own icon.
   */
  readonly icon = input('trophy');
  readonly retry = output();
}
