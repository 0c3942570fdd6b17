/*
 * Puts the percentage tool on screen. What is typed goes into the signals of the `Percent` that
 * `openTool` gives, and the result there is computed from them.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { Switch } from '#app/shared/forms/switch';
import { Icon } from '#app/shared/widgets/icon/icon';
import { oneDecimal } from '../frame/figures';
import { openTool } from '../frame/tool-memory';
import { ToolRing } from '../frame/tool-ring';
import { Percent } from './percent';

@Component({
  selector: 'percent-tool',
  imports: [Fa, Icon, Switch, ToolRing],
  templateUrl: './percent-tool.html',
  styleUrls: ['../frame/tool.css', './percent-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PercentTool {
  protected readonly tool = openTool(Percent);
  /**
   * Each `value` is the tool's signal itself and not its present text, so a write through a field
   * reaches the result.
   */
  protected readonly fields = [
    { label: 'تعداد سوالات', hint: 'مثلاً ۸۴', value: this.tool.total },
    { label: 'پاسخ صحیح', hint: 'مثلاً ۵۶', value: this.tool.correct },
    { label: 'پاسخ غلط', hint: '۰', value: this.tool.wrong },
  ];
  protected readonly oneDecimal = oneDecimal;
}
