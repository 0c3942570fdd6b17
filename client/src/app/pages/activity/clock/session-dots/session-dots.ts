/*
 * Draws the pomodoro cycle from the shared timer: a fixed list of dots and a label that follows
 * the current session.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';

/** Which work session of the cycle this is. */
@Component({
  selector: 'session-dots',
  templateUrl: './session-dots.html',
  styleUrl: './session-dots.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SessionDots {
  protected readonly timer = inject(ActivityTimerService);
  /**
   * Built once from a plain number, after timer is set: 4 sessions give 0, 1, 2, 3.
   */
  protected readonly pomDots = Array.from({ length: this.timer.pomSessionsPerCycle }, (_, index) => index);
  protected readonly sessionLabel = computed(() =>
    toPersianDigits(`جلسه ${this.timer.pomSession()} از ${this.timer.pomSessionsPerCycle}`),
  );
}
