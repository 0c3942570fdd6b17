/*
 * Joins the clock, phase, session and subject widgets of the pomodoro with its settings. The tab
 * keeps no timer state of its own: it reads and toggles the injected ActivityTimerService, so
 * leaving the tab doesn't lose a phase.
 */
import { ChangeDetectionStrategy, Component, inject, model, output } from '@angular/core';
import { NativeBridgeService } from '../../../core/phone/native-bridge-service';
import { MoodToneStore } from '../../../features/mood/mood-tone-store';
import { SubjectButton } from '../../../features/timer/controls/subject-button';
import { TimerControls } from '../../../features/timer/controls/timer-controls';
import { ActivityTimerService } from '../../../features/timer/engine/activity-timer-service';
import { Icon } from '../../../shared/widgets/icon/icon';
import { ClockTime } from '../clock/clock-time/clock-time';
import { DialRing } from '../clock/dial-ring/dial-ring';
import { PhaseName } from '../clock/phase-name/phase-name';
import { SessionDots } from '../clock/session-dots/session-dots';
import { SubjectList } from '../subject-picker/subject-list';
import { SubjectPicker } from '../subject-picker/subject-picker';
import { PhaseSettings } from './phase-settings';

/** The pomodoro. */
@Component({
  selector: 'focus-tab',
  imports: [ClockTime, DialRing, Icon, PhaseName, PhaseSettings, SessionDots, SubjectButton, TimerControls],
  templateUrl: './focus-tab.html',
  styleUrls: ['../clock/clock-column.css', './focus-tab.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FocusTab {
  /**
   * A two-way binding, so the parent holds whether the settings are open and the tab can change
   * it.
   */
  readonly showSettings = model.required<boolean>();
  /**
   * Only asks for the full screen; opening it is up to the parent.
   */
  readonly fullScreen = output();
  protected readonly timer = inject(ActivityTimerService);
  protected readonly subjects = inject(SubjectList);
  protected readonly picker = inject(SubjectPicker);
  protected readonly mood = inject(MoodToneStore);
  private readonly phone = inject(NativeBridgeService);

  protected togglePomodoro() {
    // The promise is deliberately not awaited, so the timer never waits for the phone's answer.
    void this.phone.tap();
    this.timer.togglePomodoro();
  }
}
