import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A still picture of the panel in a phone. All its texts and figures are samples. */
@Component({
  selector: 'app-schools-phone',
  imports: [Icon],
  templateUrl: './schools-phone.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'lp-phone audience-phone', 'aria-hidden': 'true' },
})
export class SchoolsPhone {}
