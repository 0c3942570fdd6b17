/*
 * Shows the stopwatch and hands its template what it needs: the timer, the subjects, the picker
 * and the mood's tone. The class keeps no state and makes no decisions; what is shown comes from
 * the injected services, and the two outputs pass requests up to the parent.
 */
import { ChangeDetectionStrategy, Component, inject, output } from '@angular/core';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { SubjectButton } from '#app/features/timer/controls/subject-button';
import { TimerControls } from '#app/features/timer/controls/timer-controls';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ClockTime } from '#app/shared/widgets/clock-time/clock-time';
import { SubjectList } from '../subject-picker/subject-list';
import { SubjectPicker } from '../subject-picker/subject-picker';

/** The stopwatch. */
@Component({
  selector: 'stopwatch-tab',
  imports: [ClockTime, Icon, SubjectButton, TimerControls],
  templateUrl: './stopwatch-tab.html',
  styleUrls: ['../clock/clock-column.css', './stopwatch-tab.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StopwatchTab {
  /**
   * Both outputs carry no value: the parent has to act on them.
   */
  readonly fullScreen = output();
  readonly stop = output();
  protected readonly timer = inject(ActivityTimerService);
  /**
   * SubjectList and SubjectPicker are not provided in root or here, so an injector further up must
   * provide them.
   */
  protected readonly subjects = inject(SubjectList);
  protected readonly picker = inject(SubjectPicker);
  protected readonly moodTone = inject(MoodToneStore);
}
