import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';
import type { AvatarPreset } from '#contract/profile-presets';
import { firstLetter } from '#app/shared/persian/first-letter';

/** A user's picture: the uploaded photo, else the chosen preset, else the first letter of the name. */
@Component({
  selector: 'app-profile-avatar',
  templateUrl: './profile-avatar.html',
  styleUrl: './profile-avatar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[style.--av]': "fluid() ? null : size() + 'px'",
    '[style.background]': 'background()',
  },
})
export class ProfileAvatar {
  readonly imageUrl = input<string | null | undefined>(null);
  readonly presetKey = input<string | null | undefined>(null);
  readonly presets = input<readonly AvatarPreset[]>([]);
  readonly name = input('');
  /** In px. */
  readonly size = input(80);
  /** Takes the size from the CSS variable --av. */
  readonly fluid = input(false);
  /** The background of a letter. */
  readonly tint = input<string | null | undefined>(null);

  /** A new address is tried anew. */
  protected readonly broken = linkedSignal({ source: this.imageUrl, computation: () => false });
  protected readonly preset = computed(() => this.presets().find(({ key }) => key === this.presetKey()));
  protected readonly background = computed(() => this.preset()?.gradient ?? this.tint() ?? null);
  protected readonly initial = computed(() => firstLetter(this.name()));
}
