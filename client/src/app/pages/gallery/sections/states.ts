import { ChangeDetectionStrategy, Component } from '@angular/core';
import { UiButton } from '../../../shared/widgets/button/button';
import { EmptyState } from '../../../shared/widgets/empty-state/empty-state';
import { Icon } from '../../../shared/widgets/icon/icon';
import { Spinner } from '../../../shared/widgets/spinner/spinner';

@Component({
  selector: 'app-gallery-states',
  imports: [EmptyState, Icon, Spinner, UiButton],
  templateUrl: './states.html',
  styleUrls: ['./section.css', './states.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class States {}
