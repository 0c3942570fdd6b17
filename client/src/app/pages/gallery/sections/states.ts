import { ChangeDetectionStrategy, Component } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

@Component({
  selector: 'app-gallery-states',
  imports: [EmptyState, Icon, Spinner, UiButton],
  templateUrl: './states.html',
  styleUrls: ['./section.css', './states.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class States {}
