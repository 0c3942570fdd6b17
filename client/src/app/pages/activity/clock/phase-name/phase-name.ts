/*
 * Shows the name of the timer's current phase and puts the phase's key on the host as its class,
 * so name and colour change together.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import type { PomodoroPhase } from '#app/features/timer/engine/phases';

/**
 * The Record type makes a phase without a name a compile error.
 */
const names: Record<PomodoroPhase, string> = {
  work: 'زمان کار',
  shortBreak: 'استراحت کوتاه',
  longBreak: 'استراحت طولانی',
};

/** The current phase of the pomodoro, with its colour. */
@Component({
  selector: 'phase-name',
  template: '<i></i>{{ name() }}',
  styleUrl: './phase-name.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'timer.pomPhase()' },
})
export class PhaseName {
  protected readonly timer = inject(ActivityTimerService);
  protected readonly name = computed(() => names[this.timer.pomPhase()]);
}
