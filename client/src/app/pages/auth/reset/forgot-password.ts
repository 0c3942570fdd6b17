import { ChangeDetectionStrategy, Component, inject, output, signal, viewChild } from '@angular/core';
import { isPasswordValid } from '#contract/rules/credentials';
import { envelopeMessage } from '../../../core/api/error-message';
import { AuthSessionService } from '../../../core/session/auth-session-service';
import { UiButton } from '../../../shared/widgets/button/button';
import { AuthFlowService } from '../auth-flow-service';
import { CodeExchange } from '../code/code-exchange';
import { OtpStep } from '../code/otp-step/otp-step';
import { FormStatus } from '../form/form-status/form-status';
import { PasswordField } from '../form/password-field/password-field';
import { PhoneField } from '../form/phone-field/phone-field';
import { AuthHead } from '../panel/auth-head/auth-head';

@Component({
  selector: 'app-forgot-password',
  imports: [AuthHead, FormStatus, OtpStep, PasswordField, PhoneField, UiButton],
  templateUrl: './forgot-password.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ForgotPassword {
  readonly leave = output();
  readonly finished = output();
  private readonly session = inject(AuthSessionService);
  protected readonly phone = inject(AuthFlowService).phone;
  protected readonly step = signal<'phone' | 'code' | 'password'>('phone');
  protected readonly submitted = signal(false);
  protected readonly password = signal('');
  private readonly otpStep = viewChild(OtpStep);
  protected readonly exchange = new CodeExchange('ResetPassword', this.otpStep);
  private code = '';

  protected send() {
    this.submitted.set(true);
    this.exchange.send(() => this.step.set('code'));
  }

  protected check(code: string) {
    this.exchange.check(code, () => {
      this.code = code;
      this.step.set('password');
    });
  }

  protected reset() {
    if (!isPasswordValid(this.password())) return;
    const { request } = this.exchange;
    request.run(this.session.forgotPassword(this.phone(), this.code, this.password()), {
      next: reply => (reply.success ? this.finished.emit() : request.fail(envelopeMessage(reply))),
    });
  }
}
