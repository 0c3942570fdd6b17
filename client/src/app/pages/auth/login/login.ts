/*
 * Switches between signing in with a password, signing in with a text message and resetting the
 * password. The query of the address decides the first view and may explain why the last session
 * ended. The text message and reset parts are loaded lazily and report back through outputs, which
 * set the signals here. All of them share the phone number held by the flow service.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  outputBinding,
  signal,
} from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { isValidMobile } from '#contract/rules/mobile';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SplashController } from '#app/core/splash-controller';
import { ConsentText } from '#app/legal/consent/consent-text';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { PartPlaceholder } from '#app/shared/widgets/lazy-part/part-placeholder';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { AuthFlowService } from '../auth-flow-service';
import { AuthHead } from '../panel/auth-head/auth-head';
import { AuthHelp } from '../panel/auth-help/auth-help';
import { AuthInstall } from '../panel/auth-install/auth-install';
import { PasswordLogin } from './password-login';

type Tab = 'password' | 'otp';

@Component({
  selector: 'app-login',
  imports: [
    AuthHead,
    AuthHelp,
    AuthInstall,
    ConsentText,
    Icon,
    LazyPart,
    PartPlaceholder,
    PasswordLogin,
    RouterLink,
    Tabs,
  ],
  templateUrl: './login.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Login {
  private readonly session = inject(AuthSessionService);
  private readonly router = inject(Router);
  private readonly flow = inject(AuthFlowService);
  /**
   * A snapshot: the query is read once, and a later change of it does not move the view.
   */
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly sessionExpired = this.query.get('reason') === 'expired';

  protected readonly tabs: Tab[] = ['password', 'otp'];
  /**
   * Gives tab-password and tab-otp, in the order of the tabs.
   */
  protected readonly tabIds = this.tabs.map(tab => `tab-${tab}`);
  /**
   * Matched to the tabs by position, so both lists have to change together.
   */
  protected readonly tabNames = ['ورود با رمز عبور', 'ورود با پیامک'];
  protected readonly view = signal<'login' | 'forgot'>(this.query.get('reset') === '1' ? 'forgot' : 'login');
  protected readonly tab = signal<Tab>('password');
  /**
   * A copy of the step inside the text message part, kept up to date by its stepChange output.
   */
  protected readonly smsStep = signal<'phone' | 'code'>('phone');
  protected readonly codeOpen = computed(() => this.tab() === 'otp' && this.smsStep() === 'code');
  protected readonly subtitle = computed(() =>
    this.tab() === 'password'
      ? 'با شماره موبایل و رمز عبور وارد شوید.'
      : 'کد ورود را برای شما پیامک می‌کنیم.',
  );

  /** Why the last session ended. */
  protected readonly endNotice = computed(() => {
    // The reason held by the session wins over the one in the address. With neither, the
    // expression is false and falls to the default, which gives an empty notice.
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

  protected readonly smsLogin = lazyPart(
    () => import('./sms-login'),
    module => module.SmsLogin,
    outputBinding<'phone' | 'code'>('stepChange', step => this.smsStep.set(step)),
  );
  protected readonly reset = lazyPart(
    () => import('../reset/forgot-password'),
    module => module.ForgotPassword,
    outputBinding('leave', () => this.endReset()),
    outputBinding('finished', () => this.endReset()),
  );

  constructor() {
    const phone = this.session.user()?.phone;
    // Somebody signed in who opens the reset finds their own number filled in. A missing or
    // invalid number leaves the shared one untouched.
    if (this.view() === 'forgot' && phone && isValidMobile(phone)) this.flow.phone.set(phone);
    const splash = inject(SplashController);
    // Fetches both lazy parts ahead of their use, but only once the splash is done, so that they
    // do not compete with the start. Reading done() makes the effect run again when it changes.
    effect(() => {
      if (!splash.done()) return;
      for (const part of [this.smsLogin, this.reset]) part.load().catch(() => undefined); // asked for again then
    });
    // A phone's keyboard stays away until it is asked for.
    afterNextRender(() => {
      if (!matchMedia('(pointer: coarse)').matches) document.getElementById('login-phone')?.focus();
    });
  }

  /** Who came from the settings is signed in and goes back there. */
  private endReset() {
    if (!this.session.isAuthenticated()) return this.view.set('login');
    // Replaces the entry in the history, so the back button does not lead from the settings into
    // the reset again.
    void this.router.navigateByUrl('/settings?tab=account', { replaceUrl: true });
  }

  protected select(tab: Tab) {
    // Another tab starts over at the phone step, or codeOpen could be true with no code asked for.
    // Choosing the open tab again keeps the step, so a code being typed is not disturbed.
    if (tab !== this.tab()) this.smsStep.set('phone');
    this.tab.set(tab);
  }
}
