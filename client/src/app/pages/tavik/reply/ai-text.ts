import { ChangeDetectionStrategy, Component, computed, input, ViewEncapsulation } from '@angular/core';
import { AiBlockView } from './ai-block';
import { AiTextSession } from './ai-text-session';

/** A whole reply. */
@Component({
  selector: 'ai-text',
  imports: [AiBlockView],
  template: `
    @for (block of blocks(); track block.id) {
      <ai-block [block]="block" />
    }
  `,
  styleUrl: './ai-text.css',
  // One sheet for all its parts, which have no styles of their own. Each rule begins with ai-text.
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiText {
  readonly text = input.required<string>();
  /** While more of it may come. */
  readonly partial = input(false);
  private readonly session = new AiTextSession();
  protected readonly blocks = computed(() => this.session.update(this.text(), !this.partial()));
}
