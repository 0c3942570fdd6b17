import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { SeasonName } from '#contract/season';

/** What passes far behind everything else, on the coach's banner above all. */
@Component({
  selector: 'app-season-sky',
  templateUrl: './season-sky.html',
  styleUrls: ['./season-sky.css', './stillness.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonSky {
  readonly season = input.required<SeasonName>();
  readonly banner = input(false);
}
