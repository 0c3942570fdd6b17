import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { defer, type Observable, reduce, type Subscription, switchMap, tap } from 'rxjs';
import type { AppEndpoints } from '#contract/app';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { isRefusal } from '#app/core/api/error-message';
import { serverApi } from '#app/core/api/server-api';
import { ServerTime } from '#app/core/api/server-time';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { StudyService } from '#app/features/study/study-service';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { type Sent, StudySender } from './study-sender';

/** Saves finished study: what the form asks about, and by itself what waits aside, on every screen. */
@Injectable({ providedIn: 'root' })
export class FinishedStudy {
  private readonly timer = inject(ActivityTimerService);
  private readonly session = inject(AuthSessionService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly network = inject(NetworkHealth);
  private readonly study = inject(StudyService);
  private readonly time = inject(ServerTime);
  private readonly ask = serverApi<AppEndpoints>();
  private readonly sender = new StudySender(this.timer, {
    add: (activity, id) => this.study.logActivity(activity, id),
    remove: id => this.study.deleteActivity(id),
    isRefusal,
  });

  private readonly refusedIds = signal<string[]>([]);
  private readonly _isSending = signal(false);
  /** What the server has refused of what waits aside: the student has to look at it. */
  readonly refused = computed(() =>
    this.timer.asideBlocks().find(({ id }) => this.refusedIds().includes(id)),
  );
  readonly isSending = this._isSending.asReadonly();
  private sending?: Subscription;
  private isWantedAgain = false;

  constructor() {
    inject(SignOutHooks).register(() => this.stop());
  }

  /** Called once, at the start of the app. */
  watch() {
    const waiting = computed(() =>
      [...this.timer.asideBlocks().map(({ id }) => id), ...this.timer.unwanted()].join(),
    );
    const isSignedIn = computed(() => this.session.isAuthenticated() && !!this.session.user());
    effect(() => {
      if (isSignedIn() && waiting()) untracked(() => this.sendAside());
    });
    whenLineIsBack(() => this.sendAside());
  }

  /** What the form shows. Fails with the first block that is not stored. */
  save(): Observable<number> {
    return this.inServerTime(this.sender.sendPending()).pipe(
      reduce((covered, { block, minutes }) => covered + block.minutes - minutes, 0),
      tap(covered => this.tellCovered(covered)),
    );
  }

  sendAside() {
    const user = this.session.user();
    this.isWantedAgain = this.isSending(); // what was put aside since is not on its way
    if (!user || !this.session.isAuthenticated() || !navigator.onLine || this.isSending()) return;
    this.timer.setStudent(user.id);
    if (!this.timer.asideBlocks().length && !this.timer.unwanted().length) return;
    this._isSending.set(true);
    let [saved, covered] = [0, 0];
    const refused: string[] = [];
    const finish = () => {
      this._isSending.set(false);
      this.refusedIds.set(refused);
      if (covered) this.tellCovered(covered);
      else if (saved) {
        const text = `${formatMinutesText(saved)} که منتظر مانده بود ثبت شد.`;
        this.notifications.toast('مطالعه‌ات ثبت شد', text, 'success');
      }
    };
    this.sending = this.inServerTime(this.sender.sendAside()).subscribe({
      next: ({ block, minutes, refusal }) => {
        if (refusal) refused.push(block.id);
        else covered += block.minutes - minutes;
        saved += minutes;
      },
      error: () => {
        finish();
        this.network.noticeLoss();
      },
      complete: () => {
        finish();
        if (this.isWantedAgain) this.sendAside();
      },
    });
  }

  /** Blocks that were measured before the server was heard get their difference from its first answer. */
  private inServerTime(sent: Observable<Sent>): Observable<Sent> {
    return defer(() => {
      if (this.time.aheadMs() !== undefined) return sent;
      return this.ask('GET /app/version').pipe(switchMap(() => sent));
    });
  }

  private tellCovered(minutes: number) {
    if (minutes <= 0) return;
    const text = `${formatMinutesText(minutes)} از این زمان پیش‌تر ثبت شده بود، و بقیه‌اش حالا ثبت شد.`;
    this.notifications.toast('مطالعه‌ات ثبت شد', text, 'success');
  }

  private stop() {
    this.sending?.unsubscribe();
    this._isSending.set(false);
    this.refusedIds.set([]);
  }
}
