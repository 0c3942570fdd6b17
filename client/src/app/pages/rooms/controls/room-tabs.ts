/*
 * Maps between tab ids and the positions that app-tabs works with. The parent owns the choice: a
 * change only emits the new id, and the highlight moves once value comes back.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { Tabs } from '#app/shared/widgets/tabs/tabs';

export type RoomTab = 'mine' | 'explore';

/**
 * Order matters: names, chosen and the lookup in the template all use positions in this list.
 */
const tabs: readonly { id: RoomTab; label: string }[] = [
  { id: 'mine', label: 'اتاق‌های من' },
  { id: 'explore', label: 'کاوش' },
];

/** The student's own rooms, or all. */
@Component({
  selector: 'room-tabs',
  imports: [Tabs],
  template: `<app-tabs
    wraps
    aria-label="دسته‌بندی اتاق‌ها"
    [names]="names"
    [chosen]="chosen()"
    (chosenChange)="changed.emit(tabs[$event]!.id)"
  />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomTabs {
  readonly value = input.required<RoomTab>();
  readonly changed = output<RoomTab>();
  protected readonly tabs = tabs;
  protected readonly names = tabs.map(({ label }) => label);
  protected readonly chosen = computed(() => tabs.findIndex(({ id }) => id === this.value()));
}
