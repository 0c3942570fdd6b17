/*
 * Offers the lengths of the pomodoro's phases for adjusting. Both the minutes and the method that
 * changes them come from the timer service, so no copy is kept here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Stepper } from '#app/shared/forms/stepper/stepper';

/** How long the phases of the pomodoro are. */
@Component({
  selector: 'phase-settings',
  imports: [Stepper],
  templateUrl: './phase-settings.html',
  styleUrl: './phase-settings.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PhaseSettings {
  private readonly timer = inject(ActivityTimerService);
  protected readonly pomSettings = [
    { phase: 'work', label: 'کار (دقیقه)', minutes: this.timer.pomWorkMins },
    { phase: 'shortBreak', label: 'استراحت کوتاه', minutes: this.timer.pomShortMins },
    { phase: 'longBreak', label: 'استراحت طولانی', minutes: this.timer.pomLongMins },
  ] as const;
  /**
   * Without the binding, a call from the template would run with this component as its this, not
   * the timer.
   */
  protected readonly adjustPhase = this.timer.adjustPhaseMins.bind(this.timer);
}
