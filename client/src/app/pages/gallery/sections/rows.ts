/*
 * A gallery section for list rows with their icons, avatars, switches and bars that fill; all
 * samples are in the template, and the class is empty.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FillOnView } from '#app/shared/motion/fill-on-view';
import { Switch } from '#app/shared/forms/switch';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';

@Component({
  selector: 'app-gallery-rows',
  imports: [FillOnView, Icon, ProfileAvatar, Switch],
  templateUrl: './rows.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Rows {}
