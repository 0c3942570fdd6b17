/*
 * Shows the inputs and results of the negative marks calculator. The calculation itself is left to
 * NegativeMarks; this class pairs its values with labels and formats scores.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { oneDecimal } from '../frame/figures';
import { openTool } from '../frame/tool-memory';
import { NegativeMarks } from './negative-marks';

@Component({
  selector: 'negative-marks-tool',
  imports: [EmptyState, Fa, Icon],
  templateUrl: './negative-marks-tool.html',
  styleUrls: ['../frame/tool.css', './negative-marks-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NegativeMarksTool {
  protected readonly tool = openTool(NegativeMarks);
  /**
   * Refers to members of the tool, so the tool must be initialised above it.
   */
  protected readonly fields = [
    { label: 'کل سوالات', hint: 'مثلاً ۸۴', value: this.tool.total },
    { label: 'پاسخ صحیح', hint: 'مثلاً ۵۰', value: this.tool.correct },
    { label: 'پاسخ غلط', hint: 'مثلاً ۱۰', value: this.tool.wrong },
  ];
  protected readonly oneDecimal = oneDecimal;
  /**
   * Without a sign, so the order does not matter: 60 and 72.5 are 12.5 apart either way.
   */
  protected readonly distance = (score: number, other: number) => oneDecimal(Math.abs(score - other));
}
