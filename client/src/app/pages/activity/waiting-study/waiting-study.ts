/*
 * Shows how much finished study is set aside, since when, and lets the student act on it. The
 * figures are computed from the timer's aside blocks, and the refused block comes from
 * FinishedStudy, so they change as those do. The class holds no state of its own.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { FinishedStudy } from '#app/features/timer/saving/finished-study';
import { relativeCalendarDayText } from '#app/shared/persian/dates';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** Tells of finished study that could not be saved yet. */
@Component({
  selector: 'waiting-study',
  imports: [Icon, Spinner],
  templateUrl: './waiting-study.html',
  styleUrl: './waiting-study.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WaitingStudy {
  private readonly timer = inject(ActivityTimerService);
  protected readonly finished = inject(FinishedStudy);
  protected readonly refused = this.finished.refused;
  protected readonly length = computed(() =>
    formatMinutesText(this.timer.asideBlocks().reduce((sum, { minutes }) => sum + minutes, 0)),
  );
  /**
   * Needs at least one aside block, as it takes the start of the first. Being computed lazily, it
   * may be read only while there is one; refusedSince likewise needs a refused block.
   */
  protected readonly since = computed(() => timeText(new Date(this.timer.asideBlocks()[0]!.start)));
  protected readonly refusedSince = computed(() => timeText(new Date(this.refused()!.start)));

  /**
   * A refused block is not sent again from here: its id goes to the timer's show. Without one,
   * sendAside is called for what waits.
   */
  protected saveNow() {
    const refused = this.refused();
    if (refused) this.timer.show([refused.id]);
    else this.finished.sendAside();
  }
}

/** امروز ساعت ۰۸:۱۰ */
const timeText = (time: Date) =>
  `${relativeCalendarDayText(time)} ساعت ${toPersianDigits(`${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`)}`;
