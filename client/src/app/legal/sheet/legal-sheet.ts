import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { ABOVE_ALL } from '#app/shared/modals/overlay';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import type { LegalDocKey } from '../documents/legal-document';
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
  providers: [{ provide: ABOVE_ALL, useValue: true }],
  styles: 'div { outline: 0; }',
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

  private readonly text = viewChild<ElementRef<HTMLElement>>('text');
  private key?: LegalDocKey;

  constructor() {
    effect(() => {
      const target = this.service.target();
      const switched = this.key && target && this.key !== target.key;
      this.key = target?.key;
      // By then the document is drawn and the sheet stands at its place.
      queueMicrotask(() =>
        setTimeout(() => {
          if (switched) this.beginAnew();
          if (target?.fragment) scrollToAnchor(target.fragment, this.prefix, false);
        }),
      );
    });
  }

  protected close() {
    this.service.close();
  }

  /** The link that led here is gone with its document, and took the focus and the reader's place along. */
  private beginAnew() {
    const text = this.text()?.nativeElement;
    text?.focus({ preventScroll: true });
    text?.scrollIntoView({ block: 'start', behavior: 'instant' });
  }
}
