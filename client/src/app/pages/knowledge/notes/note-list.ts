/*
 * Gives its template the shared Notes service, which holds the list and the search, and adds only
 * what a slip needs for display: a tint by id, a short date and the beginning of the text.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { KnowledgeNote } from '#contract/knowledge';
import { formatShortDate } from '#app/shared/persian/dates';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ListEnd } from '#app/shared/widgets/list-end/list-end';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { tintOf } from '../tint';
import { Notes } from './notes';

const PREVIEW = 60;

/** The notes as slips, with the search above them. */
@Component({
  selector: 'note-list',
  imports: [EmptyState, Icon, ListEnd, SectionState, Spinner],
  templateUrl: './note-list.html',
  styleUrl: './note-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NoteList {
  protected readonly notes = inject(Notes);
  protected readonly tintOf = tintOf;
  protected readonly formatDate = formatShortDate;

  protected preview({ content }: KnowledgeNote): string {
    // A text of exactly 60 UTF-16 units is shown whole; one of 61 becomes its first 60 and three
    // dots.
    return content.length > PREVIEW ? `${content.slice(0, PREVIEW)}...` : content;
  }
}
