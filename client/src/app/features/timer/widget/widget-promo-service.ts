import { effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { storage } from '#app/core/storage';
import { BusyState } from '#app/features/prompts/busy-state';
import { no, type PromptDecision } from '#app/features/prompts/prompt-decision';
import { PromptGate, promptMinDelayMs } from '#app/features/prompts/prompt-gate';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { HomeWidgetSync } from './home-widget-sync';
import { WIDGET_BRIDGE, type WidgetStatus } from './widget-bridge';

const OFFERED_KEY = 'ketavo_widget_offered';
const MIN_STREAK = 3;
const RETRY_MS = 4000;
const MAX_RETRIES = 15;

/** Offers the home-screen widget once, to students with a streak to show. */
@Injectable({ providedIn: 'root' })
export class WidgetPromoService {
  private readonly injector = inject(Injector);
  private readonly widget = inject(HomeWidgetSync);
  private readonly isEnabled = inject(WIDGET_BRIDGE).enabled;
  private readonly session = inject(AuthSessionService);
  private readonly progress = inject(GamificationProgressService).progress;
  private readonly gate = inject(PromptGate);
  private readonly busyState = inject(BusyState);
  private readonly router = inject(Router);
  private readonly _open = signal(false);
  readonly open = this._open.asReadonly();

  private readonly createdAt = Date.now();
  private isWatching = false;
  private isChecking = false;
  private retry?: ReturnType<typeof setTimeout> | undefined;
  private retries = 0;

  constructor() {
    inject(SignOutHooks).register(() => this._open.set(false));
  }

  watch() {
    if (this.isWatching || !this.isEnabled) return;
    this.isWatching = true;
    const look = () => {
      this.progress();
      untracked(() => void this.consider());
    };
    effect(look, { injector: this.injector });
    this.router.events.subscribe(event => event instanceof NavigationEnd && void this.consider());
  }

  async add() {
    this._open.set(false);
    await this.widget.requestPin();
  }

  notNow() {
    this._open.set(false);
  }

  private async consider() {
    if (this.open() || this.isChecking) return;
    this.isChecking = true;
    const status = await this.widget.status();
    this.isChecking = false;
    const decision = this.decide(status);
    if (decision.ok) {
      storage.write(OFFERED_KEY, '1');
      this.gate.markShown('widget');
      this._open.set(true);
    } else if (['too-early', 'busy', 'other-prompt'].includes(decision.why)) {
      this.retryLater();
    }
  }

  private decide(status: WidgetStatus | null): PromptDecision {
    if (!status) return no('not-android');
    if (!this.session.isAuthenticated()) return no('signed-out');
    if (storage.read(OFFERED_KEY) === '1') return no('offered');
    if ((this.progress()?.streak ?? 0) < MIN_STREAK) return no('low-streak');
    if ((status.placed ?? 0) > 0) return no('placed');
    if (Date.now() - this.createdAt < promptMinDelayMs) return no('too-early');
    if (this.busyState.busyWith()) return no('busy');
    return this.gate.canShow('widget') ? { ok: true } : no('other-prompt');
  }

  private retryLater() {
    if (this.retry || this.retries >= MAX_RETRIES) return;
    this.retries++;
    this.retry = setTimeout(() => {
      this.retry = undefined;
      void this.consider();
    }, RETRY_MS);
  }
}
