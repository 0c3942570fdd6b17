import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BackButton } from '../../../shared/widgets/back-button/back-button';
import { Icon } from '../../../shared/widgets/icon/icon';
import { PageHeader } from '../../../shared/widgets/page-header/page-header';
import { ProfileCover } from '../../../shared/widgets/profile-cover/profile-cover';

@Component({
  selector: 'app-gallery-headers',
  imports: [BackButton, Icon, PageHeader, ProfileCover],
  templateUrl: './headers.html',
  styleUrls: ['./section.css', './headers.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Headers {}
