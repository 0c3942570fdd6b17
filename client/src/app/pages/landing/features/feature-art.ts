import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** The drawing above a feature's words. */
@Component({
  selector: 'app-feature-art',
  templateUrl: './feature-art.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FeatureArt {
  /** The feature's place in the table. */
  readonly number = input.required<number>();
}
