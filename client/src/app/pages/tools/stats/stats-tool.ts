/*
 * Shows the study figures of `Stats`. `formatMins` is also a field, as a template reaches the
 * members of its class but not the imports of the module.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Xp } from '#app/shared/widgets/xp/xp';
import { formatMins } from '../frame/format-mins';
import { openTool } from '../frame/tool-memory';
import { Stats } from './stats';

@Component({
  selector: 'stats-tool',
  imports: [Fa, SectionState, Spinner, Xp],
  templateUrl: './stats-tool.html',
  styleUrls: ['../frame/tool.css', './stats-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StatsTool {
  protected readonly tool = openTool(Stats);
  protected readonly formatMins = formatMins;
}
