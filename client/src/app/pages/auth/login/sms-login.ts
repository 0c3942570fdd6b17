/*
 * Asks for a number, has a code sent to it and signs in with that code. The code exchange does the
 * sending and checking, while this component holds which step is shown and tells its parent of
 * each change. The number is shared through the flow service. Errors of the exchange are cleared
 * once the number is edited.
 */
import { ChangeDetectionStrategy, Component, inject, output, signal, viewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { errorCodeOf } from '#app/core/api/error-message';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AuthFlowService } from '../auth-flow-service';
import { CodeExchange } from '../code/code-exchange';
import { OtpStep } from '../code/otp-step/otp-step';
import { FormStatus } from '../form/form-status/form-status';
import { PhoneField } from '../form/phone-field/phone-field';

/** Signs in with the mobile number and a code from a text message. */
@Component({
  selector: 'app-sms-login',
  imports: [FormStatus, Icon, OtpStep, PhoneField, RouterLink, Spinner, UiButton],
  templateUrl: './sms-login.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SmsLogin {
  readonly stepChange = output<'phone' | 'code'>();
  protected readonly flow = inject(AuthFlowService);

  protected readonly phone = this.flow.phone;
  protected readonly step = signal<'phone' | 'code'>('phone');
  protected readonly submitted = signal(false);
  /** The server knows no account with this number. */
  protected readonly unregistered = signal(false);
  /**
   * Not required, unlike in the password form: the field may be missing in the current step, so
   * each use allows for undefined.
   */
  private readonly phoneField = viewChild(PhoneField);
  private readonly otpStep = viewChild(OtpStep);
  /**
   * Gets the query and not its result, since the code step does not exist yet when this is built.
   */
  protected readonly exchange = new CodeExchange('Login', this.otpStep);

  protected send() {
    this.submitted.set(true);
    this.unregistered.set(false);
    // The two callbacks run later, with the answer. The value returned at once only says whether
    // the number could be sent at all.
    const valid = this.exchange.send(
      () => this.goTo('code'),
      failure => {
        // Any other failure sets it to false, so the hint about registering appears for this one
        // code alone. The same value is returned to the exchange.
        this.unregistered.set(errorCodeOf(failure) === 'Identity.PhoneNotRegistered');
        return this.unregistered();
      },
    );
    if (!valid) this.phoneField()?.focus();
  }

  protected verify(code: string) {
    this.exchange.check(code, () => void this.flow.finish({ offerSetup: false }));
  }

  protected back() {
    // Ends the exchange first, so that it does not go on behind the phone step.
    this.exchange.stop();
    this.goTo('phone');
  }

  /**
   * Both remarks were about the old number and would be wrong beside a new one.
   */
  protected edited() {
    this.unregistered.set(false);
    this.exchange.request.clear();
  }

  private goTo(step: 'phone' | 'code') {
    this.step.set(step);
    // Each change of step goes through here, or the parent's copy would fall behind.
    this.stepChange.emit(step);
    // The field is rendered only after the signal has changed, so the focus waits for the next
    // task.
    if (step === 'phone') setTimeout(() => this.phoneField()?.focus());
  }
}
