/*
 * Checks the number and password on the device, then sends them to the session service through a
 * form request. Success hands over to the flow service, which leaves the page. An account whose
 * number is not yet verified is passed on to the code step instead of only being refused.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { isValidMobile } from '#contract/rules/mobile';
import { errorCodeOf } from '#app/core/api/error-message';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AuthFlowService } from '../auth-flow-service';
import { FormStatus } from '../form/form-status/form-status';
import { PasswordField } from '../form/password-field/password-field';
import { PhoneField } from '../form/phone-field/phone-field';
import { formRequest } from '../form/form-request';

const FALLBACK = 'ورود انجام نشد. دوباره تلاش کنید.';

/** Signs in with the mobile number and the password. */
@Component({
  selector: 'app-password-login',
  imports: [FormStatus, PasswordField, PhoneField, Spinner, UiButton],
  templateUrl: './password-login.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PasswordLogin {
  readonly forgot = output();
  private readonly session = inject(AuthSessionService);
  private readonly flow = inject(AuthFlowService);

  /**
   * The signal of the flow service itself, not a copy: what is typed here is already there when
   * another form of the area opens.
   */
  protected readonly phone = this.flow.phone;
  protected readonly password = signal('');
  protected readonly submitted = signal(false);
  protected readonly request = formRequest();
  /**
   * Stays true after a successful answer while the flow is leaving, so the form cannot be sent
   * again in between.
   */
  protected readonly busy = computed(() => this.request.busy() || this.flow.leaving());
  private readonly phoneField = viewChild.required(PhoneField);
  private readonly passwordField = viewChild.required(PasswordField);

  protected submit() {
    if (this.busy()) return;
    // Set before the checks, so that the template knows of the attempt even when nothing is sent.
    this.submitted.set(true);
    const phone = this.phone();
    // The checks run in the order of the fields, and the first one that fails takes the focus and
    // stops the sending. With both wrong, the focus goes to the number.
    if (!isValidMobile(phone)) return this.phoneField().focus();
    if (!this.password()) return this.passwordField().focus();
    this.request.run(this.session.login(phone, this.password()), {
      fallback: FALLBACK,
      // The flow's promise is not awaited; from here on its leaving signal keeps the form busy.
      done: () => void this.flow.finish({ offerSetup: false }),
      failed: failure => {
        // Told apart by its code, as the password may be right and only the number unproven. The
        // result is true for this case alone; other failures return false.
        const unverified = errorCodeOf(failure) === 'Identity.PhoneNotVerified';
        if (unverified) void this.flow.handOffToCodeStep(phone);
        return unverified;
      },
    });
  }
}
