/*
 * Shows the countdown with its three fields and the presets. The fields hold the tool's own
 * signals, so typing changes what the next start reads, not a countdown under way.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ToolClock } from '../frame/tool-clock';
import { openTool } from '../frame/tool-memory';
import { ToolRing } from '../frame/tool-ring';
import { Timer } from './timer';

@Component({
  selector: 'timer-tool',
  imports: [EmptyState, Icon, ToolClock, ToolRing, UiButton],
  templateUrl: './timer-tool.html',
  styleUrls: ['../frame/tool.css', './timer-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TimerTool {
  protected readonly tool = openTool(Timer);
  protected readonly fields = [
    { label: 'ساعت', value: this.tool.hours },
    { label: 'دقیقه', value: this.tool.minutes },
    { label: 'ثانیه', value: this.tool.seconds },
  ];
  /**
   * Given in minutes alone; `setPreset` splits them, so 60 fills the fields with 1 hour and 0
   * minutes.
   */
  protected readonly presets = [
    { label: '۵ دقیقه', minutes: 5 },
    { label: '۱۵ دقیقه', minutes: 15 },
    { label: '۳۰ دقیقه', minutes: 30 },
    { label: '۱ ساعت', minutes: 60 },
  ];
}
