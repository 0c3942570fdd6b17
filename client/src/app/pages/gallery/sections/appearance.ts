/*
 * Puts the theme, mode and text size choices on the gallery page. It provides no AppearanceService
 * of its own, so it works with the instance from outside and not with a sample copy.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { textSizeLimits } from '#contract/rules/text-size';
import { AppearanceService, type ThemeMode } from '#app/core/appearance/appearance-service';
import { themes } from '#app/core/appearance/themes';
import { Fa } from '#app/shared/persian/fa';
import { Switch } from '#app/shared/forms/switch';

@Component({
  selector: 'app-gallery-appearance',
  imports: [Fa, Switch],
  templateUrl: './appearance.html',
  styleUrls: ['../../../../styles/slider.css', './appearance.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Appearance {
  protected readonly appearance = inject(AppearanceService);
  protected readonly themes = themes;
  protected readonly sizes = textSizeLimits;
  /**
   * Each pair is the mode's value and its Persian label.
   */
  protected readonly modes: [ThemeMode, string][] = [
    ['light', 'روشن'],
    ['dark', 'تیره'],
    ['system', 'مثل دستگاه'],
  ];
}
