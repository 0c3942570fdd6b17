/*
 * Draws one table block of a reply, whose cells arrive already converted and cut to the limits on
 * rows and columns.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { AiInline } from './ai-inline';
import { AiScroller } from './ai-scroller';
import type { BlockOf } from './reply-tree';

@Component({
  selector: 'ai-table',
  imports: [AiInline, AiScroller],
  templateUrl: './ai-table.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiTable {
  readonly block = input.required<BlockOf<'table'>>();
}
