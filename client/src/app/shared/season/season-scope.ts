import { Directive, inject } from '@angular/core';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';

/** A surface that dresses up for the season: it hands the season's colours down to all that it holds. */
@Directive({
  selector: '[appSeasonScope]',
  host: {
    '[class.sx-on]': 'seasons.season()',
    '[attr.data-season]': 'seasons.season()',
    // so that what lies behind the content stays before the ground
    '[style.isolation]': "seasons.season() ? 'isolate' : null",
    '[style.--sx-glow]': "seasons.vars()?.['--sx-glow']",
    '[style.--sx-accent]': "seasons.vars()?.['--sx-accent']",
    '[style.--sx-accent-2]': "seasons.vars()?.['--sx-accent-2']",
  },
})
export class SeasonScope {
  protected readonly seasons = inject(SeasonalThemeService);
}
