import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { errorCodeOf, errorMessage } from '../../core/api/error-message';
import { AuthSessionService } from '../../core/session/auth-session-service';
import { ConsentText } from '../../legal/consent/consent-text';
import { UiButton } from '../../shared/widgets/button/button';
import { Tabs } from '../../shared/widgets/tabs/tabs';

@Component({
  selector: 'app-sign-in-page',
  imports: [ConsentText, ReactiveFormsModule, Tabs, UiButton],
  templateUrl: './sign-in-page.html',
  styleUrl: './sign-in-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SignInPage {
  private readonly session = inject(AuthSessionService);
  private readonly router = inject(Router);

  protected readonly tabs = ['ورود', 'ثبت‌نام'];
  protected readonly tab = signal(0);
  protected readonly entering = signal(false);
  protected readonly codeSent = signal(false);
  protected readonly error = signal('');
  protected readonly form = inject(NonNullableFormBuilder).group({
    firstName: '',
    lastName: '',
    phone: '',
    password: '',
    code: '',
  });

  protected async enter() {
    const { firstName, lastName, phone, password, code } = this.form.getRawValue();
    this.entering.set(true);
    this.error.set('');
    try {
      if (this.codeSent()) {
        await firstValueFrom(this.session.verifyOtp(phone, code));
      } else if (this.tab() === 1) {
        await firstValueFrom(this.session.register(firstName, lastName, phone, password));
        return await this.sendCode(phone);
      } else {
        await firstValueFrom(this.session.login(phone, password));
      }
      await this.router.navigateByUrl('/home');
    } catch (failure) {
      if (errorCodeOf(failure) === 'Identity.PhoneNotVerified') await this.sendCode(phone);
      else this.error.set(errorMessage(failure));
    } finally {
      this.entering.set(false);
    }
  }

  private async sendCode(phone: string) {
    try {
      await firstValueFrom(this.session.sendOtp(phone));
      this.codeSent.set(true);
    } catch (failure) {
      this.error.set(errorMessage(failure));
    }
  }
}
