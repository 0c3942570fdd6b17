/*
 * Keeps the legal sheet's code out of the first load: the dynamic import stands behind a lazy
 * part, which is in the template only while the service has a target.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { LegalSheetService } from '../legal/legal-sheet-service';

/** Loads the legal sheet when a document is asked for. */
@Component({
  selector: 'app-legal-sheet-host',
  imports: [LazyPart],
  template: `
    @if (service.target()) {
      <ng-template [appLazyPart]="sheet" />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LegalSheetHost {
  protected readonly service = inject(LegalSheetService);
  protected readonly sheet = {
    ...lazyPart(
      () => import('../legal/sheet/legal-sheet'),
      module => module.LegalSheet,
    ),
    // Closing goes through the service, whose target decides whether the part stays in the
    // template.
    close: () => this.service.close(),
  };
}
