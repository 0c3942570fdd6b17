import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** What it turns on: paper, something filled with the primary colour, or anything in the colour of its text. */
export type SpinnerSurface = 'surface' | 'primary' | 'current';

/** One quarter of the clock's ring, turning. */
@Component({
  selector: 'ui-spinner',
  templateUrl: './spinner.html',
  styleUrl: './spinner.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-on]': 'on()', '[style.width.px]': 'size()', '[style.height.px]': 'size()' },
})
export class Spinner {
  /** In px. */
  readonly size = input(24);
  readonly on = input<SpinnerSurface>('surface');
}
