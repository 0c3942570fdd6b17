import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Saving } from '#app/core/api/saving';
import { Icon } from '#app/shared/widgets/icon/icon';

/** What became of a form's last request, or that it takes its time. */
@Component({
  selector: 'app-form-status',
  imports: [Icon],
  templateUrl: './form-status.html',
  styleUrl: './form-status.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FormStatus {
  readonly request = input.required<Saving>();
  protected readonly slowMessage = 'اینترنت کند است، کمی صبر کنید.';
}
