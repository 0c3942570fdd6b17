/*
 * Turns the loaded timeline items into groups by Jalali year, newest first, each item with its
 * colour, icon, label and date texts. The chosen category is the only state kept here; changing it
 * rebuilds the groups from the `milestones` input. Creating, editing and removing are left to the
 * parent through outputs.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import type { TimelineItem } from '#contract/profile';
import {
  milestoneCategories,
  type MilestoneCategory,
  milestoneCategoryOf,
} from '#contract/rules/milestone-category';
import { formatJalaliDate, relativeCalendarDayText } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import type { GrowingList } from '#app/shared/widgets/list-end/grow-at-end';
import { ListEnd } from '#app/shared/widgets/list-end/list-end';
import { byYear, dayOf, newestFirst } from './roadmap-order';

const STUDY_COLOR = '#14B8A6';

/** A student's way so far: the important moments they wrote down, and the days of much study. */
@Component({
  selector: 'app-profile-timeline',
  imports: [EmptyState, Fa, Icon, ListEnd, UiButton],
  templateUrl: './profile-timeline.html',
  styleUrl: './profile-timeline.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileTimeline {
  readonly milestones = input<readonly TimelineItem[]>([]);
  /** The student looks at their own. */
  readonly editable = input(false);
  readonly loading = input(false);
  /** The list that the items come from, if more of it should come as one scrolls. */
  readonly pages = input<GrowingList | null>(null);
  readonly create = output();
  readonly edit = output<TimelineItem>();
  readonly remove = output<TimelineItem>();

  protected readonly filter = signal<MilestoneCategory | null>(null);
  /**
   * Goes through the fixed list instead of the items, so the filters keep their order whatever
   * order the items come in.
   */
  protected readonly usedCategories = computed(() => {
    const used = new Set(this.milestones().map(({ category }) => category));
    return milestoneCategories.filter(({ value }) => used.has(value));
  });
  /** Also while a filter hides the only one left, so that it can be lifted. */
  protected readonly canFilter = computed(
    () => this.filter() !== null || (this.milestones().length > 1 && this.usedCategories().length > 0),
  );
  protected readonly groups = computed(() => {
    const filter = this.filter();
    const visible = this.milestones().filter(({ category }) => filter === null || category === filter);
    // Sorting has to come first, because `byYear` only compares an item with the group before it.
    return byYear(newestFirst(visible)).map(({ year, items }) => ({
      year,
      moments: items.map(item => ({ item, ...lookOf(item) })),
    }));
  });
}

function lookOf(item: TimelineItem) {
  // Any kind other than 'StudyDay' counts as written by the student and may bring its own colour
  // and icon.
  const isAuthored = item.kind !== 'StudyDay';
  const category = milestoneCategoryOf(item.category);
  const day = dayOf(item);
  // Only a lowercase name that starts with a letter is taken: 'map-2' passes, while 'Map', an
  // emoji or a missing icon gives the one of the category. A missing icon is tested as '', which
  // can't match, so `item.icon!` is there whenever it is used.
  const icon = /^[a-z][a-z\d-]*$/.test(item.icon ?? '') ? item.icon! : category.icon;
  return {
    isAuthored,
    color: isAuthored ? item.color || category.color : STUDY_COLOR,
    icon: isAuthored ? icon : studyIcon(item.minutes),
    label: isAuthored ? category.label : 'مطالعه',
    date: formatJalaliDate(day),
    daysAgo: relativeCalendarDayText(day),
  };
}

/**
 * Both limits belong to the higher step: 360 gives 'streak', 180 to 359 'energy', less 'book'.
 */
function studyIcon(minutes: number): string {
  if (minutes >= 360) return 'streak';
  return minutes >= 180 ? 'energy' : 'book';
}
