import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TimerControls } from '../../features/timer/controls/timer-controls';
import { ActivityTimerService } from '../../features/timer/engine/activity-timer-service';
import { Fa } from '../../shared/persian/fa';
import { Icon } from '../../shared/widgets/icon/icon';

/** Where the student runs the timers and logs what was studied. */
@Component({
  selector: 'app-activity',
  imports: [Fa, Icon, TimerControls],
  templateUrl: './activity-page.html',
  styleUrl: './activity-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ActivityPage {
  protected readonly timer = inject(ActivityTimerService);
}
