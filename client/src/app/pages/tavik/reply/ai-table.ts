import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { AiInline } from './ai-inline';
import type { BlockOf } from './reply-tree';

@Component({
  selector: 'ai-table',
  imports: [AiInline],
  templateUrl: './ai-table.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiTable {
  readonly block = input.required<BlockOf<'table'>>();
}
