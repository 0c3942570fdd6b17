/*
 * Gathers streak, minutes, week, goal and timer state into payloads for the home-screen widget,
 * and skips those equal to the last one unless a send is forced. Signals and phone events enter
 * through watch; what needs server data passes through refresh, a debounce and flush, while timer
 * changes go out at once. What is known sits in one state object, which sign-out replaces as a
 * whole. Asynchronous steps keep the object they began with and compare it before sending, so late
 * answers for an earlier student are dropped.
 */
import { computed, effect, inject, Injectable, Injector, untracked } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';
import { NetworkHealth } from '#app/core/phone/network-health';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { AppPlugin } from '#app/core/phone/phone-plugins';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { isoDayKey } from '#app/shared/persian/dates';
import { AnalyticsApi } from '#app/features/analytics/analytics-api';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { StudyService } from '#app/features/study/study-service';
import { readTimer, timerSignature } from './read-timer';
import { WIDGET_BRIDGE, type WidgetStatus } from './widget-bridge';
import {
  buildWidgetPayload,
  dayNumber,
  daysBefore,
  isSamePayload,
  weekFrom,
  type WidgetPayload,
} from './widget-payload';
import { buildWidgetTimer, isSameTimer, type WidgetTimer } from './widget-timer';

const DEBOUNCE_MS = 1200;

/** What is known of the signed-in student and of what their widget shows. */
class WidgetSyncState {
  /**
   * Stays set while the debounce restarts, so a mere change of goal cannot swallow a refetch that
   * was asked for before it.
   */
  needsFetch = false;
  todayMinutes = 0;
  /** The day on which the minutes came, as yyyymmdd. */
  todayKey = 0;
  /**
   * True when the last fetch brought both the stats and the progress. It goes out as complete, and
   * while false a returning network causes a new fetch.
   */
  isFresh = false;
  streak?: number;
  hasActivity = false;
  week: number[] | null = null;
  weekKey = 0;
  /**
   * The last payload handed over, for comparison. Deleting it makes the next push send even an
   * equal one.
   */
  sent?: WidgetPayload;
  sentTimer?: WidgetTimer;
  isWidgetEmpty = true;
  wasRunning = false;
}

/** Keeps the home-screen widget of Android phones current, and tells it only what has changed. */
@Injectable({ providedIn: 'root' })
export class HomeWidgetSync {
  private readonly widget = inject(WIDGET_BRIDGE);
  private readonly bridge = inject(PhoneBridge);
  private readonly network = inject(NetworkHealth);
  private readonly session = inject(AuthSessionService);
  private readonly settings = inject(UserSettingsService);
  private readonly progressService = inject(GamificationProgressService);
  private readonly study = inject(StudyService);
  private readonly analytics = inject(AnalyticsApi);
  private readonly timer = inject(ActivityTimerService);
  private readonly injector = inject(Injector);

