/*
 * Puts together what one season shows on one surface. Season, placement and calm come in as inputs
 * and, with the theme service's word on motion, go to the host element as attributes and classes.
 * The placement also picks the slots for the server's pictures. The layer is hidden from screen
 * readers.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import type { SeasonName } from '#contract/season';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { SeasonParticles } from '../particles/season-particles';
import { placementSlots, type SeasonPlacement } from '../placements';
import { ThemeAsset } from '../theme-asset/theme-asset';
import { snowCap } from './edge-shapes';
import { SeasonCorner } from './season-corner';
import { SeasonEdge } from './season-edge';
import { SeasonFlyers } from './season-flyers';
import { SeasonSky } from './season-sky';

/** One season on one surface: the server's pictures where there are any, else our own drawings. */
@Component({
  selector: 'app-season-layer',
  imports: [SeasonCorner, SeasonEdge, SeasonFlyers, SeasonParticles, SeasonSky, ThemeAsset],
  templateUrl: './season-layer.html',
  styleUrl: './season-layer.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    'aria-hidden': 'true',
    '[attr.data-season]': 'season()',
    '[attr.data-placement]': 'placement()',
    '[class.still]': '!seasons.motionAllowed()',
    '[class.calm]': 'calm()',
  },
})
export class SeasonLayer {
  /**
   * Not private, because the host binding for the 'still' class reads it.
   */
  protected readonly seasons = inject(SeasonalThemeService);
  readonly season = input.required<SeasonName>();
  readonly placement = input.required<SeasonPlacement>();
  readonly calm = input(false);

  /**
   * Some slots can be undefined: 'rank' has no lower edge, and 'header' has no corner.
   */
  protected readonly slots = computed(() => placementSlots[this.placement()]);
  protected readonly snowCap = snowCap;
}
