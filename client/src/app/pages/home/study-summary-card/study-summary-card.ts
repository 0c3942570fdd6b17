/*
 * Turns today's seconds and the goal into the numbers of the summary card. Nothing is counted
 * against the goal until loading has ended and the goal is known; till then the percent is 0. The
 * shown values are the real ones multiplied by a shared ramp, so the minutes, the percent and the
 * ring move together.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { formatMinutesText } from '#app/shared/persian/durations';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';

/** Today's study set against the day's goal. */
@Component({
  selector: 'app-study-summary-card',
  imports: [Fa, Icon, Ring, RouterLink],
  templateUrl: './study-summary-card.html',
  styleUrl: './study-summary-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StudySummaryCard {
  readonly seconds = input.required<number>();
  /** Undefined until it is known. */
  readonly goalMinutes = input.required<number | undefined>();
  readonly loading = input(false);
  readonly share = output();

  /**
   * A goal of 0 is known; only undefined isn't.
   */
  protected readonly shareIsKnown = computed(() => !this.loading() && this.goalMinutes() !== undefined);
  private readonly ramp = animatedProgress(() => !this.loading());
  protected readonly minutes = computed(() => Math.floor(this.seconds() / 60));
  protected readonly shownMinutes = computed(() => Math.floor(this.minutes() * this.ramp()));
  /**
   * The assertion on the goal is covered by `shareIsKnown`, which has ruled out undefined.
   */
  protected readonly percent = computed(() =>
    this.shareIsKnown() ? goalPercent(this.seconds(), this.goalMinutes()!) : 0,
  );
  /**
   * With 50 percent and a ramp of 0.5 this is 25, and `drawnShare` is 0.25, a fraction left
   * unrounded.
   */
  protected readonly shownPercent = computed(() => Math.round(this.percent() * this.ramp()));
  protected readonly drawnShare = computed(() => (this.percent() * this.ramp()) / 100);
  protected readonly goalLabel = computed(() => formatMinutesText(this.goalMinutes() ?? 0));
}

/** Reckoned from seconds, so that the first minute already counts. */
export function goalPercent(seconds: number, goalMinutes: number): number {
  // 5400 seconds of 180 minutes are 5400 / 10800, so 50. The lower bound of 1 avoids dividing by
  // zero, and study beyond the goal stays at 100.
  return Math.min(100, Math.round((seconds / Math.max(1, goalMinutes * 60)) * 100));
}
