/*
 * Decides when the automatic install offer comes on screen. A win (a study session, a goal or a
 * return on a later day) is armed if the rules could allow an offer after it, and is then held
 * until the prompt gate calls `due` at a moment when the browser and the student are ready.
 * `offer` uses the win up and shows the card; `accept` and `dismiss` take it away. Refusals go
 * through `decline` into the stored state, which the rules read the next time. Nothing of this
 * runs before `watch` is called.
 */
import { computed, effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { InstallService } from '#app/core/install/install-service';
import { currentUrl } from '#app/core/navigation/current-url';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { BusyState } from '../prompts/busy-state';
import { PromptGate } from '../prompts/prompt-gate';
import { GamificationProgressService } from '../study/gamification-progress-service';
import { watchStudySuccess } from '../study/study-success';
import {
  declined,
  type InstallPromptContext,
  installPromptRule,
  type InstallWin,
  isEarlierDay,
  isStillOffered,
  keepInstallState,
  readFirstSeen,
  readInstallState,
} from './install-rules';

/** Offers to install the web app after something went well, but never on the first day, and ever less often. */
@Injectable({ providedIn: 'root' })
export class InstallPromptScheduler {
  private readonly injector = inject(Injector);
  private readonly install = inject(InstallService);
  private readonly gate = inject(PromptGate);
  private readonly busyState = inject(BusyState);
  private readonly session = inject(AuthSessionService);
  private readonly analytics = inject(AnalyticsService);
  private readonly progress = inject(GamificationProgressService).progress;

  private readonly url = currentUrl();
  /** On other screens the card would lie over what the student has come for. */
  private readonly isHome = computed(() => this.url().startsWith('/home'));
  private readonly isOffered = signal(false);
  /** The offer is on screen. */
  readonly open = computed(() => this.isOffered() && this.isHome());
  /**
   * Null when the device can't store it, which rules out both the offer and the header button.
   */
  private readonly state = signal(readInstallState());
  /** On a desktop the header has a button for it as well, until the offer has been declined for good. */
  readonly headerButton = computed(
    () =>
      this.install.platform() === 'desktop' &&
      this.install.env() === 'chromium' &&
      isStillOffered(this.state()),
  );
  readonly streakLine = computed(() => {
    // A streak of 2.9 counts as 2 and gives a line; below 2, or while there is no progress yet,
    // there is none.
    const streak = Math.floor(this.progress()?.streak ?? 0);
    return streak >= 2 ? `${toPersianDigits(streak)} روز پیاپی خواندی؛ نگذار زنجیره پاره شود.` : null;
  });

  private readonly createdAt = Date.now();
  private isWatching = false;
  private firstSeen: number | null = null;
  /**
   * The win that still waits for its offer. A newer one replaces it; being offered or signing out
   * clears it.
   */
  private win: InstallWin | null = null;

  watch() {
    if (this.isWatching || this.install.native) return;
    this.isWatching = true;
    this.onChange(this.session.isAuthenticated, isSignedIn =>
      isSignedIn ? this.signedIn() : this.signedOut(),
    );
    // The effect also runs once at the start, so a count of 0 must not pass for a refusal.
    this.onChange(this.install.dialogDeclined, times => times > 0 && this.decline());
    watchStudySuccess(this.injector, {
      sessionEnded: () => this.arm('session'),
      goalReached: () => this.arm('goal'),
    });
    this.gate.offer('install', () => this.due());
    addEventListener('storage', () => this.state.set(readInstallState())); // declined in another tab
  }

  async accept() {
    this.isOffered.set(false);
    // Elsewhere the browser asks its own question, and a refusal there comes back through
    // `dialogDeclined`, so declining here as well would count it twice.
    if (this.install.env() !== 'ios-safari') return this.install.install('auto');
    this.install.openGuide('auto');
    this.decline(); // nobody will tell whether the guide was followed
  }

  dismiss() {
    this.isOffered.set(false);
    this.decline();
    this.analytics.track(AnalyticsEvent.InstallPromptLater, { source: 'auto' });
  }

  private onChange<T>(value: () => T, act: (value: T) => void) {
    const look = () => {
      const now = value();
      // Only `value` may trigger the effect. Without `untracked`, the signals that `act` reads,
      // such as `isOffered` in `arm`, would run it again whenever they change.
      untracked(() => act(now));
    };
    effect(look, { injector: this.injector });
  }

  private signedIn() {
    const now = Date.now();
    // Must be set before `arm`, because `decide` reads it and refuses while it is null.
    this.firstSeen = readFirstSeen(now);
    if (this.firstSeen !== null && isEarlierDay(this.firstSeen, now)) this.arm('return');
  }

  private signedOut() {
    this.isOffered.set(false);
    this.win = null;
  }

  /** Only a win after which the offer could come at all, once the browser allows it and the student is free. */
  private arm(win: InstallWin) {
    if (this.isOffered() || !this.session.isAuthenticated()) return;
    // Start time, busy state and browser readiness are filled in as favourable, since they can
    // still change while the win waits. What remains, such as the first day or a snooze, drops the
    // win for good: a session ended on the first day brings no offer on the second.
    if (this.decide({ win, createdAt: 0, busyWith: null, canPrompt: true }).ok) this.win = win;
  }

  private due(): (() => void) | null {
    if (!this.isHome()) return null;
    const { win, createdAt } = this;
    // Now the real values count. A refusal leaves `win` in place, so a later call can still
    // succeed.
    const [busyWith, canPrompt] = [this.busyState.busyWith(), this.install.canPrompt()];
    return this.decide({ win, createdAt, busyWith, canPrompt }).ok ? () => this.offer() : null;
  }

  private offer() {
    this.win = null;
    this.isOffered.set(true);
    const platform = this.install.platform();
    this.analytics.track(AnalyticsEvent.InstallPromptShown, { source: 'auto', platform });
  }

  private decline() {
    // The first refusal rests the offer for 7 days, the second for 30, the third for good. If the
    // new state can't be stored it becomes null, which also stops further offers.
    this.state.update(state => state && keepInstallState(declined(state, Date.now())));
  }

  private decide(moment: Pick<InstallPromptContext, 'win' | 'createdAt' | 'busyWith' | 'canPrompt'>) {
    const { firstSeen } = this;
    return installPromptRule({
      ...moment,
      now: Date.now(),
      env: this.install.env(),
      firstSeen,
      state: this.state(),
    });
  }
}
