import { Injectable, signal } from '@angular/core';

const STYLESHEET = 'katex/katex.min.css';
const MAX_KEPT = 300;

/** Typesets formulas. It is loaded when the first one is to be shown. */
@Injectable({ providedIn: 'root' })
export class AiMathEngine {
  private readonly _ready = signal(false);
  readonly ready = this._ready.asReadonly();
  private typesetter?: typeof import('katex').default;
  private loading?: Promise<void> | undefined;
  private readonly kept = new Map<string, string | null>();

  /** May be called again and again, also after it has failed. */
  ensure() {
    this.loading ??= this.load().catch(() => (this.loading = undefined));
  }

  /** The formula as markup, or null for one that can't be typeset. */
  render(tex: string, display: boolean): string | null {
    const key = (display ? 'd:' : 'i:') + tex;
    const known = this.kept.get(key);
    if (known !== undefined) return known;
    const markup = this.typeset(tex, display);
    if (this.kept.size > MAX_KEPT) this.kept.clear();
    this.kept.set(key, markup);
    return markup;
  }

  private typeset(tex: string, displayMode: boolean): string | null {
    try {
      return this.typesetter!.renderToString(tex, {
        displayMode,
        throwOnError: true,
        output: 'htmlAndMathml',
        trust: false, // no links, pictures, classes or styles
        strict: 'ignore',
        maxSize: 30,
        maxExpand: 300,
      });
    } catch {
      return null;
    }
  }

  private async load() {
    if (!document.querySelector('link[data-ai-math]')) {
      const link = document.createElement('link');
      link.rel = 'stylesheet';
      link.href = STYLESHEET;
      link.dataset['aiMath'] = '';
      document.head.append(link);
    }
    this.typesetter = (await import('katex')).default;
    this._ready.set(true);
  }
}
