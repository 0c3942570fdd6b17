import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import type { RequestState } from '../request-state';

/** What became of a form's last request, or that it takes its time. */
@Component({
  selector: 'app-form-status',
  imports: [Icon],
  templateUrl: './form-status.html',
  styleUrl: './form-status.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FormStatus {
  readonly request = input.required<RequestState>();
  protected readonly slowMessage = 'اینترنت کند است، کمی صبر کنید.';
}
