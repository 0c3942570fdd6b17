/*
 * Decides when a student is asked for push notifications and in which form, and holds as signals
 * what the dialog and the small nudge show. watch() offers due() to the gate; running the callback
 * that due() returns opens a panel or a nudge, and the answer comes back through accept(),
 * notNow(), acceptNudge() or closeNudge(). Answers go to device storage, where due() reads them
 * the next time, while the asked and nudged flags live in memory and start anew at each sign-in.
 */
import { effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { CurrentSession } from '#app/core/session/current-session';
import { BusyState } from '../../prompts/busy-state';
import { PromptGate } from '../../prompts/prompt-gate';
import { type PushEnableResult, PushService } from '../push-service';
import {
  freshPushPromptState,
  pushKeys,
  readPushPromptState,
  writePushPromptState,
} from './push-prompt-memory';
import {
  pushAskRule,
  pushNotNowStep,
  pushNudgeCloseStep,
  type PushNudgeKind,
  pushNudgeRule,
  type PushPromptContext,
} from './push-rules';

const HINT_MS = 6000;
/** Later on the question's words would be about something long past. */
const OCCASION_MS = 5 * 60_000;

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
  private readonly current = inject(CurrentSession);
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
  private signedOutThisRun = false;
  /** What the student has just done that makes it worth asking. */
  private occasion?: { reason: PushPromptReason; at: number } | undefined;
  private hint?: ReturnType<typeof setTimeout>;
  private stopWaiting?: () => void;

  watch() {
    if (this.isWatching) return;
    this.isWatching = true;
    effect(
      () => {
        const isSignedIn = this.session.isAuthenticated();
        // Untracked, so that signals read in the two handlers don't become dependencies; only a
        // change of the session runs them again.
        untracked(() => (isSignedIn ? this.onSignedIn() : this.onSignedOut()));
      },
      { injector: this.injector },
    );
    this.gate.offer('push', () => this.due());
    // Storage events reach only the other tabs, so an answer given there closes the question here.
    // The key is null when the whole storage is cleared, hence the optional call.
    addEventListener('storage', ({ key }) => key?.startsWith(pushKeys) && this.answeredElsewhere());
  }

  openFromSettings() {
    this.open('settings');
  }

  /** Gives the next question its reason. */
  offerInContext(reason: PushPromptReason) {
    this.occasion = { reason, at: Date.now() };
  }

  /** It may take long: the student who has put the question away is told at a quiet moment. */
  async accept() {
    // Both are read before the wait: whether a dialog was open when the student accepted, and the
    // signal of the session in which that happened.
    const asked = this.panel();
    const { signal } = this.current;
    const result = await this.push.enable();
    this.setNudge(null);
    // Success wipes the counts, so if push is lost later, the pauses begin again at their
    // shortest.
    if (result === 'enabled') writePushPromptState(freshPushPromptState());
    const tell = () => this._panel.set(panels[result]);
    // The result replaces the dialog only if it was open at the start and still is. Put away
    // meanwhile, or started from a nudge without a dialog, it waits for the gate, unless the
    // session has ended.
    if (asked && this.panel()) tell();
    else if (!signal.aborted) this.stopWaiting = this.gate.whenFree(tell);
  }

  notNow() {
    // Read first, because the reason tells whether the student came from the settings and so needs
    // no hint about where to find them.
    const isFromSettings = this.reason() === 'settings';
    this._panel.set(null);
    writePushPromptState(pushNotNowStep(readPushPromptState(), Date.now()));
    // The first refusal pauses the nudge for 0 days, so this flag alone keeps it from following
    // the dialog at once.
    this.nudgedThisRun = true;
    if (isFromSettings) return;
    this.setNudge('hint');
    this.hint = setTimeout(() => this.setNudge(null), HINT_MS);
  }

  close() {
    // Writes no answer, so no pause begins; a question that came through ask() is held back only
    // by askedThisRun.
    this._panel.set(null);
  }

  async acceptNudge() {
    const kind = this.nudge();
    if (kind === 'hint') {
      this.setNudge(null);
      await this.router.navigateByUrl('/settings?tab=notifications');
    } else if (kind === 'ask') {
      this._reason.set('nudge');
      // The nudge itself was the question, so this goes straight to enabling, with no dialog
      // between.
      await this.accept();
    } else if (kind) {
      this.open('settings');
    }
  }

  closeNudge() {
    const kind = this.nudge();
    this.setNudge(null);
    // The hint only points to the settings, so closing it is no answer and lengthens no pause.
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
  }

  private onSignedOut() {
    this.gate.reset();
    this.signedOutThisRun = true;
    this.occasion = undefined;
    // Drops a result still waiting for a quiet moment, which would otherwise be told to the next
    // student.
    this.stopWaiting?.();
    this.setNudge(null);
  }

  /** The question, or a quieter word where that can't be asked. */
  private due(): (() => void) | null {
    if (!this.session.isAuthenticated() || this.panel() || this.nudge()) return null;
    const context = this.context();
    // The dialog goes first; the nudge is considered only when the ask rule refuses, as it does
    // for a blocked permission.
    if (pushAskRule(context).ok) return () => this.ask();
    const nudge = pushNudgeRule(context);
    return nudge.ok ? () => this.remind(nudge.kind) : null;
  }

  private ask() {
    const { notNowCount, nudgeClosedCount } = readPushPromptState();
    const isNew = notNowCount === 0 && nudgeClosedCount === 0;
    // An occasion 4 minutes old still gives its reason; after 5 minutes the reason comes from the
    // history instead.
    const isFresh = this.occasion && Date.now() - this.occasion.at < OCCASION_MS;
    this.askedThisRun = true;
    if (isFresh) this.open(this.occasion!.reason);
    else this.open(isNew ? 'welcome' : this.signedOutThisRun ? 'login' : 'open');
  }

  private remind(kind: PushNudgeKind) {
    this.nudgedThisRun = true;
    this.setNudge(kind);
  }

  private answeredElsewhere() {
    // This tab is in the middle of enabling or disabling and will show its own result.
    if (this.push.busy()) return;
    // Only the open question is settled by an answer elsewhere; a panel with a result or
    // instructions stays.
    if (this.panel() === 'ask') this.close();
    this.setNudge(null);
  }

  private open(reason: PushPromptReason) {
    this._reason.set(reason);
    this.stopWaiting?.();
    this.setNudge(null);
    const permission = this.push.permission();
    // The home screen comes before the permission, because without it no permission can help. An
    // unsupported device is told so only from the settings, where the student asked for it.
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

  private setNudge(kind: PushNudgeKind | null) {
    // Any change of the nudge ends the hint's timer, or the timer of an old hint would remove a
    // newer nudge.
    clearTimeout(this.hint);
    this._nudge.set(kind);
  }
}
