import { computed, effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { toPersianDigits } from '#contract/rules/digits';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { InstallService } from '#app/core/install/install-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { BusyState } from '../prompts/busy-state';
import { PromptGate } from '../prompts/prompt-gate';
import { GamificationProgressService } from '../study/gamification-progress-service';
import { watchStudySuccess } from '../study/study-success';
import {
  declined,
  installPromptRule,
  type InstallWin,
  isEarlierDay,
  isStillOffered,
  keepInstallState,
  readFirstSeen,
  readInstallState,
} from './install-rules';

const ARM_MS = 3000;
const RETRY_MS = 4000;
const MAX_RETRIES = 15;

/** Offers to install the web app after something went well, but never on the first day, and ever less often. */
@Injectable({ providedIn: 'root' })
export class InstallPromptScheduler {
  private readonly injector = inject(Injector);
  private readonly install = inject(InstallService);
  private readonly gate = inject(PromptGate);
  private readonly busyState = inject(BusyState);
  private readonly session = inject(AuthSessionService);
  private readonly analytics = inject(AnalyticsService);
  private readonly router = inject(Router);
  private readonly progress = inject(GamificationProgressService).progress;

  private readonly _open = signal(false);
  /** The offer is on screen. */
  readonly open = this._open.asReadonly();
  private readonly state = signal(readInstallState());
  /** On a desktop the header has a button for it as well, until the offer has been declined for good. */
  readonly headerButton = computed(
    () =>
      this.install.platform() === 'desktop' &&
      this.install.env() === 'chromium' &&
      isStillOffered(this.state()),
  );
  readonly streakLine = computed(() => {
    const streak = Math.floor(this.progress()?.streak ?? 0);
    return streak >= 2 ? `${toPersianDigits(streak)} روز پیاپی خواندی؛ نگذار زنجیره پاره شود.` : null;
  });

  private readonly createdAt = Date.now();
  private isWatching = false;
  private firstSeen: number | null = null;
  private win: InstallWin | null = null;
  private arming?: ReturnType<typeof setTimeout> | undefined;
  private retry?: ReturnType<typeof setTimeout> | undefined;
  private retries = 0;

  watch() {
    if (this.isWatching || this.install.native) return;
    this.isWatching = true;
    this.onChange(this.session.isAuthenticated, isSignedIn =>
      isSignedIn ? this.signedIn() : this.signedOut(),
    );
    this.onChange(this.install.dialogDeclined, times => times > 0 && this.decline());
    watchStudySuccess(this.injector, {
      sessionEnded: () => this.arm('session'),
      goalReached: () => this.arm('goal'),
    });
    this.router.events.subscribe(event => event instanceof NavigationEnd && this.consider());
  }

  async accept() {
    this._open.set(false);
    if (this.install.env() !== 'ios-safari') return this.install.install('auto');
    this.install.openGuide('auto');
    this.decline(); // nobody will tell whether the guide was followed
  }

  dismiss() {
    this._open.set(false);
    this.decline();
    this.analytics.track(AnalyticsEvent.InstallPromptLater, { source: 'auto' });
  }

  private onChange<T>(value: () => T, act: (value: T) => void) {
    const look = () => {
      const now = value();
      untracked(() => act(now));
    };
    effect(look, { injector: this.injector });
  }

  private signedIn() {
    const now = Date.now();
    this.firstSeen = readFirstSeen(now);
    if (this.firstSeen !== null && isEarlierDay(this.firstSeen, now)) this.arm('return');
  }

  private signedOut() {
    this._open.set(false);
    this.drop();
    this.stopTimers();
  }

  private arm(win: InstallWin) {
    if (this.open() || this.arming || !this.session.isAuthenticated()) return;
    const decision = this.decide(win, { createdAt: 0, busyWith: null, gateClosed: false });
    if (!decision.ok && !this.waitsForBrowser()) return;
    this.win = win;
    if (decision.ok) this.gate.queue('install');
    this.arming = setTimeout(() => {
      this.arming = undefined;
      this.consider();
    }, ARM_MS);
  }

  private consider() {
    if (this.open() || !this.win) return;
    const decision = this.decide(this.win, {
      createdAt: this.createdAt,
      busyWith: this.busyState.busyWith(),
      gateClosed: !this.gate.canShow('install'),
    });
    if (decision.ok) return this.offer();
    if (this.waitsForBrowser()) return this.retryLater();
    if (!['busy', 'too-early', 'gate'].includes(decision.why)) return this.drop();
    this.gate.queue('install');
    this.retryLater();
  }

  private offer() {
    this.stopTimers();
    this.win = null;
    this.gate.markShown('install');
    this._open.set(true);
    const platform = this.install.platform();
    this.analytics.track(AnalyticsEvent.InstallPromptShown, { source: 'auto', platform });
  }

  private drop() {
    this.win = null;
    this.gate.unqueue('install');
  }

  private retryLater() {
    if (this.retry || this.retries >= MAX_RETRIES) return;
    this.retries++;
    this.retry = setTimeout(() => {
      this.retry = undefined;
      this.consider();
    }, RETRY_MS);
  }

  private stopTimers() {
    clearTimeout(this.arming);
    clearTimeout(this.retry);
    this.arming = this.retry = undefined;
    this.retries = 0;
  }

  private decline() {
    this.state.update(state => state && keepInstallState(declined(state, Date.now())));
  }

  private decide(
    win: InstallWin,
    moment: { createdAt: number; busyWith: string | null; gateClosed: boolean },
  ) {
    const { firstSeen } = this;
    const [env, canPrompt] = [this.install.env(), this.install.canPrompt()];
    return installPromptRule({
      ...moment,
      now: Date.now(),
      env,
      canPrompt,
      win,
      firstSeen,
      state: this.state(),
    });
  }

  /** The browser could install the app but hasn't offered it yet. */
  private waitsForBrowser = () => this.install.env() === 'chromium' && !this.install.canPrompt();
}
