import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { AiCode } from './ai-code';
import { AiInline } from './ai-inline';
import { AiMath } from './ai-math';
import { AiScroller } from './ai-scroller';
import { AiTable } from './ai-table';
import type { AiBlock, AiListItem, BlockOf } from './reply-tree';
import { listNumber } from './text-direction';

/** The page has headings of its own, down to this level. */
const PAGE_LEVELS = 3;

/** A paragraph, list, table or other block of a reply. */
@Component({
  selector: 'ai-block',
  imports: [AiCode, AiInline, AiMath, AiScroller, AiTable, NgTemplateOutlet],
  templateUrl: './ai-block.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiBlockView {
  readonly block = input.required<AiBlock>();

  protected readonly levelOf = (depth: number) => Math.min(6, depth + PAGE_LEVELS);

  /** Templates know no types. */
  protected readonly asList = (list: BlockOf<'list'>) => list;

  protected markerOf({ ordered, start, dir }: BlockOf<'list'>, { task }: AiListItem, index: number) {
    if (task) return null; // it has a box
    return ordered ? `${listNumber(start + index, dir === 'rtl')}.` : '•';
  }
}
