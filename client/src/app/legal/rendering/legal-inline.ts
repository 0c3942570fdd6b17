import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { LegalSheetService } from '../legal-sheet-service';
import type { InlinePart } from './inline-parts';
import { isPlainClick, scrollToAnchor } from './scroll-to-anchor';

/** A run of text with its links, flowing in the paragraph around it. */
@Component({
  selector: 'app-legal-inline',
  templateUrl: './legal-inline.html',
  styleUrl: './legal-inline.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LegalInline {
  private readonly router = inject(Router);
  private readonly sheet = inject(LegalSheetService);

  readonly parts = input.required<InlinePart[]>();
  /** In "sheet", links to legal documents open over the current screen instead of leaving it. */
  readonly mode = input<'page' | 'sheet'>('page');
  readonly ownPath = input<string | null>(null);
  readonly idPrefix = input('');

  protected hrefOf(path: string, fragment: string | null) {
    return fragment ? `${path}#${fragment}` : path;
  }

  protected go(event: MouseEvent, path: string, fragment: string | null) {
    if (!isPlainClick(event)) return;
    event.preventDefault();
    if (path === this.ownPath() && fragment) scrollToAnchor(fragment, this.idPrefix(), true);
    else if (this.mode() === 'sheet') this.sheet.open(this.hrefOf(path, fragment));
    else void this.router.navigate([path], fragment ? { fragment } : {});
  }
}
