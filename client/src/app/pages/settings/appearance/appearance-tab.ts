/*
 * Lets the student choose theme, light or dark mode, font size, motion, seasonal effects and
 * sound. The choices live in the appearance, season and sound services; this class reads their
 * signals and writes back through their setters, so there is no draft and no save step. Toasts
 * confirm only a new theme and a reset.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import type { AppTheme } from '#app/core/appearance/app-theme';
import { AppearanceService, type ThemeMode } from '#app/core/appearance/appearance-service';
import { themes } from '#app/core/appearance/themes';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { SoundService } from '#app/features/sounds/sound-service';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { Switch } from '#app/shared/forms/switch';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { InstallRow } from '../rows/install-row';
import { WidgetRow } from '../rows/widget-row';
import { SettingsToasts } from '../settings-toast';

/** How the app looks and sounds. Whatever is chosen holds at once. */
@Component({
  selector: 'app-appearance-tab',
  imports: [Fa, Icon, InstallRow, Radio, RadioGroup, Switch, UiButton, WidgetRow],
  templateUrl: './appearance-tab.html',
  styleUrl: '../../../../styles/slider.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AppearanceTab {
  private readonly season = inject(SeasonalThemeService);
  private readonly sounds = inject(SoundService);
  private readonly toasts = inject(SettingsToasts);
  protected readonly appearance = inject(AppearanceService);

  /**
   * Filtered once as the component is built, from a fixed list. A theme whose group is neither
   * 'color' nor 'scene' would appear in neither list.
   */
  protected readonly colorThemes = themes.filter(({ group }) => group === 'color');
  protected readonly sceneThemes = themes.filter(({ group }) => group === 'scene');
  protected readonly modes: { id: ThemeMode; label: string; icon: string }[] = [
    { id: 'light', label: 'روشن', icon: 'sun' },
    { id: 'dark', label: 'تاریک', icon: 'moon' },
    { id: 'system', label: 'سیستم', icon: 'monitor' },
  ];
  /**
   * The place of the current mode in `modes`: 'light' gives 0, 'dark' 1 and 'system' 2. It depends
   * on the order of that array, and a mode that is not in it gives -1.
   */
  protected readonly chosenMode = computed(() =>
    this.modes.findIndex(({ id }) => id === this.appearance.mode()),
  );
  protected readonly isSceneTheme = computed(() => this.appearance.theme().group === 'scene');
  protected readonly seasonFx = this.season.enabled;
  protected readonly soundOn = this.sounds.enabled;

  /**
   * Takes the light palette whatever the current mode is, so a theme's preview stays the same in
   * dark mode.
   */
  protected previewBg({ light }: AppTheme) {
    return `linear-gradient(135deg, ${light.primary}, ${light.accent})`;
  }

  protected setMode(mode: ThemeMode) {
    // A scene theme holds the mode as it is: the call is dropped, and the mode chosen earlier
    // stays in the service.
    if (!this.isSceneTheme()) this.appearance.setMode(mode);
  }

  protected setTheme(id: string) {
    this.appearance.setTheme(id);
    // The name is read back from the service, so this has to come after `setTheme`; before it, the
    // toast would name the old theme.
    this.toasts.show(`پوسته «${this.appearance.theme().name}» اعمال شد`);
  }

  protected onFontScale(event: Event) {
    // An input's value is a string, and the service is given a number.
    this.appearance.setFontScale(Number((event.target as HTMLInputElement).value));
  }

  protected toggleMotion() {
    this.appearance.setReduceMotion(!this.appearance.reduceMotion());
  }

  protected toggleSeasonFx() {
    this.season.setEnabled(!this.seasonFx());
  }

  protected toggleSound() {
    const on = !this.soundOn();
    this.sounds.setEnabled(on);
    // Played only on switching on, and after `setEnabled`, so that the student hears a sample with
    // sound already enabled.
    if (on) this.sounds.play('sessionSaved');
  }

  protected resetAppearance() {
    this.appearance.resetToDefaults();
    // The seasonal effects belong to another service, so they are turned back on separately. The
    // sound switch is not set here.
    this.season.setEnabled(true);
    this.toasts.show('تنظیمات ظاهری به حالت پیش‌فرض برگشت');
  }
}
