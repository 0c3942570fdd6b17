/*
 * Builds the four boxes of today's figures from two inputs that can arrive at different times: the
 * minutes and the progress record. Each source has its own loading flag and its own ramp, which
 * scales the shown number while the full value stays beside it. One computed list puts it all
 * together, and is rebuilt whenever an input or a ramp moves.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { GamificationProgress } from '#contract/gamification';
import { toPersianDigits } from '#contract/rules/digits';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { Fa } from '#app/shared/persian/fa';
import { formatCount, toNonNegativeInt } from '#app/shared/persian/numbers';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Xp } from '#app/shared/widgets/xp/xp';

interface StatBox {
  icon: string;
  /** The screen that tells more. */
  route: string;
  loading: boolean;
  /**
   * The final number, unaffected by the animation.
   */
  value: number;
  /** The value on its way up from zero. */
  shown: number;
  /**
   * Words around the number: the level has one before it, minutes and streak have one after it,
   * and the XP has neither.
   */
  before?: string;
  after?: string;
  label: string;
  /** What is read out, without the value and with it. */
  name: [string, string];
}

/** Today's minutes, the streak, the level and the XP. */
@Component({
  selector: 'app-today-stats',
  imports: [Fa, Icon, RouterLink, Xp],
  templateUrl: './today-stat-boxes.html',
  styleUrl: './today-stat-boxes.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TodayStatBoxes {
  readonly minutes = input.required<number>();
  readonly progress = input.required<GamificationProgress | null>();
  readonly minutesLoading = input(false);
  /** Without the record only the minutes can be told. */
  private readonly loading = computed(() => !this.progress());

  /**
   * Two ramps, so that minutes which are there early need not wait for the progress record, nor
   * the other way round.
   */
  private readonly minutesRamp = animatedProgress(() => !this.minutesLoading());
  private readonly progressRamp = animatedProgress(() => !this.loading());

  protected readonly boxes = computed((): StatBox[] => {
    const minutes = this.minutes();
    const loading = this.loading();
    // The defaults stand in while there is no record. The three boxes built from them are marked
    // as loading then, so these figures are not to be taken as real.
    const { streak = 0, level = 1, totalXp = 0 } = this.progress() ?? {};
    const xp = toNonNegativeInt(totalXp);
    // Rounds down, so the full value is not shown early: a streak of 7 at a ramp of 0.5 shows 3.
    // The level is also kept at 1 or more, since level 4 at 0.2 would otherwise show 0.
    const rise = (value: number) => Math.floor(value * this.progressRamp());
    return [
      {
        icon: 'clock',
        route: '/activity',
        loading: this.minutesLoading(),
        value: minutes,
        shown: Math.floor(minutes * this.minutesRamp()),
        after: 'دقیقه',
        label: 'مطالعه امروز',
        name: ['مطالعه امروز', `${minutes} دقیقه`],
      },
      {
        icon: 'streak',
        route: '/analytics',
        loading,
        value: streak,
        shown: rise(streak),
        after: 'روز',
        label: 'استریک',
        name: ['استریک شما', `${streak} روز`],
      },
      {
        icon: 'trend-up',
        route: '/profile',
        loading,
        value: level,
        shown: Math.max(1, rise(level)),
        before: 'سطح',
        label: 'سطح شما',
        name: ['سطح شما', `سطح ${level}`],
      },
      {
        icon: 'energy',
        route: '/leaderboard',
        loading,
        value: xp,
        shown: rise(xp),
        label: 'امتیاز کل',
        name: ['امتیاز کل', `${formatCount(xp)} امتیاز`],
      },
    ];
  });

  /**
   * While loading, only the label is given, as the value would be built from defaults. Digits are
   * converted here, once for the whole sentence, so the names above can be put together with plain
   * numbers.
   */
  protected nameOf({ name: [label, value], loading }: StatBox): string {
    return loading ? label : toPersianDigits(`${label}، ${value}`);
  }
}
