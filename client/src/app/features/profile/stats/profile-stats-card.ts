/*
 * Turns a student's progress, badges and week of study into ready figures, texts and bar heights
 * for the card's template. The values are computed signals over the inputs, so they follow the
 * parent's data by themselves. While there is no progress, stand-by values such as level 1 and
 * streak 0 apply, and `phase` keeps the card at loading or error. Level and streak are also
 * multiplied by `ramp`, which makes them count up.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { GamificationProgress } from '#contract/gamification';
import { clamp } from '#contract/rules/clamp';
import { toPersianDigits } from '#contract/rules/digits';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { minutesValueUnit } from '#app/shared/persian/durations';
import { Fa } from '#app/shared/persian/fa';
import { formatCount } from '#app/shared/persian/numbers';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';
import { type SectionPhase, SectionState } from '#app/shared/widgets/section-state/section-state';

export interface BadgeMark {
  icon: string;
  color: string;
}

/** What a student has reached, in four figures. */
@Component({
  selector: 'profile-stats-card',
  imports: [Fa, Icon, NgTemplateOutlet, Ring, RouterLink, SectionState],
  templateUrl: './profile-stats-card.html',
  styleUrls: ['../card-link.css', './profile-stats-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class ProfileStatsCard {
  readonly progress = input<GamificationProgress | null>(null);
  readonly state = input<'loading' | 'ready' | 'error'>('loading');
  /** Null until they have been counted. */
  readonly earned = input<number | null>(null);
  /** Three at most. */
  readonly badges = input<readonly BadgeMark[]>([]);
  /** As `lastDaysMinutes` gives it. */
  readonly week = input<readonly number[] | null>(null);
  /** These are somebody else's figures. */
  readonly viewer = input(false);
  /** False where their owner hides them. */
  readonly showBadges = input(true);
  readonly retry = output();
  readonly openBadges = output();

  /**
   * An error wins even if progress is there. 'ready' without progress still counts as loading.
   */
  protected readonly phase = computed<SectionPhase>(() => {
    if (this.state() === 'error') return 'error';
    return this.state() === 'ready' && this.progress() ? 'ready' : 'loading';
  });
  /** Figures count up with it each time that they come. */
  protected readonly ramp = animatedProgress(() => !!this.progress());
  protected readonly level = computed(() => this.progress()?.level ?? 1);
  protected readonly streak = computed(() => this.progress()?.streak ?? 0);
  /**
   * With level 8 and the ramp at 0.5 this gives 4. At a ramp of 0 the product is 0, which is
   * raised to 1.
   */
  protected readonly shownLevel = computed(() => Math.max(1, Math.round(this.level() * this.ramp())));
  protected readonly shownStreak = computed(() => Math.round(this.streak() * this.ramp()));
  protected readonly study = computed(() => minutesValueUnit(this.progress()?.totalStudyMinutes));
  /** Of the level. */
  protected readonly percent = computed(() => {
    // The share runs from 0 to 1: 0.456 gives 46, and anything above 1 stays at 100.
    const share = this.progress()?.levelProgress ?? 0;
    return Math.round(clamp(share, 0, 1) * 100);
  });
  protected readonly flame = computed(() => {
    // The highest step is tested first: 30 days give 1.35, 29 give 1.2, 3 give 1.1 and 2 give 1.
    if (this.streak() >= 30) return 1.35;
    if (this.streak() >= 7) return 1.2;
    return this.streak() >= 3 ? 1.1 : 1;
  });
  protected readonly nextText = computed(() => {
    const progress = this.progress();
    if (!progress) return '';
    const next = formatCount(progress.level + 1);
    const missing = formatCount(progress.xpToNextLevel);
    return progress.xpToNextLevel > 0 ? `${missing} امتیاز تا سطح ${next}` : `به سطح ${next} نزدیکی`;
  });
  /** Heights in per cent. */
  protected readonly bars = computed(() => {
    const week = this.week() ?? Array<number>(7).fill(0);
    // The extra 0 keeps an empty week from giving -Infinity.
    const most = Math.max(0, ...week);
    // Minutes of 0, 30 and 60 become 12, 50 and 100, as 12 is the least height. If nobody studied,
    // `most` is 0, the division is skipped and each bar gets 12.
    return week.map(minutes => Math.max(12, most && Math.round((minutes / most) * 100)));
  });
  protected readonly earnedText = computed(() => {
    // Only null reads as loading; 0 is a real count and is shown.
    const earned = this.earned();
    return `نشان‌های کسب‌شده: ${earned === null ? 'در حال بارگذاری' : toPersianDigits(earned)}`;
  });
}
