import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MAX_NOTE_LENGTH } from '#contract/rules/activity';
import type { Saving } from '#app/core/api/saving';
import { noteRows, type StudyDetails } from '../study-details';
import { TestCount } from '../test-count/test-count';

/** Asks for the tests that were taken, and for a note. */
@Component({
  selector: 'details-fields',
  imports: [TestCount],
  templateUrl: './details-fields.html',
  styleUrls: ['../question.css', './details-fields.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DetailsFields {
  readonly details = input.required<StudyDetails>();
  /** Of the form that they belong to. */
  readonly saving = input.required<Saving>();
  /** What stands in the empty note. */
  readonly hint = input.required<string>();
  protected readonly longestNote = MAX_NOTE_LENGTH;
  protected readonly noteRows = noteRows;

  protected changeNote(note: string) {
    this.details().notes.set(note);
    this.saving().clear('notes');
  }
}
