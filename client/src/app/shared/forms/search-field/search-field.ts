import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A quiet box for searching, which a button empties. */
@Component({
  selector: 'app-search-field',
  imports: [Icon],
  templateUrl: './search-field.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field' },
})
export class SearchField {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly maxlength = input<number | string | null>(null);
  readonly text = model.required<string>();
}
