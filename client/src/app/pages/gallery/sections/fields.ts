import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

@Component({
  selector: 'app-gallery-fields',
  imports: [Icon],
  templateUrl: './fields.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Fields {
  protected readonly passwordShown = signal(false);
}
