/*
 * Shows the short notes. The list, the draft and the requests all belong to the `QuickNote` that
 * `openTool` gives; this class only makes it reachable for the template, for which a protected
 * member is enough.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ListEnd } from '#app/shared/widgets/list-end/list-end';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { openTool } from '../frame/tool-memory';
import { QuickNote } from './quick-note';

@Component({
  selector: 'quick-note-tool',
  imports: [EmptyState, Icon, ListEnd, Spinner, UiButton],
  templateUrl: './quick-note-tool.html',
  styleUrls: ['../frame/tool.css', '../frame/entries.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class QuickNoteTool {
  protected readonly tool = openTool(QuickNote);
}
