/*
 * Brings the pomodoro clock, its controls and its settings together on one tab. The running state
 * lives in the timer service and the subject choice in the subject services, so nothing about a
 * session is kept in this component. The parent holds whether the settings are open and is told
 * through an output when full screen is wanted.
 */
import { ChangeDetectionStrategy, Component, inject, model, output } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { SubjectButton } from '#app/features/timer/controls/subject-button';
import { TimerControls } from '#app/features/timer/controls/timer-controls';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';
import { ClockTime } from '#app/shared/widgets/clock-time/clock-time';
import { PhaseName } from '../clock/phase-name/phase-name';
import { SessionDots } from '../clock/session-dots/session-dots';
import { SubjectList } from '../subject-picker/subject-list';
import { SubjectPicker } from '../subject-picker/subject-picker';
import { PhaseSettings } from './phase-settings';

/** The pomodoro. */
@Component({
  selector: 'pomodoro-tab',
  imports: [ClockTime, Icon, PhaseName, PhaseSettings, Ring, SessionDots, SubjectButton, TimerControls],
  templateUrl: './pomodoro-tab.html',
  styleUrls: ['../clock/clock-column.css', './pomodoro-tab.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PomodoroTab {
  /**
   * Two-way and required: the parent has to bind it, and a change made here goes back to the
   * parent.
   */
  readonly showSettings = model.required<boolean>();
  readonly fullScreen = output();
  protected readonly timer = inject(ActivityTimerService);
  protected readonly subjects = inject(SubjectList);
  protected readonly picker = inject(SubjectPicker);
  protected readonly moodTone = inject(MoodToneStore);
  private readonly phone = inject(NativeBridgeService);

  protected togglePomodoro() {
    // Not awaited, so the timer toggles at once, however long the phone takes for the tap.
    void this.phone.tap();
    this.timer.togglePomodoro();
  }
}
