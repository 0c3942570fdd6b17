import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { SeasonName } from '#contract/season';
import { bulbs, grass, leafPile, wave, wire } from './edge-shapes';

/** What lies along the lower edge of a surface. */
@Component({
  selector: 'app-season-edge',
  templateUrl: './season-edge.html',
  styleUrls: ['./season-edge.css', './stillness.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonEdge {
  readonly season = input.required<SeasonName>();
  /** In spring, a flower that grows out of the grass. */
  readonly sprout = input(false);

  protected readonly bulbs = bulbs;
  protected readonly grass = grass;
  protected readonly leafPile = leafPile;
  protected readonly wave = wave;
  protected readonly wire = wire;
}
