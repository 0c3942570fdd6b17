import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { AiMathEngine } from './ai-math-engine';

/** A formula; its TeX until it can be typeset, and for good where that fails. */
@Component({
  selector: 'ai-math',
  template: `
    @if (html(); as html) {
      <span role="img" [attr.aria-label]="'فرمول: ' + tex()" [innerHTML]="html"></span>
    } @else {
      <code>{{ tex() }}</code>
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { dir: 'ltr', lang: 'en', '[class.display]': 'display()' },
})
export class AiMath {
  readonly tex = input.required<string>();
  readonly display = input(false);
  private readonly engine = inject(AiMathEngine);
  private readonly sanitizer = inject(DomSanitizer);
  protected readonly html = computed(() => {
    const markup = this.engine.ready() ? this.engine.render(this.tex(), this.display()) : null;
    // The typesetter's own output, and the only markup of a reply that reaches the page.
    return markup && this.sanitizer.bypassSecurityTrustHtml(markup);
  });

  constructor() {
    this.engine.ensure();
  }
}
