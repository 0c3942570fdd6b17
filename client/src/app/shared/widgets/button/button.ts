import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';

export type ButtonVariant = 'primary' | 'soft' | 'outline' | 'ghost' | 'danger';
export type ButtonSize = 'sm' | 'md' | 'lg';

/** The app's button. Also for links that should look like one. */
@Component({
  selector: 'button[ui-button], a[ui-button]',
  template: '<ng-content />',
  styleUrl: './button.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[class]': "'uib uib-' + variant() + ' uib-' + size()",
    '[class.uib-block]': 'block()',
  },
})
export class UiButton {
  readonly variant = input<ButtonVariant>('primary');
  readonly size = input<ButtonSize>('md');
  /** As wide as the place it stands in. */
  readonly block = input(false, { transform: booleanAttribute });
}
