/*
 * Leads through three steps, from number to code to new password, and then to a closing screen.
 * The accepted code is kept, because the request for the new password has to carry it. Every
 * change of step goes through one method that clears errors and moves the focus. If the server no
 * longer takes the code, the student is sent back to the number with the reason shown. The parent
 * learns through outputs when the part can be closed.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { isPasswordValid } from '#contract/rules/credentials';
import { toPersianDigits } from '#contract/rules/digits';
import { formatMobile } from '#contract/rules/mobile';
import { errorMessage } from '#app/core/api/error-message';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ConsentText } from '#app/legal/consent/consent-text';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AuthFlowService } from '../auth-flow-service';
import { CodeExchange } from '../code/code-exchange';
import { OtpStep } from '../code/otp-step/otp-step';
import { FormStatus } from '../form/form-status/form-status';
import { PasswordField } from '../form/password-field/password-field';
import { PhoneField } from '../form/phone-field/phone-field';
import { AuthHead } from '../panel/auth-head/auth-head';
import { AuthHelp } from '../panel/auth-help/auth-help';
import { AuthInstall } from '../panel/auth-install/auth-install';
import { needsNewCode } from './needs-new-code';

const FALLBACK = 'رمز عبور عوض نشد. دوباره تلاش کنید.';
/**
 * The order is the order of the way: the position, the number shown and going back are all worked
 * out from it.
 */
const steps = ['phone', 'code', 'password'] as const;
/**
 * The closing screen is left out of the list, so it does not count as a step.
 */
type Step = (typeof steps)[number] | 'done';

/** Sets a new password with a code from a text message. It signs nobody in. */
@Component({
  selector: 'app-forgot-password',
  imports: [
    AuthHead,
    AuthHelp,
    AuthInstall,
    ConsentText,
    FormStatus,
    Icon,
    OtpStep,
    PasswordField,
    PhoneField,
    Spinner,
    UiButton,
  ],
  templateUrl: './forgot-password.html',
  styleUrl: './forgot-password.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ForgotPassword {
  readonly leave = output();
  readonly finished = output();
  private readonly session = inject(AuthSessionService);
  private readonly flow = inject(AuthFlowService);
  private readonly title = inject(Title);

  protected readonly steps = steps;
  protected readonly step = signal<Step>('phone');
  /**
   * Starts at 0, so the code step is 1 and is shown as number 2. On the closing screen nothing is
   * found and the position is -1.
   */
  protected readonly position = computed(() => steps.findIndex(step => step === this.step()));
  protected readonly number = computed(() => toPersianDigits(this.position() + 1));
  protected readonly submitted = signal(false);

  protected readonly phone = this.flow.phone;
  protected readonly shownPhone = computed(() => formatMobile(this.phone()));
  protected readonly password = signal('');
  protected readonly repeat = signal('');
  /**
   * Whether the second field has been left since it was last edited.
   */
  protected readonly repeatLeft = signal(false);
  /**
   * Holds back while the second password is still being typed: "abc" against "abcd" says nothing
   * until the field is left or the form is sent. An empty second field gives no message here.
   */
  protected readonly mismatch = computed(() => {
    const due = this.repeat() && (this.repeatLeft() || this.submitted());
    return due && this.repeat() !== this.password() ? 'این رمز با رمز بالا یکی نیست.' : '';
  });

  private readonly phoneField = viewChild(PhoneField);
  private readonly passwordField = viewChild<PasswordField>('passwordField');
  private readonly repeatField = viewChild<PasswordField>('repeatField');
  private readonly otpStep = viewChild(OtpStep);
  protected readonly exchange = new CodeExchange('ResetPassword', this.otpStep);
  /**
   * The same request serves sending, checking and saving, so there is one busy state and one error
   * for all steps.
   */
  protected readonly request = this.exchange.request;
  /** The one that was accepted: the new password goes with it. */
  private code = '';

  constructor() {
    afterNextRender(() => this.phoneField()?.focus());
  }

  protected send() {
    this.submitted.set(true);
    // False means the number was not fit to send, so the focus returns to it. The step changes
    // only once the sending has succeeded.
    if (!this.exchange.send(() => this.goTo('code'))) this.phoneField()?.focus();
  }

  protected check(code: string) {
    this.exchange.check(code, () => {
      if (this.step() !== 'code') return; // gone back meanwhile
      this.code = code;
      this.goTo('password');
    });
  }

  protected reset() {
    this.submitted.set(true);
    const password = this.password();
    // The length and form of the password come before the comparison, so a bad password is not
    // first asked to be repeated correctly.
    if (!isPasswordValid(password)) return this.passwordField()?.focus();
    if (this.repeat() !== password) return this.repeatField()?.focus();
    this.request.run(this.session.forgotPassword(this.phone(), this.code, password), {
      fallback: FALLBACK,
      done: () => {
        // Passwords and code are of no use after this, so they are wiped before the closing screen
        // appears.
        this.forget();
        this.goTo('done');
      },
      // Returns false for an ordinary failure and true once it has been dealt with here by going
      // back to the number.
      failed: failure => {
        const sentence = errorMessage(failure, FALLBACK);
        if (!needsNewCode(sentence)) return false;
        this.code = '';
        this.goTo('phone');
        // Has to come after goTo, which clears the request and would wipe the sentence again.
        this.request.fail(sentence);
        return true;
      },
    });
  }

  protected goBack() {
    this.exchange.stop();
    // From the password, position 2, this gives the code step. From the number the index is -1 and
    // from the closing screen -2; both give undefined, and the part is left instead.
    const before = steps[this.position() - 1];
    if (before) this.goTo(before);
    else this.leave.emit();
  }

  protected changePhone() {
    this.exchange.stop();
    this.goTo('phone');
  }

  /**
   * Typing again withdraws the message about the mismatch until the field is left once more.
   */
  protected repeated() {
    this.repeatLeft.set(false);
    this.request.clear();
  }

  private goTo(step: Step) {
    this.request.clear();
    // Each step starts as not yet submitted, or its empty fields would be treated as a failed
    // attempt right away.
    this.submitted.set(false);
    this.step.set(step);
    if (step === 'done') {
      this.title.setTitle('رمز عبور عوض شد | کتاوو');
      this.flow.announce('رمز عبور عوض شد');
    }
    // Waits until the new step is rendered. The number field is tried first, then the password;
    // where neither exists, nothing is focused.
    setTimeout(() => (this.phoneField() ?? this.passwordField())?.focus());
  }

  private forget() {
    this.password.set('');
    this.repeat.set('');
    this.code = '';
  }
}
