import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { errorMessage } from '../../core/api/error-message';
import { AuthSessionService } from '../../core/session/auth-session-service';
import { UiButton } from '../../shared/widgets/button/button';
import { Tabs } from '../../shared/widgets/tabs/tabs';

@Component({
  selector: 'app-sign-in-page',
  imports: [ReactiveFormsModule, Tabs, UiButton],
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
  protected readonly error = signal('');
  protected readonly form = inject(NonNullableFormBuilder).group({
    firstName: '',
    lastName: '',
    phone: '',
    password: '',
  });

  protected async enter() {
    const { firstName, lastName, phone, password } = this.form.getRawValue();
    this.entering.set(true);
    try {
      if (this.tab() === 1) {
        await firstValueFrom(this.session.register(firstName, lastName, phone, password));
      }
      await firstValueFrom(this.session.login(phone, password));
      await this.router.navigateByUrl('/home');
    } catch (failure) {
      this.error.set(errorMessage(failure));
    } finally {
      this.entering.set(false);
    }
  }
}
