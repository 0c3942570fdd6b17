/*
 * Connects the template for the list of mistakes and its form to the state in Mistakes. That
 * object outlives this component within the screen, so a half-written draft is still there on
 * reopening, while the filter is reset and the list reloaded.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { formatShortDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { openTool } from '../frame/tool-memory';
import { Mistakes } from './mistakes';

@Component({
  selector: 'mistakes-tool',
  imports: [EmptyState, Fa, Icon, Spinner, UiButton],
  templateUrl: './mistakes-tool.html',
  styleUrls: ['../frame/tool.css', '../frame/entries.css', './mistakes-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MistakesTool {
  protected readonly tool = openTool(Mistakes);
  protected readonly formatDate = formatShortDate;
}
