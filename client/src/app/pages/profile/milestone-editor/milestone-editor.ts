import {
  ChangeDetectionStrategy,
  Component,
  inject,
  Injector,
  input,
  type OnInit,
  output,
  runInInjectionContext,
  signal,
} from '@angular/core';
import type { MilestoneRecord, MilestoneRequest, TimelineItem } from '#contract/profile';
import { milestoneCategories } from '#contract/rules/milestone-category';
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
import { RecordDraft } from '#app/core/drafts/record-draft';
import { ProfileService } from '#app/core/profile/profile-service';
import { Accented } from '#app/features/profile/accented';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Switch } from '#app/shared/forms/switch';
import { UnsavedOffer } from '#app/shared/forms/unsaved-offer/unsaved-offer';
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
    UnsavedOffer,
  ],
  templateUrl: './milestone-editor.html',
  styleUrl: './milestone-editor.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MilestoneEditor implements OnInit {
  private readonly profiles = inject(ProfileService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly injector = inject(Injector);

  /** Null for a new one. */
  readonly entry = input<TimelineItem | null>(null);
  readonly accent = input('');
  readonly closed = output();
  readonly saved = output<TimelineItem>();

  protected readonly categories = milestoneCategories;
  /** Stays on the device until the student closes the form. */
  protected draft!: RecordDraft<MilestoneForm, MilestoneRecord>;
  private before?: MilestoneRequest;
  protected readonly errors = signal<MilestoneFormErrors>({});
  protected readonly askDiscard = signal(false);

  ngOnInit() {
    const entry = this.entry();
    const start = entry ? toMilestoneForm(entry) : newMilestoneForm();
    if (entry) this.before = toMilestoneRequest(start);
    this.draft = runInInjectionContext(this.injector, () => new RecordDraft('milestone', start, entry));
  }

  protected edit(change: Partial<MilestoneForm>) {
    this.draft.edit(change);
    const edited = Object.keys(change);
    this.errors.update(errors =>
      Object.fromEntries(Object.entries(errors).filter(([field]) => !edited.includes(field))),
    );
  }

  protected save() {
    if (this.draft.saving.busy()) return;
    const form = this.draft.value();
    this.errors.set(validateMilestoneForm(form));
    const [wrong] = Object.keys(this.errors());
    if (wrong) return this.focus(wrong);

    const isNew = !this.draft.stored();
    this.draft.saveRecord(
      (form, stored, key) =>
        stored
          ? this.profiles.updateMilestone(stored.id, toMilestoneRequest(form), this.before)
          : this.profiles.createMilestone(toMilestoneRequest(form), key),
      {
        done: milestone => {
          const body = isNew ? 'لحظه‌ی مهم ثبت شد.' : 'لحظه‌ی مهم به‌روز شد.';
          this.notifications.toast('ذخیره شد', body, 'success');
          this.saved.emit(milestoneToTimelineItem(milestone));
          // What was edited while the server was asked is still to be saved.
          if (!this.draft.isEdited()) this.closed.emit();
        },
        failed: failure => {
          toastRequestError(this.notifications, 'ذخیره نشد', failure, 'دوباره بزن.');
          return true;
        },
      },
    );
  }

  protected requestClose() {
    if (this.draft.saving.busy()) return;
    if (this.draft.isEdited()) this.askDiscard.set(true);
    else this.close();
  }

  protected close() {
    this.draft.discard();
    this.closed.emit();
  }

  private focus(field: string) {
    const place = document.getElementById(`ms-${field}`);
    (place?.querySelector('button') ?? place)?.focus();
  }
}
