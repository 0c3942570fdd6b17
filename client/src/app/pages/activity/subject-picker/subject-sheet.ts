/*
 * Lists the subjects in groups, narrowed by what is typed, and lets a new name be added. The typed
 * text runs through a chain of computed signals: trimmed, searched, grouped, then cut to the
 * number of groups drawn so far. The subjects come from SubjectList, while SubjectPicker holds the
 * choice that the sheet is open for.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  signal,
} from '@angular/core';
import { MAX_SUBJECT_LENGTH } from '#contract/rules/activity';
import { Glyph } from '#app/features/subjects/glyph';
import { SearchField } from '#app/shared/forms/search-field/search-field';
import { BuildLater } from '#app/shared/motion/build-later';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { groupSubjects } from './subject-groups';
import { SubjectList } from './subject-list';
import { SubjectPicker } from './subject-picker';
import { searchSubjects } from './subject-search';

/** All subjects, with a search that also takes new names. */
@Component({
  selector: 'subject-sheet',
  imports: [Backdrop, BuildLater, Fa, Glyph, Icon, SearchField, SheetFrame, Spinner],
  templateUrl: './subject-sheet.html',
  styleUrl: './subject-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SubjectSheet {
  protected readonly picker = inject(SubjectPicker);
  protected readonly subjects = inject(SubjectList);
  protected readonly longestName = MAX_SUBJECT_LENGTH;

  protected readonly subjectSearch = signal('');
  protected readonly typedName = computed(() => this.subjectSearch().trim());
  /**
   * Reads through to the signal that the picker was given, so it follows the caller's own value;
   * empty when nothing is being chosen.
   */
  protected readonly pickerCurrentValue = computed(() => this.picker.choice()?.subject() ?? '');
  private readonly search = computed(() => searchSubjects(this.subjects.subjects(), this.typedName()));
  private readonly allGroups = computed(() => groupSubjects(this.search().found));
  /** One more with each frame: drawn at once, they would keep a slow phone from opening the sheet. */
  private readonly drawnGroups = signal(1);
  /**
   * Cut after grouping, so the first groups in the fixed order are drawn first.
   */
  protected readonly groupedSubjects = computed(() => this.allGroups().slice(0, this.drawnGroups()));
  protected readonly canAddCustom = computed(() => this.search().isNewName);

  constructor() {
    if (!this.subjects.subjects().length) this.subjects.loadSubjects(); // there was perhaps no network before
    // Reads both signals, so each added group makes it run again: with 5 groups it goes from 1 to
    // 5 in four steps and then stops. The count is never set back, so a search that is cleared
    // shows as many groups as were reached before.
    afterRenderEffect(() => {
      if (this.drawnGroups() >= this.allGroups().length) return;
      requestAnimationFrame(() => this.drawnGroups.update(count => count + 1));
    });
  }
}
