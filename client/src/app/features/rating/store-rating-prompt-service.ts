/*
 * Decides when to ask for a rating and takes the user to the store's review page. The constructor
 * gives due to PromptGate; it returns null, or a function that shows the prompt when the last good
 * moment, the usage, the stored state and the current screen all allow it. Nothing can open before
 * watch has found a store that takes ratings, which needs a native phone. offer stores the showing
 * before it opens the prompt, and a submit that reaches the store marks the state done, which ends
 * the prompts that come by themselves. openFromSettings skips those limits.
 */
import { computed, inject, Injectable, InjectionToken, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { copyText } from '#app/core/copy-text';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { storage } from '#app/core/storage';
import { type EngagementMoment, EngagementTracker } from '../engagement/engagement-tracker';
import { PromptGate } from '../prompts/prompt-gate';
import { ActiveRoomSession } from '../rooms/session/active-room-session';
import { isRatingStore, type RatingStore, storeNames, StorePageService } from '../store/store-page-service';
import { GamificationProgressService } from '../study/gamification-progress-service';
import { ActivityTimerService } from '../timer/engine/activity-timer-service';
import { VoiceCallState } from '../voice/voice-call-state';
import {
  isRatingDue,
  mayShowRatingPrompt,
  parseRatingState,
  ratingRules,
  type RatingPromptState,
  ratingUsageLine,
  trimRatingComment,
} from './rating-rules';

const ratingStateKey = 'ketavo_store_rating';

/** What the prompt needs of the app store. */
export interface StoreBridge {
  provider(): Promise<string | null>;
  openReviewPage(): Promise<void>;
}

export const STORE_BRIDGE = new InjectionToken<StoreBridge>('STORE_BRIDGE', {
  providedIn: 'root',
  factory: () => {
    const page = inject(StorePageService);
    return { provider: () => page.channel(), openReviewPage: () => page.openReview() };
  },
});

/** Asks for a rating in the app store, right after something went well, and takes the user there. */
@Injectable({ providedIn: 'root' })
export class StoreRatingPromptService {
  private readonly bridge = inject(STORE_BRIDGE);
  private readonly phone = inject(NativeBridgeService);
  private readonly session = inject(AuthSessionService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly analytics = inject(AnalyticsService);
  private readonly router = inject(Router);
  private readonly gate = inject(PromptGate);
  private readonly engagement = inject(EngagementTracker);
  private readonly timer = inject(ActivityTimerService);
  private readonly roomSession = inject(ActiveRoomSession);
  private readonly call = inject(VoiceCallState);
  private readonly progress = inject(GamificationProgressService).progress;

  private readonly _open = signal(false);
  private readonly _store = signal<RatingStore | null>(null);
  private readonly _error = signal('');
  private readonly _sending = signal(false);
  readonly open = this._open.asReadonly();
  readonly store = this._store.asReadonly();
  readonly error = this._error.asReadonly();
  readonly sending = this._sending.asReadonly();
  /**
   * Until progress has loaded the minutes are 0, and the line speaks of the number of activities
   * instead.
   */
  readonly usage = computed(() =>
    ratingUsageLine(this.progress()?.totalStudyMinutes ?? 0, this.engagement.count()),
  );

  /**
   * Blank until start has read the stored one. No decision rests on it before that, as
   * mayStillShow refuses while the store is null.
   */
  private state = parseRatingState(null);
  /**
   * Not stored, so a new run of the app starts with false.
   */
  private shownThisVisit = false;
  private started?: Promise<void>;

  constructor() {
    this.gate.offer('rating', () => this.due());
    inject(SignOutHooks).register(() => this.close());
  }

  watch(): Promise<void> {
    // The first call's promise is kept, so start runs once and later callers wait for the same
    // result.
    return (this.started ??= this.start());
  }

  async submit(stars: number, comment: string) {
    const store = this.store();
    // Only whole stars from 1 to 5 pass. The check of sending stops a second tap while the first
    // is still waiting for the clipboard or the store.
    if (!store || this.sending() || ![1, 2, 3, 4, 5].includes(stars)) return;
    this._sending.set(true);
    this._error.set('');
    const text = trimRatingComment(comment);
    // Comes before the store opens, since a page that has lost the focus may be refused the
    // clipboard. An empty comment leaves what the user had copied alone.
    const isCopied = text !== '' && (await copyText(text));
    const isOpen = await this.bridge.openReviewPage().then(
      () => true,
      () => false,
    );
    this._sending.set(false);
    const name = storeNames[store];
    // Returns with the prompt still open and the state unchanged, so the user can try again.
    if (!isOpen) return this._error.set(`صفحه‌ی ${name} باز نشد. لطفاً کمی بعد دوباره امتحان کنید.`);

    this.keep({ ...this.state, done: true });
    this._open.set(false);
    this.analytics.track(AnalyticsEvent.RatingPromptSent, { stars });
    const next = isCopied
      ? `متنت کپی شد؛ در ${name} بچسبان.`
      : text
        ? `متنت کپی نشد؛ در ${name} دوباره بنویس.`
        : `در ${name} ستاره‌ها را بزن و نظرت را ثبت کن.`;
    this.notifications.toast('ثبت نظر', next);
    this.thankOnReturn();
  }

  /**
   * Does not mark the state done, so the prompt may come again after the week of rest if fewer
   * than three have been shown.
   */
  feedbackFirst(stars: number) {
    this.analytics.track(AnalyticsEvent.RatingFeedbackChosen, { stars });
    this.close();
    void this.router.navigateByUrl('/contact');
  }

  /**
   * The store is checked again after the wait. Where none was found, as with the channel "direct",
   * that ends it; without the check this would call itself endlessly.
   */
  openFromSettings() {
    // The settings may be there before the store is known.
    if (!this.store()) return void this.watch().then(() => this.store() && this.openFromSettings());
    if (this.open()) return;
    // An opening by hand isn't counted in shownCount, but it does keep the automatic prompt away
    // for the rest of this run.
    this.shownThisVisit = true;
    this._error.set('');
    this._open.set(true);
  }

  /**
   * offer has already counted the showing and set its time, so the week of rest needs nothing more
   * here.
   */
  later() {
    this.close();
    this.analytics.track(AnalyticsEvent.RatingPromptLater);
  }

  resetForTesting() {
    this.state = parseRatingState(null);
    this.shownThisVisit = false;
    storage.remove(ratingStateKey);
  }

  private async start() {
    if (!this.phone.isNative) return;
    // A failed question counts as no store, and as watch keeps its promise, the phone is not asked
    // again in this run.
    const provider = await this.bridge.provider().catch(() => null);
    if (!isRatingStore(provider)) return;
    this.state = parseRatingState(storage.readJson(ratingStateKey));
    this._store.set(provider);
  }

  private due(): (() => void) | null {
    const moment = this.engagement.moment();
    const now = Date.now();
    const age = now - (moment?.at ?? 0);
    // A moment has to be at least 2 seconds old here and at most 20 in mayShowNow: at 1.9 seconds
    // the answer is null, at 15 the prompt may come.
    if (!moment || age < ratingRules.momentDelayMs || !this.mayStillShow()) return null;
    // Only a function is returned, so nothing is counted or shown until it is called.
    return this.mayShowNow(now, age) ? () => this.offer(moment) : null;
  }

  /**
   * The third showing stores a shownCount of 3, which equals maxShown, and isRatingDue then
   * answers false.
   */
  private offer({ kind }: EngagementMoment) {
    const { shownCount } = this.state;
    // What can't be counted would come again and again.
    if (!this.keep({ ...this.state, shownCount: shownCount + 1, lastShownAt: Date.now() })) return;
    this.shownThisVisit = true;
    this._open.set(true);
    this.analytics.track(AnalyticsEvent.RatingPromptShown, {
      activities: this.engagement.count(),
      win: kind,
    });
  }

  /** In this run of the app, if the place and the time are right. */
  private mayStillShow(): boolean {
    if (!this.store() || this.open() || this.shownThisVisit) return false;
    return isRatingDue(this.state, this.usageSoFar(), Date.now());
  }

  /**
   * These conditions may change while the moment is fresh. A timer that stops 13 seconds after it
   * still leaves time for the prompt; one that stops after 22 doesn't.
   */
  private mayShowNow(now: number, momentAgeMs: number): boolean {
    return mayShowRatingPrompt({
      ...this.usageSoFar(),
      now,
      store: this.store(),
      signedIn: this.session.isAuthenticated(),
      online: this.phone.online(),
      busy: this.timer.active() || this.roomSession.isActive() || this.call.live(),
      path: this.router.url,
      state: this.state,
      momentAgeMs,
    });
  }

  private usageSoFar = () => ({ activities: this.engagement.count(), days: this.engagement.days() });

  private close() {
    this._error.set('');
    this._open.set(false);
  }

  /** Whether the device has kept it. */
  private keep(state: RatingPromptState): boolean {
    const isKept = storage.write(ratingStateKey, JSON.stringify(state));
    // A count that storage refused is not taken over, so memory and device agree. done is taken
    // over even then, so someone who has been to the store isn't asked again in this run.
    if (isKept || state.done) this.state = state;
    return isKept;
  }

  /** Once the store, which now covers the app, has been left. */
  private thankOnReturn() {
    // The store may cover the page before the listener is added, and that change would then go
    // unnoticed.
    let wasAway = document.hidden;
    const look = () => {
      if (document.hidden) wasAway = true;
      // Becoming visible counts only after an absence. The listener is removed before the toast,
      // so one visit to the store brings one thank-you.
      if (document.hidden || !wasAway) return;
      document.removeEventListener('visibilitychange', look);
      this.notifications.toast('سپاس', 'از وقتی که گذاشتی ممنونیم.', 'success');
    };
    document.addEventListener('visibilitychange', look);
  }
}
