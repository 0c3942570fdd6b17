/*
 * Shows the breathing exercise and the water counter on one screen. Both come from openTool, which
 * opens them now and closes them with this component, so the exercise starts reset while the water
 * is read from storage again.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { openTool } from '../frame/tool-memory';
import { Breathing } from './breathing';
import { GLASSES, Water } from './water';

@Component({
  selector: 'breathing-tool',
  imports: [Fa, Icon, UiButton],
  templateUrl: './breathing-tool.html',
  styleUrls: ['../frame/tool.css', './breathing-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BreathingTool {
  protected readonly tool = openTool(Breathing);
  protected readonly water = openTool(Water);
  protected readonly places = Array.from({ length: GLASSES }, (_, i) => i + 1);
}
