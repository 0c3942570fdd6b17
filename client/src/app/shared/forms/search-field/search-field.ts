import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A quiet box for searching, which a button empties. */
@Component({
  selector: 'app-search-field',
  imports: [Icon],
  templateUrl: './search-field.html',
  // with large letters on a small phone its end would be cut off
  styles: '::placeholder { font-size: min(1em, 4.7vw); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'field' },
})
export class SearchField {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly maxlength = input<number | string | null>(null);
  readonly text = model.required<string>();
}
