import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { isPasswordValid, normalizeName, validateName } from '#contract/rules/credentials';
import { isValidMobile } from '#contract/rules/mobile';
import { envelopeMessage } from '../../../core/api/error-message';
import { AuthSessionService } from '../../../core/session/auth-session-service';
import { ConsentText } from '../../../legal/consent/consent-text';
import { UiButton } from '../../../shared/widgets/button/button';
import { AuthFlowService } from '../auth-flow-service';
import { FormStatus } from '../form/form-status/form-status';
import { NameField } from '../form/name-field/name-field';
import { PasswordField } from '../form/password-field/password-field';
import { PhoneField } from '../form/phone-field/phone-field';
import { RequestState } from '../form/request-state';
import { AuthHead } from '../panel/auth-head/auth-head';

@Component({
  selector: 'app-register',
  imports: [AuthHead, ConsentText, FormStatus, NameField, PasswordField, PhoneField, RouterLink, UiButton],
  templateUrl: './register.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Register {
  private readonly session = inject(AuthSessionService);
  private readonly flow = inject(AuthFlowService);
  protected readonly firstName = signal('');
  protected readonly lastName = signal('');
  protected readonly phone = this.flow.phone;
  protected readonly password = signal('');
  protected readonly submitted = signal(false);
  protected readonly request = new RequestState();

  protected submit() {
    this.submitted.set(true);
    const [firstName, lastName] = [normalizeName(this.firstName()), normalizeName(this.lastName())];
    const phone = this.phone();
    if (validateName(firstName, 'نام', true) || validateName(lastName, 'نام‌خانوادگی', true)) return;
    if (!isValidMobile(phone) || !isPasswordValid(this.password())) return;
    this.request.run(this.session.register(firstName, lastName, phone, this.password()), {
      next: reply => {
        if (reply.success) void this.flow.handOffToCodeStep(phone);
        else this.request.fail(envelopeMessage(reply));
      },
    });
  }
}
