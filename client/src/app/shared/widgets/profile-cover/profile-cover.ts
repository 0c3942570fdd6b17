import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { CoverPreset } from '#contract/profile-presets';

const DEFAULT_PRESET: CoverPreset = {
  key: 'aurora',
  name: 'شفق قطبی',
  gradient: 'linear-gradient(135deg,#0F172A 0%,#1E3A8A 45%,#7C3AED 100%)',
  pattern: 'aurora',
  accent: '#818CF8',
};

/** The banner behind a profile: the uploaded image, else the chosen preset. */
@Component({
  selector: 'app-profile-cover',
  templateUrl: './profile-cover.html',
  styleUrl: './profile-cover.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[style.--cover-h]': "fluid() ? null : height() + 'px'",
    '[style.background]': 'preset().gradient',
  },
})
export class ProfileCover {
  readonly imageUrl = input<string | null | undefined>(null);
  readonly presetKey = input<string | null | undefined>(null);
  readonly presets = input<readonly CoverPreset[]>([]);
  /** In px. */
  readonly height = input(200);
  /** Takes the height from the CSS variable --cover-h. */
  readonly fluid = input(false);

  protected readonly preset = computed(
    () => this.presets().find(({ key }) => key === this.presetKey()) ?? DEFAULT_PRESET,
  );
}
