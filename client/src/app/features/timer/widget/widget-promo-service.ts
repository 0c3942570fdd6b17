/*
 * Decides when the widget may be offered and holds the signal that says whether the offer is open.
 * Once watch() has run, the widget's status is read again as progress changes or the page becomes
 * visible, and the prompt gate holds a callback that asks decide(). Opening the offer also records
 * it in storage, which makes later decisions refuse. Accepting, declining and signing out all
 * close it.
 */
import { DestroyRef, effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { storage } from '#app/core/storage';
import { whenPageVisible } from '#app/core/when-page-visible';
import { BusyState } from '#app/features/prompts/busy-state';
import { no, type PromptDecision } from '#app/features/prompts/prompt-decision';
import { PromptGate, promptMinDelayMs } from '#app/features/prompts/prompt-gate';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { HomeWidgetSync } from './home-widget-sync';
import { WIDGET_BRIDGE, type WidgetStatus } from './widget-bridge';

const OFFERED_KEY = 'ketavo_widget_offered';
const MIN_STREAK = 3;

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
  private readonly destroy = inject(DestroyRef);
  private readonly _open = signal(false);
  readonly open = this._open.asReadonly();

  /**
   * The shortest wait before an offer counts from the making of this service, not from watch().
   */
  private readonly createdAt = Date.now();
  private isWatching = false;
  /**
   * Null until a first reading has come back; decide() refuses meanwhile.
   */
  private status: WidgetStatus | null = null;

  constructor() {
    inject(SignOutHooks).register(() => this._open.set(false));
  }

  watch() {
    // A second call would otherwise add another effect, visibility listener and gate entry.
    if (this.isWatching || !this.isEnabled) return;
    this.isWatching = true;
    const look = () => {
      // Read only so that the effect runs again when progress changes; untracked keeps signals
      // read by the status call from doing the same.
      this.progress();
      untracked(() => void this.readStatus());
    };
    // The injector lets watch() be called outside an injection context, where effect() would
    // throw.
    effect(look, { injector: this.injector });
    whenPageVisible(this.destroy, () => this.readStatus()); // it is placed outside of the app
    // The decision is made when the gate calls this, not now; null means there is nothing to
    // offer.
    this.gate.offer('widget', () => (this.decide().ok ? () => this.offer() : null));
  }

  async add() {
    this._open.set(false);
    await this.widget.requestPin();
  }

  notNow() {
    this._open.set(false);
  }

  private async readStatus() {
    this.status = await this.widget.status();
  }

  private offer() {
    // Written before the offer opens, so it counts as made even if the user never answers.
    storage.write(OFFERED_KEY, '1');
    this._open.set(true);
  }

  private decide(): PromptDecision {
    const { status } = this;
    if (!status) return no('not-android');
    if (!this.session.isAuthenticated()) return no('signed-out');
    if (storage.read(OFFERED_KEY) === '1') return no('offered');
    // Progress that hasn't loaded counts as a streak of 0; a streak of 3 is enough.
    if ((this.progress()?.streak ?? 0) < MIN_STREAK) return no('low-streak');
    if ((status.placed ?? 0) > 0) return no('placed');
    if (Date.now() - this.createdAt < promptMinDelayMs) return no('too-early');
    return this.busyState.busyWith() ? no('busy') : { ok: true };
  }
}
