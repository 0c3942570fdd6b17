import { ChangeDetectionStrategy, Component, inject, input, inputBinding } from '@angular/core';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { LazyPart, lazyPart } from '../widgets/lazy-part/lazy-part';
import type { SeasonPlacement } from './placements';

/**
 * What a surface wears in the season, behind its content. It covers the nearest positioned ancestor, which
 * carries `appSeasonScope`. The drawings are loaded when there is a season to wear.
 */
@Component({
  selector: 'app-season-fx',
  imports: [LazyPart],
  template: `
    @if (seasons.season()) {
      <ng-template [appLazyPart]="layer" />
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
  protected readonly layer = lazyPart(
    () => import('./layer/season-layer'),
    module => module.SeasonLayer,
    inputBinding('season', this.seasons.season),
    inputBinding('placement', this.placement),
    inputBinding('calm', this.calm),
  );
}