  private known = new WidgetSyncState();
  private isWatching = false;
  private settling?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(SignOutHooks).register(() => this.signedOut());
  }

  async requestPin(): Promise<boolean> {
    return this.widget.requestPin().catch(() => false);
  }

  async status(): Promise<WidgetStatus | null> {
    return this.widget.enabled ? this.widget.status().catch(() => null) : null;
  }

  /** Called once, at the start of the app. */
  watch() {
    if (this.isWatching || !this.widget.enabled) return;
    this.isWatching = true;
    if (!this.session.isAuthenticated()) this.signedOut(); // perhaps just now, before this file came
    this.onChange(this.session.isAuthenticated, isSignedIn => {
      if (!isSignedIn) return;
      void this.sendAll();
      this.refresh();
    });
    this.onChange(
      computed(() => timerSignature(this.timer)),
      () => this.timerChanged(),
    );
    // The array is new at each computation and so never equal to the last: a change of either
    // signal gets through. It needs no fetch, just a rebuilt payload.
    this.onChange(
      computed(() => [this.settings.dailyGoalMinutes(), this.progressService.progress()]),
      () => this.settle(),
    );
    this.onChange(this.study.changed, () => this.refresh());
    this.network.back.subscribe(() => this.known.isFresh || this.refresh());
    this.widget.onPlaced(() => this.resume());
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') this.leave();
    });
    const app = this.bridge.plugin<AppPlugin>('App');
    const listening = [
      app.addListener('appStateChange', ({ isActive }) => (isActive ? this.resume() : this.leave())),
      app.addListener('pause', () => this.leave()),
    ];
    for (const listener of listening) listener.catch(() => undefined);
  }

  private get isOn() {
    return this.widget.enabled && this.session.isAuthenticated();
  }

  /**
   * Runs act once at the start and again when value changes. Without untracked, signals read
   * inside act would become dependencies and trigger it too. The injector lets effect be called
   * outside an injection context.
   */
  private onChange<T>(value: () => T, act: (value: T) => void) {
    effect(
      () => {
        const now = value();
        untracked(() => act(now));
      },
      { injector: this.injector },
    );
  }

  private timerChanged() {
    const isRunning = this.timer.pomRunning() || this.timer.liveRunning();
    // Running to paused counts as a stop, and so does running to finished; a change between two
    // stopped states does not refetch.
    const hasStopped = this.known.wasRunning && !isRunning;
    this.known.wasRunning = isRunning;
    this.sendTimer();
    if (hasStopped) this.refresh(); // perhaps there is more to count today
  }

  private resume() {
    if (!this.isOn) return;
    delete this.known.sent;
    delete this.known.sentTimer;
    void this.sendAll();
    this.refresh();
  }

  /**
   * Sends at once instead of waiting for the debounce, whose timeout may not fire while the app is
   * hidden.
   */
  private leave() {
    clearTimeout(this.settling);
    if (!this.isOn) return;
    this.sendTimer(true);
    this.push();
  }

  private signedOut() {
    clearTimeout(this.settling);
    this.known = new WidgetSyncState();
    if (this.widget.enabled) this.widget.clear().catch(() => undefined);
  }

  /** Asks the server anew, once nothing has happened for a moment. */
  private refresh() {
    this.known.needsFetch = true;
    this.settle();
  }

  private settle() {
    if (!this.isOn) return;
    clearTimeout(this.settling);
    this.settling = setTimeout(() => void this.flush(), DEBOUNCE_MS);
  }

  private async flush() {
    const { known } = this;
    if (!this.isOn) return;
    if (known.needsFetch) {
      // Cleared before the request, so a refresh that comes during it sets the flag again and
      // leads to a fetch of its own.
      known.needsFetch = false;
      await this.fetch(known);
    }
    if (known === this.known) this.push();
  }

  private async fetch(known: WidgetSyncState) {
    // Taken before the requests, so the week keeps the day it was asked for. If midnight passes
    // meanwhile, push finds another key and leaves the week out.
    const today = new Date();
    const [stats, progress, days] = await Promise.all([
      answer(this.study.getTodayStats()),
      answer(this.progressService.load(true)),
      firstValueFrom(this.analytics.getHeatmapRange(isoDayKey(daysBefore(today, 6)), isoDayKey(today))).catch(
        () => null,
      ),
    ]);
    // A failed request is null here and leaves the earlier values as they were. Seconds are
    // rounded down: 3059 still gives 50 minutes.
    if (stats) {
      known.todayMinutes = Math.floor(stats.todaySeconds / 60);
      known.todayKey = dayNumber(new Date());
      known.hasActivity ||= stats.totalSessions > 0;
    }
    if (days) {
      known.week = weekFrom(days, today);
      known.weekKey = dayNumber(today);
    }
    known.isFresh = Boolean(stats && progress);
  }

  private async sendAll() {
    const { known } = this;
    const status = await this.widget.status().catch(() => null);
    if (known !== this.known) return;
    // A status that cannot be read counts as empty, so the widget may then be given zeros.
    known.isWidgetEmpty = status?.hasData === false || !status;
    this.push();
    this.sendTimer(true);
  }

  private push() {
    if (!this.isOn) return;
    const { known } = this;
    const progress = this.progressService.progress();
    if (progress) {
      known.streak = progress.streak;
      known.hasActivity ||= progress.streak > 0 || progress.totalStudyMinutes > 0;
    }
    const isNothingKnown = !known.isFresh && known.streak === undefined && !known.todayKey;
    if (isNothingKnown && !known.isWidgetEmpty) return; // better what the widget has than zeros

    const now = Date.now();
    const today = dayNumber(new Date(now));
    // Minutes from another day count as 0: with todayKey 20260301 and today 20260302, yesterday's
    // 50 are not shown.
    const todayMinutes = known.todayKey === today ? known.todayMinutes : 0;
    known.hasActivity ||= todayMinutes > 0;
    const payload = buildWidgetPayload(
      {
        streak: known.streak ?? 0,
        todayMinutes,
        goalMinutes: this.settings.dailyGoalMinutes(),
        hasActivity: known.hasActivity,
        complete: known.isFresh,
        week: known.weekKey === today ? known.week : null,
      },
      this.readTimer(now),
      now,
    );
    if (isSamePayload(known.sent, payload)) return;
    // Noted before the widget answers, so an equal push in between is skipped. The payload holds
    // the timer too, hence both fields; a failed update forgets sent, so that the next push tries
    // again.
    known.sent = known.sentTimer = payload;
    this.widget.update(payload).then(
      () => {
        if (!isNothingKnown) known.isWidgetEmpty = false;
      },
      () => delete known.sent,
    );
  }

  /**
   * Sends the timer part alone. Forcing skips the comparison, for moments when the widget may not
   * show what was last sent.
   */
  private sendTimer(isForced = false) {
    if (!this.isOn) return;
    const { known } = this;
    const now = Date.now();
    const timer = buildWidgetTimer(this.readTimer(now), now);
    if (!isForced && isSameTimer(known.sentTimer, timer)) return;
    known.sentTimer = timer;
    this.widget.timer(timer).catch(() => delete known.sentTimer);
  }

  private readTimer(now: number) {
    this.timer.sync(); // it doesn't tick while the app is hidden
    return readTimer(this.timer, now);
  }
}

/**
 * Turns a failure, or a request that completes without a value, into null, so one failed request
 * does not reject the whole Promise.all.
 */
const answer = <T>(request: Observable<T>): Promise<T | null> => firstValueFrom(request).catch(() => null);
