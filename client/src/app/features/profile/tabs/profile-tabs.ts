/*
 * Feeds the shared tabs widget from the list of profile tabs and keeps the chosen one as an id.
 * The widget works with positions, so `position` turns the id into an index and the template's
 * `chosenChange` turns an index back into an id.
 */
import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { type ProfileTab, profileTabList } from './profile-tab-list';

/** The parts of a profile. What a tab shows has the id `panel-` and is labelled by `tab-`, each with the tab's own. */
@Component({
  selector: 'profile-tabs',
  imports: [Tabs],
  template: `<app-tabs
    stacked
    aria-label="بخش‌های پروفایل"
    [names]="names()"
    [icons]="icons()"
    [counts]="shownCounts()"
    [ids]="ids()"
    [panels]="panels()"
    [chosen]="position()"
    (chosenChange)="value.set(visible()[$event]!.id)"
  />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileTabs {
  readonly value = model<ProfileTab>('overview');
  readonly counts = input<Partial<Record<ProfileTab, number | null>>>({});
  readonly hidden = input<readonly ProfileTab[]>([]);

  /**
   * The arrays below are all built from this one, so an index means the same tab in each. With
   * 'activity' hidden, index 1 is 'roadmap' everywhere.
   */
  protected readonly visible = computed(() => profileTabList.filter(({ id }) => !this.hidden().includes(id)));
  protected readonly names = computed(() => this.visible().map(({ label }) => label));
  protected readonly icons = computed(() => this.visible().map(({ icon }) => icon));
  protected readonly ids = computed(() => this.visible().map(({ id }) => `tab-${id}`));
  protected readonly panels = computed(() => this.visible().map(({ id }) => `panel-${id}`));
  /**
   * A missing or null count becomes 0, which keeps one number for each visible tab.
   */
  protected readonly shownCounts = computed(() => this.visible().map(({ id }) => this.counts()[id] ?? 0));
  /** -1 while a hidden one is shown. */
  protected readonly position = computed(() => this.visible().findIndex(({ id }) => id === this.value()));
}
