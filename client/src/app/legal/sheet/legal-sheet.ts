import { ChangeDetectionStrategy, Component, computed, effect, inject } from '@angular/core';
import { Sheet } from '../../shared/widgets/sheet/sheet';
import { legalDocs } from '../documents/legal-docs';
import { legalTitles } from '../documents/legal-tables';
import { LegalSheetService } from '../legal-sheet-service';
import { LegalBody } from '../rendering/legal-body';
import { scrollToAnchor } from '../rendering/scroll-to-anchor';

/** Shows a legal document over the screen the reader came from, and nothing while none is asked for. */
@Component({
  selector: 'app-legal-sheet',
  imports: [LegalBody, Sheet],
  templateUrl: './legal-sheet.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LegalSheet {
  private readonly service = inject(LegalSheetService);
  protected readonly prefix = 'sheet-';
  protected readonly doc = computed(() => {
    const target = this.service.target();
    return target && legalDocs[target.key];
  });
  protected readonly title = computed(() => {
    const target = this.service.target();
    return target ? legalTitles[target.key] : '';
  });

  constructor() {
    effect(() => {
      const fragment = this.service.target()?.fragment;
      // By then the document is drawn and the sheet stands at its place.
      if (fragment) queueMicrotask(() => setTimeout(() => scrollToAnchor(fragment, this.prefix, false)));
    });
  }

  protected close() {
    this.service.close();
  }
}
