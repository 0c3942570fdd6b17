/*
 * Hands its template the page's Notes service and keeps no state of its own: the draft, its saving
 * and its closing live there, so the text does not depend on this component.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { UnsavedOffer } from '#app/shared/forms/unsaved-offer/unsaved-offer';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Notes } from './notes';

/** One ruled sheet to write on, in place of the list. */
@Component({
  selector: 'note-editor',
  imports: [Icon, UiButton, UnsavedOffer],
  templateUrl: './note-editor.html',
  styleUrl: './note-editor.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NoteEditor {
  protected readonly notes = inject(Notes);
}
