/*
 * A gallery section for page headers, back buttons and profile covers; the samples are written out
 * in the template, and the class adds no state or behaviour.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BackButton } from '#app/shared/widgets/back-button/back-button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { ProfileCover } from '#app/shared/widgets/profile-cover/profile-cover';

@Component({
  selector: 'app-gallery-headers',
  imports: [BackButton, Icon, PageHeader, ProfileCover],
  templateUrl: './headers.html',
  styleUrls: ['./section.css', './headers.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Headers {}
