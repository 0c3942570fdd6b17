/*
 * Shows a block of code, plain at first and highlighted once it is complete and its language is
 * known. An effect follows the inputs and puts the coloured runs into tokens.
 */
import { ChangeDetectionStrategy, Component, computed, effect, input, signal } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { copied } from '../copied';
import { AiScroller } from './ai-scroller';
import { type CodeRun, highlightCode } from './highlight-code';

/** Longer code is cut off until its reader wants all of it. */
const SHORT_LINES = 18;

@Component({
  selector: 'ai-code',
  imports: [AiScroller, Icon],
  templateUrl: './ai-code.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiCode {
  readonly code = input.required<string>();
  readonly lang = input<string | null>(null);
  /** While more of it may come, it stays plain. */
  readonly closed = input(true);

  protected readonly tokens = signal<CodeRun[] | null>(null);
  protected readonly open = signal(false);
  protected readonly copied = copied();
  /**
   * 18 lines still show in full and 19 count as long. Code that is still growing doesn't, so it
   * isn't cut off while it arrives.
   */
  protected readonly long = computed(() => this.closed() && this.code().split('\n').length > SHORT_LINES);

  constructor() {
    effect(onCleanup => {
      // Both are read before the early return and outside the promise, so the effect depends on
      // them in either case.
      const [code, lang] = [this.code(), this.lang()];
      if (!this.closed() || !lang) return this.tokens.set(null);
      // Highlighting may finish after the inputs have changed; the cleanup makes that late answer
      // count for nothing.
      let isCurrent = true;
      onCleanup(() => (isCurrent = false));
      void highlightCode(code, lang).then(tokens => isCurrent && this.tokens.set(tokens));
    });
  }
}
