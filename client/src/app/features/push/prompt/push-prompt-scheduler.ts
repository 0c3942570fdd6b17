import { effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { BusyState } from '../../prompts/busy-state';
import { PromptGate, promptMinDelayMs } from '../../prompts/prompt-gate';
import { type PushEnableResult, PushService } from '../push-service';
import { freshPushPromptState, readPushPromptState, writePushPromptState } from './push-prompt-memory';
import {
  pushAskRule,
  pushNotNowStep,
  pushNudgeCloseStep,
  type PushNudgeKind,
  pushNudgeRule,
  type PushPromptContext,
} from './push-rules';

const NUDGE_EVERY = 6; // navigations
const RETRY_MS = 3000;
const MAX_RETRIES = 20;
const HINT_MS = 6000;

export type PushPromptPanel = 'ask' | 'failed' | 'blocked' | 'ios' | 'unsupported' | 'done';
export type PushPromptReason = 'welcome' | 'login' | 'open' | 'settings' | 'nudge' | 'calendar-reminder';

const panels: Record<PushEnableResult, PushPromptPanel> = {
  enabled: 'done',
  denied: 'blocked',
  'ios-needs-home-screen': 'ios',
  unsupported: 'unsupported',
  failed: 'failed',
};

/** Asks for push notifications at a good moment, and less and less often. */
@Injectable({ providedIn: 'root' })
export class PushPromptScheduler {
  private readonly injector = inject(Injector);
  private readonly push = inject(PushService);
  private readonly gate = inject(PromptGate);
  private readonly busyState = inject(BusyState);
  private readonly session = inject(AuthSessionService);
  private readonly router = inject(Router);

  private readonly _panel = signal<PushPromptPanel | null>(null);
  private readonly _nudge = signal<PushNudgeKind | null>(null);
  private readonly _reason = signal<PushPromptReason | ''>('');
  readonly panel = this._panel.asReadonly();
  readonly nudge = this._nudge.asReadonly();
  /** Why the dialog was opened: it chooses the words. */
  readonly reason = this._reason.asReadonly();

  private isWatching = false;
  private quietSince = Date.now();
  private askedThisRun = false;
  private nudgedThisRun = false;
  private arrivalPending = false;
  private nudgePending = false;
  private signedOutThisRun = false;
  private navigations = 0;
  private retries = 0;
  private arrival?: ReturnType<typeof setTimeout>;
  private retry?: ReturnType<typeof setTimeout> | undefined;
  private hint?: ReturnType<typeof setTimeout>;

  watch() {
    if (this.isWatching) return;
    this.isWatching = true;
    effect(
      () => {
        const isSignedIn = this.session.isAuthenticated();
        untracked(() => (isSignedIn ? this.onSignedIn() : this.onSignedOut()));
      },
      { injector: this.injector },
    );
    this.router.events.subscribe(event => event instanceof NavigationEnd && this.onNavigated());
  }

  openFromSettings() {
    this.open('settings');
  }

  async offerInContext(reason: PushPromptReason) {
    if (!pushAskRule(this.context()).ok) return;
    await this.gate.load('push');
    if (pushAskRule(this.context()).ok && this.gate.canShow('push')) this.ask(reason);
  }

  async accept() {
    const result = await this.push.enable();
    this.setNudge(null);
    if (result === 'enabled') writePushPromptState(freshPushPromptState());
    this._panel.set(panels[result]);
  }

  notNow() {
    const isFromSettings = this.reason() === 'settings';
    this._panel.set(null);
    writePushPromptState(pushNotNowStep(readPushPromptState(), Date.now()));
    this.nudgedThisRun = true;
    this.nudgePending = false;
    if (isFromSettings) return;
    this.setNudge('hint');
    this.hint = setTimeout(() => this.setNudge(null), HINT_MS);
  }

  close() {
    this._panel.set(null);
  }

  async acceptNudge() {
    const kind = this.nudge();
    if (kind === 'hint') {
      this.setNudge(null);
      await this.router.navigateByUrl('/settings?tab=notifications');
    } else if (kind === 'ask') {
      this._reason.set('nudge');
      await this.accept();
    } else if (kind) {
      this.open('settings');
    }
  }

  closeNudge() {
    const kind = this.nudge();
    this.setNudge(null);
    if (kind && kind !== 'hint') {
      writePushPromptState(pushNudgeCloseStep(readPushPromptState(), Date.now(), kind));
    }
  }

  busyWith() {
    return this.busyState.busyWith();
  }

  private onSignedIn() {
    this.quietSince = Date.now();
    this.askedThisRun = this.nudgedThisRun = false;
    this.navigations = this.retries = 0;
    this.arrivalPending = true;
    this.stopTimers();
    this.arrival = setTimeout(() => this.tryArrival(), promptMinDelayMs + 50);
  }

  private onSignedOut() {
    this.gate.reset();
    this.signedOutThisRun = true;
    this.arrivalPending = this.nudgePending = false;
    this.stopTimers();
    this.setNudge(null);
  }

  private onNavigated() {
    if (!this.isFree()) return;
    this.navigations++;
    if (this.arrivalPending) this.tryArrival();
    else if (this.nudgePending || this.navigations % NUDGE_EVERY === 0) this.tryNudge();
  }

  private tryArrival() {
    if (!this.session.isAuthenticated() || this.panel()) return;
    const decision = pushAskRule(this.context());
    if (decision.ok) {
      if (!this.gate.canShow('push')) return this.retryLater();
      const { notNowCount, nudgeClosedCount } = readPushPromptState();
      const isNew = notNowCount === 0 && nudgeClosedCount === 0;
      return this.ask(isNew ? 'welcome' : this.signedOutThisRun ? 'login' : 'open');
    }
    if (decision.why === 'busy' || decision.why === 'too-early') return this.retryLater();
    this.arrivalPending = false;
    this.tryNudge();
  }

  private tryNudge() {
    const decision = pushNudgeRule(this.context());
    if (decision.ok && this.gate.canShow('push')) {
      this.gate.markShown('push');
      this.nudgePending = false;
      this.nudgedThisRun = true;
      return this.setNudge(decision.kind);
    }
    this.nudgePending = decision.ok || decision.why === 'busy' || decision.why === 'too-early';
    if (this.nudgePending) this.retryLater();
  }

  private retryLater() {
    if (this.retry || this.retries >= MAX_RETRIES) return;
    this.retries++;
    this.retry = setTimeout(() => {
      this.retry = undefined;
      if (!this.isFree()) return;
      if (this.arrivalPending) this.tryArrival();
      else if (this.nudgePending) this.tryNudge();
    }, RETRY_MS);
  }

  private ask(reason: PushPromptReason) {
    this.gate.markShown('push');
    this.arrivalPending = false;
    this.askedThisRun = true;
    this.open(reason);
  }

  private open(reason: PushPromptReason) {
    this._reason.set(reason);
    this.setNudge(null);
    const permission = this.push.permission();
    if (this.push.needsHomeScreen) this._panel.set('ios');
    else if (permission === 'unsupported') this._panel.set(reason === 'settings' ? 'unsupported' : null);
    else this._panel.set(permission === 'denied' ? 'blocked' : 'ask');
  }

  private context(): PushPromptContext {
    return {
      now: Date.now(),
      quietSince: this.quietSince,
      askedThisRun: this.askedThisRun,
      nudgedThisRun: this.nudgedThisRun,
      state: readPushPromptState(),
      permission: this.push.permission(),
      subscribed: this.push.subscribed(),
      needsHomeScreen: this.push.needsHomeScreen,
      busyWith: this.busyWith(),
    };
  }

  private isFree = () => this.session.isAuthenticated() && !this.panel() && !this.nudge();

  private setNudge(kind: PushNudgeKind | null) {
    clearTimeout(this.hint);
    this._nudge.set(kind);
  }

  private stopTimers() {
    clearTimeout(this.arrival);
    clearTimeout(this.retry);
    this.retry = undefined;
  }
}
