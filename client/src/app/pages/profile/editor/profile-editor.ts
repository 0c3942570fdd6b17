/*
 * Edits a profile in four tabs and saves the typed and switched parts together. ngOnInit builds
 * the draft from the user and remembers the requests that the untouched form would make; edits
 * then go only to the draft. save checks the form, sends profile, privacy and username in that
 * order, and each success updates the session through send. The editor closes itself only when all
 * steps succeeded and the draft did not change meanwhile. The look tab saves on its own through
 * the ProfileLook provided here.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  input,
  type OnInit,
  output,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';
import type { UserRecord } from '#contract/identity';
import type { ProfilePresets } from '#contract/profile';
import type { PrivacyFlags } from '#contract/settings';
import { errorMessage } from '#app/core/api/error-message';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import {
  type ProfileForm,
  type ProfileFormErrors,
  profileFieldTab,
  toPrivacyFlags,
  toProfileForm,
  toProfileUpdate,
  validateProfileForm,
} from '#app/core/profile/profile-form';
import { RecordDraft } from '#app/core/drafts/record-draft';
import { normaliseUsernameInput } from '#app/core/profile/profile-rules';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { Accented } from '#app/features/profile/accented';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Switch } from '#app/shared/forms/switch';
import { UnsavedOffer } from '#app/shared/forms/unsaved-offer/unsaved-offer';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { JalaliDatepicker } from '#app/shared/widgets/jalali-datepicker/jalali-datepicker';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { CityField } from './city-field/city-field';
import { linkFields, privacyRows } from './editor-fields';
import { LookTab } from './look-tab/look-tab';
import { ProfileLook } from './look-tab/profile-look';

export type EditorTab = 'info' | 'look' | 'links' | 'privacy';
/**
 * tabIndex points into this list and into tabNames alike, so both must keep the same order: place
 * 2 is 'links' here and its label there.
 */
const tabs: EditorTab[] = ['info', 'look', 'links', 'privacy'];
/** Until the sheet or another tab is there. */
const FOCUS_DELAY = 80;

/**
 * Keeps only the names of fields that are plain strings. cityId can be null and the privacy flags
 * are not text, so type cannot be called with them.
 */
type TextField = {
  [Name in keyof ProfileForm]: ProfileForm[Name] extends string ? Name : never;
}[keyof ProfileForm];

/**
 * Changes the student's profile. What is typed and switched is saved by the button; the look changes at once and is
 * no part of that.
 */
