/*
 * Takes the loading state of a study year from outside, with the rhythm of the day where there is
 * one, and gives both to a template that can use the heatmap and the radar. The only thing worked
 * out here is whether the window is narrow.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { RhythmBucket } from '#contract/analytics';
import type { Loading } from '#app/core/api/loading';
import { viewportWidth } from '#app/shared/motion/viewport';
import { currentJalaliYear } from '#app/shared/persian/jalali';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { ContributionHeatmap } from '../heatmap/contribution-heatmap';
import type { studyYear } from '../heatmap/study-year';
import { ActivityRadar } from '../radar/activity-radar';

const COMPACT_BELOW = 720;

/** On which days of a year somebody has studied, and at which times of the day. */
@Component({
  selector: 'profile-activity',
  imports: [ActivityRadar, ContributionHeatmap, SectionState],
  templateUrl: './profile-activity.html',
  styles: ':host { display: contents }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileActivity {
  /**
   * The whole object that `studyYear` returns, so `chosen` and `show` come along with the days.
   */
  readonly days = input.required<ReturnType<typeof studyYear>>();
  /** Null where only the days are shown. */
  readonly rhythm = input<Loading<RhythmBucket[]> | null>(null);
  readonly yearsBack = input(2);
  protected readonly thisYear = currentJalaliYear();
  private readonly width = viewportWidth();
  /**
   * Strictly below the limit: 719 is compact, 720 is not.
   */
  protected readonly compact = computed(() => this.width() < COMPACT_BELOW);
}
