import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { SeasonName } from '#contract/season';

/** The season's figure in the corner of a surface. */
@Component({
  selector: 'app-season-corner',
  templateUrl: './season-corner.html',
  styleUrls: ['./season-corner.css', './stillness.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonCorner {
  readonly season = input.required<SeasonName>();
  /** In summer: a slice of melon in place of the sun. */
  readonly melon = input(false);

  protected readonly rays = Array.from({ length: 12 }, (_, i) => i * 30);
}
