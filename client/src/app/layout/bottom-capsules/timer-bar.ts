import { ChangeDetectionStrategy, Component, computed, inject, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Icon } from '#app/shared/widgets/icon/icon';

/** The way back to the running timer, which can be paused and ended here as well. */
@Component({
  selector: 'app-timer-bar',
  imports: [Icon],
  templateUrl: './timer-bar.html',
  styleUrl: './capsule.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'capsule', '[class.break]': 'isBreak()' },
})
export class TimerBar {
  private readonly timer = inject(ActivityTimerService);
  private readonly router = inject(Router);
  /** Shares its row with another capsule. */
  readonly compact = input(false);

  protected readonly subject = this.timer.barSubject;
  protected readonly time = this.timer.barTime;
  protected readonly running = this.timer.barRunning;
  protected readonly isLive = computed(() => this.timer.mode() === 'live');
  protected readonly isBreak = computed(() => !this.isLive() && this.timer.pomPhase() !== 'work');
  protected readonly label = computed(() => {
    if (this.isLive()) return this.running() ? 'در حال مطالعه' : 'مکث';
    return this.isBreak() ? 'پومودورو — استراحت' : 'پومودورو — تمرکز';
  });
  /** Half a row cuts its end off, which tells a break from work. */
  protected readonly shortLabel = computed(() => this.label().replace('پومودورو — ', ''));
  /** Read out when the state changes, not with every second. */
  protected readonly announcement = computed(() => `${this.label()} — ${untracked(this.time)}`);

  protected open() {
    return this.goTo(this.isLive() ? 'live' : 'focus');
  }

  protected toggle() {
    if (!this.isLive()) this.timer.togglePomodoro();
    else if (this.timer.liveRunning()) this.timer.pauseLive();
    else this.timer.resumeLive();
  }

  protected stop() {
    this.timer.stopLive();
    return this.goTo('live');
  }

  private goTo(tab: string) {
    return this.router.navigate(['/activity'], { queryParams: { tab } });
  }
}
