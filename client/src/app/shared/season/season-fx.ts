import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { SeasonLayer } from './layer/season-layer';
import type { SeasonPlacement } from './placements';

/**
 * What a surface wears in the season, behind its content. It covers the nearest positioned ancestor, which
 * carries `appSeasonScope`. The drawings are loaded when there is a season to wear.
 */
@Component({
  selector: 'app-season-fx',
  imports: [SeasonLayer],
  template: `
    @if (seasons.season(); as season) {
      @defer {
        <app-season-layer [season]="season" [placement]="placement()" [calm]="calm()" />
      }
    }
  `,
  styles: ':host { display: contents; border-radius: inherit }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonFx {
  protected readonly seasons = inject(SeasonalThemeService);
  readonly placement = input.required<SeasonPlacement>();
  /** While the user should not be distracted, everything holds still. */
  readonly calm = input(false);
}
