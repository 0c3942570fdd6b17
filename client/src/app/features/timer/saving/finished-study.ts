import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { type Observable, type Subscription, tap } from 'rxjs';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { ServerTime } from '#app/core/api/server-time';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { ActivityLogger, type LogOutcome } from '#app/features/study/activity-logger';
import type { ActivityFields } from '#app/features/study/activity-record';
import { StudyChanges } from '#app/features/study/study-changes';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { StudySender } from './study-sender';

const RETRY_MS = 60_000;

/** Saves finished study: what the form asks about, and by itself what was put aside, on every screen. */
@Injectable({ providedIn: 'root' })
export class FinishedStudy {
  private readonly timer = inject(ActivityTimerService);
  private readonly session = inject(AuthSessionService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly studyChanges = inject(StudyChanges);
  private readonly sender = new StudySender(this.timer, inject(ActivityLogger), inject(ServerTime));

  private readonly lastRefused = signal<ActivityPiece | null>(null);
  private readonly _isSending = signal(false);
  /** What the server has refused of what was put aside: the student has to look at it. */
  readonly refused = computed(() => {
    const start = this.lastRefused()?.start.getTime();
    const waiting = this.timer.asideBlocks().flatMap(({ pieces }) => pieces);
    return waiting.find(piece => piece.start.getTime() === start) ?? null;
  });
  readonly isSending = this._isSending.asReadonly();
  private sending?: Subscription;
  private retry?: ReturnType<typeof setTimeout>;
  private isWantedAgain = false;

  constructor() {
    inject(SignOutHooks).register(() => this.stop());
  }

  /** Called once, at the start of the app. */
  watch() {
    const count = computed(() => this.timer.asideBlocks().length);
    const isSignedIn = computed(() => this.session.isAuthenticated() && !!this.session.user());
    effect(() => {
      if (isSignedIn() && count()) untracked(() => this.sendAside());
    });
    this.studyChanges.changes.subscribe(() => this.sendAside());
  }

  /** Ends after the first piece that is not stored. */
  save(fieldsOf: (position: number) => ActivityFields): Observable<LogOutcome> {
    let covered = 0;
    return this.sender.sendPending(fieldsOf).pipe(
      tap({
        next: outcome => {
          if (outcome.kind === 'saved') covered += outcome.piece.minutes - outcome.minutes;
        },
        complete: () => this.tellCovered(covered),
      }),
    );
  }

  putAside(told: ActivityFields) {
    this.sender.putAside(told);
  }

  sendAside() {
    const user = this.session.user();
    this.isWantedAgain = this.isSending(); // what was put aside since is not on its way
    if (!user || !this.session.isAuthenticated() || !navigator.onLine || this.isSending()) return;
    this.timer.setStudent(user.id);
    if (!this.timer.asideBlocks().length) return;
    clearTimeout(this.retry);
    this._isSending.set(true);
    let [saved, covered] = [0, 0];
    let refused: ActivityPiece | null = null;
    this.sending = this.sender.sendAside().subscribe({
      next: outcome => {
        if (outcome.kind === 'saved') {
          saved += outcome.minutes;
          covered += outcome.piece.minutes - outcome.minutes;
        } else if (outcome.kind === 'overlap' || outcome.isRefused) refused ??= outcome.piece;
        else {
          this.isWantedAgain = false;
          this.retry = setTimeout(() => this.sendAside(), RETRY_MS);
        }
      },
      complete: () => {
        this._isSending.set(false);
        this.lastRefused.set(refused);
        if (covered) this.tellCovered(covered);
        else if (saved) {
          const text = `${formatMinutesText(saved)} که منتظر مانده بود ثبت شد.`;
          this.notifications.toast('مطالعه‌ات ثبت شد', text, 'success');
        }
        if (this.isWantedAgain) this.sendAside();
      },
    });
  }

  private tellCovered(minutes: number) {
    if (minutes <= 0) return;
    const text = `${formatMinutesText(minutes)} از این زمان پیش‌تر ثبت شده بود، و بقیه‌اش حالا ثبت شد.`;
    this.notifications.toast('مطالعه‌ات ثبت شد', text, 'success');
  }

  private stop() {
    this.sending?.unsubscribe();
    clearTimeout(this.retry);
    this._isSending.set(false);
    this.lastRefused.set(null);
  }
}
