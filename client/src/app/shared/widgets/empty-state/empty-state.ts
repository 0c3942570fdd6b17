import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Stands where nothing is yet: an icon (slot `icon`), a friendly sentence and what to do about it. */
@Component({
  selector: 'ui-empty-state',
  templateUrl: './empty-state.html',
  styleUrl: './empty-state.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.title]': 'null' }, // the input, written as an attribute, would show as a tooltip
})
export class EmptyState {
  readonly title = input('');
  readonly hint = input('');
}
