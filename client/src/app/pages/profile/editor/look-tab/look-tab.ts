/*
 * Gives the look tab its view of the profile and passes a chosen photo on to ProfileLook. That
 * service is injected, not provided here, so the tab works on the same pending photo and upload
 * state as the editor around it. The user comes in as an input, and the preset keys follow from
 * it.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import type { UserRecord } from '#contract/identity';
import type { ProfilePresets } from '#contract/profile';
import { ColorButton } from '#app/shared/forms/color-button/color-button';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileCover } from '#app/shared/widgets/profile-cover/profile-cover';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { type PhotoSlot, PROFILE_IMAGE_TYPES, ProfileLook } from './profile-look';

/** The cover, the avatar and the colour of the profile. */
@Component({
  selector: 'look-tab',
  imports: [ColorButton, Icon, ProfileCover, Spinner, UiButton],
  templateUrl: './look-tab.html',
  styleUrl: './look-tab.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LookTab {
  protected readonly look = inject(ProfileLook);
  readonly user = input.required<UserRecord>();
  readonly presets = input<ProfilePresets | null>(null);
  readonly accent = input('');

  protected readonly imageTypes = PROFILE_IMAGE_TYPES.join(',');
  /**
   * An uploaded picture wins over a preset: while there is an address the key is null, so no
   * preset counts as the chosen one.
   */
  protected readonly coverKey = computed(() => (this.user().coverUrl ? null : this.user().coverPreset));
  protected readonly avatarKey = computed(() => (this.user().avatarUrl ? null : this.user().avatarPreset));

  protected isAccent(color: string): boolean {
    return color.toLowerCase() === this.accent().toLowerCase();
  }

  protected choose(slot: PhotoSlot, chooser: HTMLInputElement) {
    // The file has to be taken out before the chooser is emptied, because that clears its files
    // too. With nothing chosen, file is undefined and nothing happens.
    const [file] = chooser.files ?? [];
    chooser.value = ''; // so that the same file can be chosen again
    if (file) this.look.choosePhoto(slot, file);
  }
}