@Component({
  selector: 'profile-editor',
  imports: [
    Accented,
    CityField,
    ConfirmDialog,
    Field,
    FieldControl,
    JalaliDatepicker,
    LookTab,
    Sheet,
    Spinner,
    Switch,
    Tabs,
    UiButton,
    UnsavedOffer,
  ],
  providers: [ProfileLook],
  templateUrl: './profile-editor.html',
  styleUrl: './profile-editor.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileEditor implements OnInit {
  private readonly profiles = inject(ProfileService);
  private readonly session = inject(AuthSessionService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly look = inject(ProfileLook);
  private readonly destroy = inject(DestroyRef);
  private readonly injector = inject(Injector);

  /** The whole record. The form takes it once, at the start. */
  readonly user = input.required<UserRecord>();
  readonly presets = input<ProfilePresets | null>(null);
  readonly accent = input('');
  readonly initialTab = input<EditorTab>('info');
  readonly focusField = input<keyof ProfileForm | null>(null);
  readonly closed = output();

  protected readonly tabNames = ['اطلاعات', 'ظاهر', 'شبکه‌ها', 'حریم خصوصی'];
  protected readonly tabIds = tabs.map(tab => `editor-tab-${tab}`);
  protected readonly tabIndex = signal(0);
  protected readonly tab = computed(() => tabs[this.tabIndex()]!);
  protected readonly linkFields = linkFields;
  protected readonly privacyRows = privacyRows;

  /** Stays on the device until the student closes the editor. */
  protected draft!: RecordDraft<ProfileForm, UserRecord>;
  /**
   * The requests as they were when the editor opened; save passes them along with the new ones.
   */
  private before!: ReturnType<typeof requestsOf>;
  protected readonly errors = signal<ProfileFormErrors>({});
  protected readonly saving = signal(false);
  protected readonly askDiscard = signal(false);

  ngOnInit() {
    const [user, record] = [this.user(), toProfileForm(this.user())];
    // Inputs are not set yet in the constructor, so the draft has to be made here, and ngOnInit
    // has no injection context of its own.
    this.draft = runInInjectionContext(this.injector, () => new RecordDraft('profile', record, user));
    this.before = requestsOf(record);
    this.tabIndex.set(tabs.indexOf(this.initialTab()));
    const field = this.focusField();
    if (field) this.show(field);
  }

  protected edit(change: Partial<ProfileForm>) {
    this.draft.edit(change);
    const edited = Object.keys(change);
    // Drops the messages of the edited fields alone: with errors on username and city, a change to
    // city leaves the one on username.
    this.errors.update(errors =>
      Object.fromEntries(Object.entries(errors).filter(([field]) => !edited.includes(field))),
    );
  }

  protected type(field: TextField, text = '') {
    this.edit({ [field]: text });
  }

  protected flip(flag: keyof PrivacyFlags) {
    this.edit({ [flag]: !this.draft.value()[flag] });
  }

  /** The steps go one after the other; what an earlier one has saved stays so when a later one fails. */
  protected async save() {
    if (this.saving()) return;
    const { draft, before } = this;
    // Kept as the very object that is sent, so that the end of save can tell whether the draft has
    // moved on.
    const form = draft.value();
    this.errors.set(validateProfileForm(form));
    // The first field with an error gets the focus, and nothing is sent while there is one.
    const [wrong] = Object.keys(this.errors()) as (keyof ProfileForm)[];
    if (wrong) return this.show(wrong);

    const now = requestsOf(form);
    this.saving.set(true);
    // send gives null for success, so ?? goes on to the privacy request only after the profile was
    // saved.
    const failure =
      (await this.send(
        this.profiles.updateProfile(now.profile, before.profile),
        'ذخیره نشد. اینترنت را بررسی کن و دوباره بزن.',
      )) ??
      (await this.send(
        this.profiles.updatePrivacy(now.privacy, before.privacy),
        'تنظیمات حریم خصوصی ذخیره نشد. دوباره بزن.',
      ));
    if (failure) {
      this.saving.set(false);
      return this.notifications.toast('ذخیره نشد', failure, 'error');
    }

    const username = normaliseUsernameInput(form.username);
    // Asked only for a name that is not empty and differs from the stored one. It comes last, so
    // when the name is refused the other parts are already saved.
    const refusal =
      username && username !== toProfileForm(draft.stored()).username
        ? await this.send(
            this.profiles.setUsername(username),
            'این نام کاربری را کس دیگری گرفته. یکی دیگر را امتحان کن.',
          )
        : null;
    this.saving.set(false);
    if (refusal) {
      // A refused name is shown at its field instead of in a toast, and the editor stays open for
      // another try.
      this.errors.update(errors => ({ ...errors, username: refusal }));
      return this.show('username');
    }
    this.notifications.toast('ذخیره شد', 'پروفایلت به‌روز شد.', 'success');
    if (draft.value() !== form) return; // edited while the server was asked, and still to be saved
    draft.discard();
    // The editor may be gone by the time the answers come, and Angular throws when an output emits
    // after its component is destroyed.
    if (!this.destroy.destroyed) this.closed.emit();
  }

  /** What went wrong, if anything did. */
  private async send(request: Observable<UserRecord>, fallback: string): Promise<string | null> {
    // Both the request and the cache update are covered. A request that completes without a value
    // also rejects in firstValueFrom and counts as a failure.
    try {
      this.session.updateUserCache(await firstValueFrom(request));
      return null;
    } catch (failure) {
      return errorMessage(failure, fallback);
    }
  }

  protected requestClose() {
    // Closing is refused while a save or a photo upload is running.
    if (this.saving() || this.look.uploading()) return;
    if (this.draft.isEdited()) this.askDiscard.set(true);
    else this.close();
  }

  protected close() {
    this.draft.discard();
    this.closed.emit();
  }

  /** Opens the field's tab and puts the cursor there. */
  private show(field: keyof ProfileForm) {
    // A field without a tab of its own in the table belongs to 'info'.
    this.tabIndex.set(tabs.indexOf(profileFieldTab[field] ?? 'info'));
    setTimeout(() => {
      const place = document.getElementById(`ef-${field}`);
      // Where the place wraps a button, as a picker may, that button takes the focus; otherwise
      // the element itself does. If the id is not on the page, nothing happens.
      (place?.querySelector('button') ?? place)?.focus();
    }, FOCUS_DELAY);
  }
}

/**
 * Splits one form into two bodies, since profile and privacy are saved by separate requests.
 */
const requestsOf = (form: ProfileForm) => ({ profile: toProfileUpdate(form), privacy: toPrivacyFlags(form) });
