import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import {
  catchError,
  concat,
  concatMap,
  defer,
  EMPTY,
  from,
  ignoreElements,
  map,
  type Observable,
  of,
  reduce,
  type Subscription,
  tap,
} from 'rxjs';
import type { AppEndpoints } from '#contract/app';
import { ActivitySource } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { isRefusal } from '#app/core/api/error-message';
import { serverApi } from '#app/core/api/server-api';
import { ServerTime } from '#app/core/api/server-time';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { buildActivityRecord } from '#app/features/study/activity-record';
import { StudyService } from '#app/features/study/study-service';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { earlierBy, type FinishedBlock } from '../engine/finished-block';

interface Sent {
  block: FinishedBlock;
  /** How many of its minutes were stored: other timers may have measured the rest. */
  minutes: number;
  /** The server will never take it as it is. */
  isRefused?: true;
}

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
      this.study.changed(); // what was in the way may be gone
      if (isSignedIn() && waiting()) untracked(() => this.sendAside());
    });
    whenLineIsBack(() => this.sendAside());
  }

  /** What the form shows. Fails with the first block that is not stored. */
  save(): Observable<number> {
    return this.inTurn(
      () => this.timer.pendingBlocks(),
      block => this.send(block),
    ).pipe(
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
    // What is refused lets the others go on; without an answer they wait.
    this.sending = this.inTurn(
      () => this.timer.asideBlocks(),
      block => this.send(block).pipe(unlessRefused<Sent>({ block, minutes: 0, isRefused: true })),
    ).subscribe({
      next: ({ block, minutes, isRefused }) => {
        if (isRefused) refused.push(block.id);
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
  private inTurn(
    blocks: () => FinishedBlock[],
    send: (block: FinishedBlock) => Observable<Sent>,
  ): Observable<Sent> {
    const isHeard = () => this.time.aheadMs() !== undefined;
    const remove = (id: string) =>
      this.study.deleteActivity(id).pipe(
        unlessRefused<unknown>(null),
        tap(() => this.timer.forgetUnwanted(id)),
      );
    return concat(
      defer(() => this.timer.unwanted()).pipe(concatMap(remove), ignoreElements()),
      defer(() => (isHeard() ? EMPTY : this.ask('GET /app/version'))).pipe(ignoreElements()),
      defer(() => {
        this.timer.keepServerTime();
        return from(blocks());
      }).pipe(concatMap(send)),
    );
  }

  private send(block: FinishedBlock): Observable<Sent> {
    const toServerTime = earlierBy(block.aheadMs ?? 0);
    const { start, end } = toServerTime(block);
    const stretch = {
      start: new Date(start),
      end: new Date(end),
      minutes: block.minutes,
      runs: block.runs.map(toServerTime),
    };
    const activity = buildActivityRecord(stretch, block.told!, ActivitySource.Timer);
    return this.study.logActivity(activity, block.id).pipe(
      tap(() => this.timer.settle(block.id)),
      map(({ durationMinutes }) => ({ block, minutes: durationMinutes })),
    );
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

const unlessRefused = <T>(instead: T) =>
  catchError<T, Observable<T>>((failure: unknown) => {
    if (!isRefusal(failure)) throw failure;
    return of(instead);
  });
