/*
 * Lists the four seasons for the samples, with one shared signal for showing them calm.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import type { SeasonName } from '#contract/season';
import { SeasonSample } from './season-sample';

@Component({
  selector: 'app-gallery-seasons',
  imports: [SeasonSample],
  templateUrl: './seasons.html',
  styleUrls: ['./section.css', './seasons.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Seasons {
  protected readonly isCalm = signal(false);
  /**
   * Pairs of the season's value, typed so that a misspelt one won't compile, and its Persian
   * label.
   */
  protected readonly seasons: [SeasonName, string][] = [
    ['spring', 'بهار'],
    ['summer', 'تابستان'],
    ['autumn', 'پاییز'],
    ['winter', 'زمستان'],
  ];
}
