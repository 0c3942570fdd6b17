/*
 * Ties the manual form on the page to its state. The input lives in ManualEntry and the chosen day
 * in DayLog, both shared with the list of entries, so what this component defines itself is the
 * fixed choices of lengths and days. A chosen subject comes from the shared picker, which is
 * handed the form's own signal.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject } from '@angular/core';
import { ActivityTypePicker } from '#app/features/timer/controls/activity-type-picker';
import { SubjectButton } from '#app/features/timer/controls/subject-button';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { DetailsFields } from '#app/pages/activity/shared/details-fields/details-fields';
import { Cooldown } from '#app/pages/activity/shared/cooldown';
import { showProblems } from '#app/pages/activity/shared/show-problems';
import { SubjectList } from '#app/pages/activity/subject-picker/subject-list';
import { SubjectPicker } from '#app/pages/activity/subject-picker/subject-picker';
import { DayLog } from '../day-log';
import { ManualEntry } from '../manual-entry';
import { TimeRange } from '../time-range/time-range';

/**
 * DayList scrolls to the id of this host when an entry is opened for change, so the two have to
 * stay the same.
 */
@Component({
  selector: 'manual-form',
  imports: [ActivityTypePicker, DetailsFields, Icon, Spinner, SubjectButton, TimeRange, UiButton],
  templateUrl: './manual-form.html',
  styleUrls: ['../../shared/question.css', './manual-form.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { id: 'manual-form', class: 'card' },
})
export class ManualForm {
  protected readonly form = inject(ManualEntry);
  protected readonly log = inject(DayLog);
  protected readonly subjects = inject(SubjectList);
  protected readonly cooldown = inject(Cooldown).seconds;
  private readonly picker = inject(SubjectPicker);

  /**
   * The length counts in minutes, while number and unit are how it reads: 60 reads as one hour, 90
   * stays in minutes.
   */
  protected readonly quickDurations = [
    { minutes: 30, number: '۳۰', unit: 'دقیقه' },
    { minutes: 45, number: '۴۵', unit: 'دقیقه' },
    { minutes: 60, number: '۱', unit: 'ساعت' },
    { minutes: 90, number: '۹۰', unit: 'دقیقه' },
    { minutes: 120, number: '۲', unit: 'ساعت' },
  ];
  /**
   * The const assertion keeps each day a literal that fits ManualDay; as a plain string it could
   * not be passed to setManDay.
   */
  protected readonly days = [
    { day: 'today', name: 'امروز' },
    { day: 'yesterday', name: 'دیروز' },
  ] as const;

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    showProblems(this.form.saving, () => host);
  }

  protected chooseSubject() {
    // A complaint about the former subject no longer holds once another is chosen; messages about
    // other fields are left alone.
    this.picker.openPicker(this.form.subject, () => this.form.saving.clear('subject'));
  }
}
