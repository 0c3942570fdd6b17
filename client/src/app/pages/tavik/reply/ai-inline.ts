/*
 * Renders the inline nodes of a reply, with Persian digits in right-to-left text and with links
 * inside the app handled by the router.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { AiMath } from './ai-math';
import type { AiInlineNode } from './reply-tree';
import { persianDigitsInText } from './text-direction';

/** What stands within a line. */
@Component({
  selector: 'ai-inline',
  imports: [AiMath],
  templateUrl: './ai-inline.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiInline {
  readonly nodes = input.required<AiInlineNode[]>();
  readonly rtl = input(true);
  private readonly router = inject(Router);

  protected readonly digits = (text: string) => (this.rtl() ? persianDigitsInText(text) : text);

  /**
   * Other links keep the browser's own behaviour. For internal ones it is prevented, or the
   * browser would load the whole page anew and lose the app's state.
   */
  protected follow(event: Event, { href, internal }: { href: string; internal: boolean }) {
    if (!internal) return;
    event.preventDefault();
    void this.router.navigateByUrl(href);
  }
}
