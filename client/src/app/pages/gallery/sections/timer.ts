/*
 * Puts the timer's real controls on the gallery page with sample values. The activity type and the
 * subject are local signals, so no timer service is needed by this class.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { ActivityTypePicker } from '#app/features/timer/controls/activity-type-picker';
import { SubjectButton } from '#app/features/timer/controls/subject-button';
import { TimerControls } from '#app/features/timer/controls/timer-controls';
import type { ActivityTypeId } from '#app/features/subjects/activity-types';

@Component({
  selector: 'app-gallery-timer',
  imports: [ActivityTypePicker, SubjectButton, TimerControls],
  templateUrl: './timer.html',
  styleUrls: ['./section.css', './timer.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Timer {
  protected readonly type = signal<ActivityTypeId>('test');
  /**
   * A plain subject name, not an id.
   */
  protected readonly subject = signal('زیست‌شناسی');
}
