import {
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import type { MilestoneRequest, TimelineItem } from '#contract/profile';
import { milestoneCategories } from '#contract/rules/milestone-category';
import { randomId } from '#app/core/api/new-id';
import { saving } from '#app/core/api/saving';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import {
  type MilestoneForm,
  type MilestoneFormErrors,
  milestoneToTimelineItem,
  newMilestoneForm,
  toMilestoneForm,
  toMilestoneRequest,
  validateMilestoneForm,
} from '#app/core/profile/milestone-form';
import { ProfileService } from '#app/core/profile/profile-service';
import { Accented } from '#app/features/profile/accented';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Switch } from '#app/shared/forms/switch';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Icon } from '#app/shared/widgets/icon/icon';
import { JalaliDatepicker } from '#app/shared/widgets/jalali-datepicker/jalali-datepicker';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** Writes an important moment into the student's roadmap, or changes it. */
@Component({
  selector: 'milestone-editor',
  imports: [
    Accented,
    ConfirmDialog,
    Field,
    FieldControl,
    Icon,
    JalaliDatepicker,
    Sheet,
    Spinner,
    Switch,
    UiButton,
  ],
  templateUrl: './milestone-editor.html',
  styleUrl: './milestone-editor.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MilestoneEditor implements OnInit {
  private readonly profiles = inject(ProfileService);
  private readonly toaster = inject(NotificationCenterService);

  /** Null for a new one. */
  readonly entry = input<TimelineItem | null>(null);
  readonly accent = input('');
  readonly closed = output();
  readonly saved = output<TimelineItem>();

  protected readonly categories = milestoneCategories;
  protected readonly form = signal(newMilestoneForm());
  private start = this.form();
  private before!: MilestoneRequest;
  protected readonly errors = signal<MilestoneFormErrors>({});
  protected readonly saving = saving();
  private readonly newId = randomId();
  protected readonly askDiscard = signal(false);

  ngOnInit() {
    const entry = this.entry();
    if (entry) this.form.set(toMilestoneForm(entry));
    this.start = this.form();
    this.before = toMilestoneRequest(this.start);
  }

  protected edit(change: Partial<MilestoneForm>) {
    this.form.update(form => ({ ...form, ...change }));
    const edited = Object.keys(change);
    this.errors.update(errors =>
      Object.fromEntries(Object.entries(errors).filter(([field]) => !edited.includes(field))),
    );
  }

  protected save() {
    if (this.saving.busy()) return;
    const form = this.form();
    this.errors.set(validateMilestoneForm(form));
    const [wrong] = Object.keys(this.errors());
    if (wrong) return this.focus(wrong);

    const request = toMilestoneRequest(form);
    const { id } = form;
    this.saving.run(
      id
        ? this.profiles.updateMilestone(id, request, this.before)
        : this.profiles.createMilestone(request, this.newId),
      {
        done: milestone => {
          const body = id ? 'لحظه‌ی مهم به‌روز شد.' : 'لحظه‌ی مهم ثبت شد.';
          this.toaster.toast('ذخیره شد', body, 'success');
          this.saved.emit(milestoneToTimelineItem(milestone));
        },
        failed: failure => {
          toastRequestError(this.toaster, 'ذخیره نشد', failure, 'دوباره بزن.');
          return true;
        },
      },
    );
  }

  protected requestClose() {
    if (this.saving.busy()) return;
    if (JSON.stringify(this.form()) === JSON.stringify(this.start)) this.closed.emit();
    else this.askDiscard.set(true);
  }

  private focus(field: string) {
    const place = document.getElementById(`ms-${field}`);
    (place?.querySelector('button') ?? place)?.focus();
  }
}
