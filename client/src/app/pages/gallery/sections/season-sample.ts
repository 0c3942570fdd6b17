import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  Injectable,
  input,
  signal,
} from '@angular/core';
import type { SeasonName } from '#contract/season';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { seasonVars } from '#app/core/season/season-palettes';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { SeasonFx } from '#app/shared/season/season-fx';
import { SeasonScope } from '#app/shared/season/season-scope';

/** One season for good, whatever the server says. */
@Injectable()
class ChosenSeason {
  /**
   * Dark mode and reduced motion still follow the app's own settings; only the season is fixed.
   */
  private readonly appearance = inject(AppearanceService);
  /**
   * Winter is just the value before the input is copied in.
   */
  readonly season = signal<SeasonName>('winter');
  readonly dark = this.appearance.isDark;
  readonly motionAllowed = computed(() => !this.appearance.reduceMotion());
  readonly vars = computed(() => seasonVars(this.season(), this.dark()));
  readonly asset = () => null;
}

/** The three surfaces that dress up, in one season. */
@Component({
  selector: 'app-season-sample',
  imports: [SeasonFx, SeasonScope],
  providers: [ChosenSeason, { provide: SeasonalThemeService, useExisting: ChosenSeason }],
  templateUrl: './season-sample.html',
  styleUrl: './season-sample.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonSample {
  /**
   * The same object that children get as SeasonalThemeService, thanks to useExisting; useClass
   * would make a second one that this component never sets.
   */
  private readonly chosen = inject(ChosenSeason);
  readonly season = input.required<SeasonName>();
  readonly name = input.required<string>();
  readonly calm = input(false);

  constructor() {
    // An effect, because a required input can't be read yet while the constructor runs.
    effect(() => this.chosen.season.set(this.season()));
  }
}
