/*
 * Shows the form for logging finished study as a sheet over the page. PostSession holds the study,
 * what is told of it and the state of saving. This component adds what belongs to the view:
 * opening the subject picker, finding the panel for problems, and asking the page to show a day.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  output,
  viewChild,
} from '@angular/core';
import { ActivityTypePicker } from '#app/features/timer/controls/activity-type-picker';
import { SubjectButton } from '#app/features/timer/controls/subject-button';
import { BuildLater } from '#app/shared/motion/build-later';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import type { ManualDay } from '../manual-entry/day-log';
import { DetailsFields } from '../shared/details-fields/details-fields';
import { Cooldown } from '../shared/cooldown';
import { showProblems } from '../shared/show-problems';
import { SubjectList } from '../subject-picker/subject-list';
import { SubjectPicker } from '../subject-picker/subject-picker';
import { PostSession } from './post-session';

/** Lies over the page when a session is over, until it is logged or dropped. */
@Component({
  selector: 'post-session-form',
  imports: [
    Backdrop,
    BuildLater,
    ActivityTypePicker,
    DetailsFields,
    Fa,
    Icon,
    SheetFrame,
    Spinner,
    SubjectButton,
    UiButton,
  ],
  templateUrl: './post-session-form.html',
  styleUrls: ['../shared/bookmark.css', './post-session-form.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PostSessionForm {
  protected readonly form = inject(PostSession);
  protected readonly subjects = inject(SubjectList);
  private readonly picker = inject(SubjectPicker);
  private readonly cooldown = inject(Cooldown).seconds;
  /**
   * Saving is blocked during a request and while seconds of the cooldown are left, and opens again
   * by itself when they reach 0.
   */
  protected readonly cannotSave = computed(() => this.form.isSaving() || this.cooldown() > 0);

  /** The student wants to see what is logged on this day. */
  readonly showLogged = output<ManualDay>();

  private readonly panel = viewChild('panel', { read: ElementRef });

  constructor() {
    // The panel does not exist yet while the constructor runs, so it is looked up at the time of
    // need and may be undefined.
    showProblems(this.form.saving, () => this.panel()?.nativeElement as HTMLElement | undefined);
  }

  protected showOverlap(day: ManualDay) {
    // Comes first so that the form does not lie over the day that the page is asked to show. The
    // study is not dropped by this.
    this.form.putAside();
    this.showLogged.emit(day);
  }

  protected chooseSubject() {
    // Picking a subject settles a complaint about the subject alone.
    this.picker.openPicker(this.form.subject, () => this.form.saving.clear('subject'));
  }
}
