import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import type { CoverPreset } from '#contract/profile-presets';
import { BackButton } from '#app/shared/widgets/back-button/back-button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileCover } from '#app/shared/widgets/profile-cover/profile-cover';

/** The upper end of a profile: its cover, with the way back and what can be done with the page. */
@Component({
  selector: 'profile-cover-bar',
  imports: [BackButton, Icon, ProfileCover],
  templateUrl: './profile-cover-bar.html',
  styleUrl: './profile-cover-bar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileCoverBar {
  readonly imageUrl = input<string | null>(null);
  readonly presetKey = input<string | null>(null);
  readonly presets = input<readonly CoverPreset[]>([]);
  /** The link has just been passed on. */
  readonly shared = input(false);
  /** The profile is somebody else's. */
  readonly viewer = input(false);
  readonly changeCover = output();
  readonly share = output();
}
