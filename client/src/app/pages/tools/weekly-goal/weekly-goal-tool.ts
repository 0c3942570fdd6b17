/*
 * Puts the weekly goal tool on screen. The class keeps no state or rules itself: its template
 * reads everything from the WeeklyGoal that openTool returns, and formats minutes with formatMins.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { formatMins } from '../frame/format-mins';
import { openTool } from '../frame/tool-memory';
import { ToolRing } from '../frame/tool-ring';
import { WeeklyGoal } from './weekly-goal';

@Component({
  selector: 'weekly-goal-tool',
  imports: [Fa, Icon, SectionState, Spinner, ToolRing, UiButton],
  templateUrl: './weekly-goal-tool.html',
  styleUrls: ['../frame/tool.css', './weekly-goal-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WeeklyGoalTool {
  /**
   * The class itself is passed, not an instance, so openTool decides which WeeklyGoal the template
   * gets.
   */
  protected readonly tool = openTool(WeeklyGoal);
  protected readonly formatMins = formatMins;
}
