import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ActivityTimerService } from '../engine/activity-timer-service';

/** The buttons under a dial. */
@Component({
  selector: 'app-timer-controls',
  imports: [Fa, Icon],
  templateUrl: './timer-controls.html',
  styleUrl: './timer-controls.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.fs]': 'fs()' },
})
export class TimerControls {
  protected readonly timer = inject(ActivityTimerService);
  private readonly phone = inject(NativeBridgeService);

  /** The pomodoro or the stopwatch. */
  readonly kind = input.required<'pom' | 'live'>();
  /** On the full-screen dial, which lies on ink. */
  readonly fs = input(false);
  /** The student wants to end the stopwatch. */
  readonly stop = output();

  protected togglePomodoro() {
    void this.phone.tap();
    this.timer.togglePomodoro();
  }

  /** A phase that has just ended is not skipped: the press was a double tap, or a moment late. */
  protected skipPhase() {
    if (!this.timer.phaseFlashing()) this.timer.skipPhase();
  }

  protected toggleLive() {
    void this.phone.tap();
    this.timer.toggleLive();
  }
}
