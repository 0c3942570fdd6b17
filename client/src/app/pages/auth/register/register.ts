/*
 * Collects name, number and password, checks them on the device and registers the account. Success
 * hands the number to the code step, where it is proven. A refusal by the server is split into
 * remarks on the single fields, and the first field concerned gets the focus. Editing a field
 * takes its remark away again. Nothing is sent while registration is closed or the page is being
 * left.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { isPasswordValid, normalizeName, validateName } from '#contract/rules/credentials';
import { isValidMobile } from '#contract/rules/mobile';
import { errorCodeOf, fieldErrors } from '#app/core/api/error-message';
import { AppConfigService } from '#app/core/config/app-config-service';
import { PendingInviteService } from '#app/core/invites/pending-invite-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ConsentText } from '#app/legal/consent/consent-text';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AuthFlowService } from '../auth-flow-service';
import { FormStatus } from '../form/form-status/form-status';
import { NameField } from '../form/name-field/name-field';
import { PasswordField } from '../form/password-field/password-field';
import { PhoneField } from '../form/phone-field/phone-field';
import { formRequest } from '../form/form-request';
import { AuthHead } from '../panel/auth-head/auth-head';
import { AuthHelp } from '../panel/auth-help/auth-help';
import { AuthInstall } from '../panel/auth-install/auth-install';

const FALLBACK = 'ثبت‌نام انجام نشد. دوباره تلاش کنید.';

/** Registers an account. The code page, which comes next, opens it. */
@Component({
  selector: 'app-register',
  imports: [
    AuthHead,
    AuthHelp,
    AuthInstall,
    ConsentText,
    FormStatus,
    Icon,
    NameField,
    PasswordField,
    PhoneField,
    RouterLink,
    Spinner,
    UiButton,
  ],
  templateUrl: './register.html',
  styleUrl: './register.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Register {
  private readonly session = inject(AuthSessionService);
  private readonly flow = inject(AuthFlowService);
  protected readonly isOpen = inject(AppConfigService).registrationOpen;
  protected readonly invite = inject(PendingInviteService).invite;

  protected readonly firstName = signal('');
  protected readonly lastName = signal('');
  protected readonly phone = this.flow.phone;
  protected readonly password = signal('');

  protected readonly submitted = signal(false);
  protected readonly request = formRequest();
  /**
   * Covers the time after the answer too, while the flow is still moving to the code page.
   */
  protected readonly busy = computed(() => this.request.busy() || this.flow.leaving());
  protected readonly phoneTaken = signal(false);
  /** What the server said about each field. */
  protected readonly refusals = signal<Partial<Record<string, string>>>({});

  private readonly firstNameField = viewChild.required<NameField>('firstNameField');
  private readonly lastNameField = viewChild.required<NameField>('lastNameField');
  private readonly phoneField = viewChild.required(PhoneField);
  private readonly passwordField = viewChild.required(PasswordField);

  constructor() {
    // Does not leave the password in memory behind a page that is gone.
    inject(DestroyRef).onDestroy(() => this.password.set(''));
    // Runs after rendering, as the field has to exist, and again when isOpen changes. If
    // registration turns out to be open only later, the focus still comes then. Touch devices are
    // left out, since the focus would bring up their keyboard.
    afterRenderEffect(() => {
      const ready = this.isOpen() && !matchMedia('(pointer: coarse)').matches;
      // Untracked, so that isOpen stays the only trigger. Otherwise a signal read while focusing
      // could pull the student back to the first field later on.
      if (ready) untracked(() => this.firstNameField().focus());
    });
  }

  protected submit() {
    if (this.flow.leaving() || !this.isOpen()) return;
    this.submitted.set(true);
    // The normalized names are what is checked and also what is sent, so the two cannot differ.
    const [firstName, lastName] = [normalizeName(this.firstName()), normalizeName(this.lastName())];
    const [phone, password] = [this.phone(), this.password()];
    // validateName gives a message when something is wrong, so a truthy result means stop. The
    // checks follow the order of the form, and only the first failure takes the focus.
    if (validateName(firstName, 'نام', true)) return this.firstNameField().focus();
    if (validateName(lastName, 'نام‌خانوادگی', true)) return this.lastNameField().focus();
    if (!isValidMobile(phone)) return this.phoneField().focus();
    if (!isPasswordValid(password)) return this.passwordField().focus();

    // Remarks from the last attempt go before the new request starts, or they would stand beside
    // input that may have been put right.
    this.refusals.set({});
    this.phoneTaken.set(false);
    this.request.run(this.session.register(firstName, lastName, phone, password), {
      fallback: FALLBACK,
      // Uses the number that was sent, even if the field has been changed since.
      done: () => void this.flow.handOffToCodeStep(phone),
      failed: failure => this.showRefusal(failure),
    });
  }

  /** What was said about the old input goes away. */
  protected edited(field: string) {
    this.request.clear();
    // An empty string stands for no remark. With remarks on phone and password, editing the phone
    // leaves { phone: '', password: '…' }, so the other one stays.
    this.refusals.update(refusals => ({ ...refusals, [field]: '' }));
    if (field === 'phone') this.phoneTaken.set(false);
  }

  private showRefusal(failure: unknown) {
    const refusals = fieldErrors(failure);
    this.refusals.set(refusals);
    // Kept apart from the remarks, as it is known by the code of the whole error and not by a
    // field.
    this.phoneTaken.set(errorCodeOf(failure) === 'Identity.PhoneAlreadyRegistered');
    // The keys have to match the names the server uses for its fields, and their order decides who
    // gets the focus.
    const fields = {
      firstName: this.firstNameField(),
      lastName: this.lastNameField(),
      phone: this.phoneField(),
      password: this.passwordField(),
    };
    // With remarks on phone and password the phone gets the focus, as it comes first. With none of
    // these fields named, find gives undefined and the focus stays where it is.
    Object.entries(fields)
      .find(([name]) => refusals[name])?.[1]
      .focus();
  }
}
