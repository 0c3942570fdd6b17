import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A label, the control, and below it what is wrong, what to mind, or a hint. */
@Component({
  selector: 'app-field',
  imports: [Icon],
  templateUrl: './field.html',
  styleUrl: './field.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field', '[class.bad]': '!!error()', '[class.off]': 'disabled()' },
})
export class Field {
  /** The id of the control. */
  readonly for = input.required<string>();
  readonly label = input.required<string>();
  readonly hint = input('');
  readonly error = input('');
  readonly warning = input('');
  readonly disabled = input(false);
}
