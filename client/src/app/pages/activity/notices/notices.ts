/*
 * Shows notices that a session was saved or that the timer has expired. The first follows
 * SavedNotice, while the second is taken back here after a while.
 */
import { ChangeDetectionStrategy, Component, effect, inject } from '@angular/core';
import { MoodToneStore } from '#app/features/mood/mood-tone-store';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Overlay } from '#app/shared/modals/overlay';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SavedNotice } from '../shared/saved-notice';

const EXPIRED_MS = 8000;

/** Says in passing what became of the studied time. */
@Component({
  selector: 'activity-notices',
  imports: [Icon, Overlay],
  templateUrl: './notices.html',
  styleUrls: ['../shared/bookmark.css', './notices.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Notices {
  protected readonly timer = inject(ActivityTimerService);
  protected readonly moodTone = inject(MoodToneStore);
  protected readonly isSaved = inject(SavedNotice).shown;

  constructor() {
    effect(stop => {
      if (!this.timer.expiredNotice()) return;
      const hiding = setTimeout(() => this.timer.clearExpiredNotice(), EXPIRED_MS);
      // Runs before the next run of the effect and when the component goes, so a newer notice gets
      // its full 8 seconds and not what was left of the former one.
      stop(() => clearTimeout(hiding));
    });
  }
}
