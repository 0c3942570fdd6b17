/*
 * Shows the countdowns and the form for a new one. The state lives in Countdowns, which openTool
 * opens here and closes with the component, so its timer does not run on behind a closed tool.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { jalaliMonthNames } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { padP } from '../frame/figures';
import { openTool } from '../frame/tool-memory';
import { Countdowns } from './countdowns';

@Component({
  selector: 'countdowns-tool',
  imports: [EmptyState, Fa, Icon, UiButton],
  templateUrl: './countdowns-tool.html',
  styleUrls: ['../frame/tool.css', './countdowns-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CountdownsTool {
  protected readonly tool = openTool(Countdowns);
  protected readonly months = jalaliMonthNames;
  protected readonly padP = padP;
  /**
   * Templates cannot reach globals, so the conversion is handed to them as a member.
   */
  protected readonly number = Number;
}
