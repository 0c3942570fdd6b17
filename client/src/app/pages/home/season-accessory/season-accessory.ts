/*
 * Supplies the template with the current season, whether the theme has an asset for the banner
 * accessory, and the numbers for a drawn wreath. The season and the asset come from the shared
 * theme service, so they follow it without any loading here. The host is hidden from screen
 * readers.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { seasonAssetKeys } from '#app/core/season/season-assets';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { ThemeAsset } from '#app/shared/season/theme-asset/theme-asset';

/** What the coach wears in the season, drawn over its picture. */
@Component({
  selector: 'app-season-accessory',
  imports: [ThemeAsset],
  templateUrl: './season-accessory.html',
  styleUrl: './season-accessory.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true' },
})
export class SeasonAccessory {
  private readonly seasons = inject(SeasonalThemeService);
  protected readonly key = seasonAssetKeys.bannerAccessory;
  protected readonly season = this.seasons.season;
  /**
   * Null is the service's sign for no asset; any other value counts as one.
   */
  protected readonly hasAsset = computed(() => this.seasons.asset(this.key) !== null);

  /**
   * Five even steps of 72, which make 360 together.
   */
  protected readonly petals = [0, 72, 144, 216, 288];
  /**
   * Sizes and colours mirror around the middle entry, the largest and, with the smallest `y`, the
   * highest.
   */
  protected readonly crown = [
    { x: 126, y: 32, scale: 0.8, color: '#ffc2d9' },
    { x: 148, y: 14, scale: 0.9, color: '#ffffff' },
    { x: 176, y: 8, scale: 1, color: '#ffa8c8' },
    { x: 204, y: 14, scale: 0.9, color: '#ffffff' },
    { x: 228, y: 32, scale: 0.8, color: '#ffc2d9' },
  ];
}
