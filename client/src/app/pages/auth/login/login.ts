import { afterNextRender, ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { AuthSessionService } from '../../../core/session/auth-session-service';
import { ConsentText } from '../../../legal/consent/consent-text';
import { Icon } from '../../../shared/widgets/icon/icon';
import { Tabs } from '../../../shared/widgets/tabs/tabs';
import { AuthHead } from '../panel/auth-head/auth-head';
import { AuthHelp } from '../panel/auth-help/auth-help';
import { AuthInstall } from '../panel/auth-install/auth-install';
import { ForgotPassword } from '../reset/forgot-password';
import { PasswordLogin } from './password-login';
import { SmsLogin } from './sms-login';

type Tab = 'password' | 'otp';

@Component({
  selector: 'app-login',
  imports: [
    AuthHead,
    AuthHelp,
    AuthInstall,
    ConsentText,
    ForgotPassword,
    Icon,
    PasswordLogin,
    RouterLink,
    SmsLogin,
    Tabs,
  ],
  templateUrl: './login.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Login {
  private readonly session = inject(AuthSessionService);
  private readonly sessionExpired = inject(ActivatedRoute).snapshot.queryParamMap.get('reason') === 'expired';

  protected readonly tabs: Tab[] = ['password', 'otp'];
  protected readonly tabIds = this.tabs.map(tab => `tab-${tab}`);
  protected readonly tabNames = ['ورود با رمز عبور', 'ورود با پیامک'];
  protected readonly view = signal<'login' | 'forgot'>('login');
  protected readonly tab = signal<Tab>('password');
  protected readonly smsStep = signal<'phone' | 'code'>('phone');
  protected readonly codeOpen = computed(() => this.tab() === 'otp' && this.smsStep() === 'code');
  protected readonly subtitle = computed(() =>
    this.tab() === 'password'
      ? 'با شماره موبایل و رمز عبور وارد شوید.'
      : 'کد ورود را برای شما پیامک می‌کنیم.',
  );

  /** Why the last session ended. */
  protected readonly endNotice = computed(() => {
    switch (this.session.endedBecause() ?? (this.sessionExpired && 'expired')) {
      case 'suspended':
        return 'حساب شما فعلا بسته شده است. برای پیگیری با پشتیبانی تماس بگیرید.';
      case 'deleted':
        return 'این حساب حذف شده است.';
      case 'expired':
        return 'ورود قبلی شما تمام شده است. دوباره وارد شوید.';
      default:
        return '';
    }
  });

  constructor() {
    // A phone's keyboard stays away until it is asked for.
    afterNextRender(() => {
      if (!matchMedia('(pointer: coarse)').matches) document.getElementById('login-phone')?.focus();
    });
  }

  protected select(tab: Tab) {
    if (tab !== this.tab()) this.smsStep.set('phone');
    this.tab.set(tab);
  }
}
