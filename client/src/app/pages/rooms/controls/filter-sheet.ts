/*
 * Holds a draft of the room filter while the sheet is open. The draft starts from the filter
 * input, is edited locally, and leaves in one piece through applied; the input itself is never
 * written to. Clearing skips the draft and emits the defaults straight away.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, output } from '@angular/core';
import { defaultRoomFilter, type RoomFilter, roomSortOptions } from '#app/features/rooms/room-filter';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';

export type FilterChoice = Pick<RoomFilter, 'sort' | 'hasCapacity' | 'voiceEnabled' | 'tags'>;

/** Nothing changes in the list until the choice is applied. */
@Component({
  selector: 'filter-sheet',
  imports: [Icon, Radio, RadioGroup, Sheet, UiButton],
  templateUrl: './filter-sheet.html',
  styleUrl: './filter-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FilterSheet {
  readonly filter = input.required<RoomFilter>();
  readonly offeredTags = input<readonly string[]>([]);
  readonly closed = output();
  readonly applied = output<FilterChoice>();

  protected readonly sorts = roomSortOptions;
  /**
   * Each linked signal can be edited here, but a new filter from the parent recomputes it and
   * drops the edits made so far.
   */
  protected readonly sort = linkedSignal(() => this.filter().sort);
  protected readonly hasCapacity = linkedSignal(() => this.filter().hasCapacity);
  protected readonly voice = linkedSignal(() => this.filter().voiceEnabled);
  protected readonly tags = linkedSignal(() => this.filter().tags);
  /** Those of the filter stay, even if no room in the list carries them. */
  protected readonly tagOptions = computed(() => [
    ...new Set([...this.offeredTags(), ...this.filter().tags]),
  ]);

  protected toggleTag(tag: string) {
    // A new array is made each time, since a signal given the same array back would not report a
    // change.
    this.tags.update(tags => (tags.includes(tag) ? tags.filter(other => other !== tag) : [...tags, tag]));
  }

  protected clearAll() {
    const { sort, hasCapacity, voiceEnabled, tags } = defaultRoomFilter;
    this.applied.emit({ sort, hasCapacity, voiceEnabled, tags });
  }

  protected apply() {
    this.applied.emit({
      sort: this.sort(),
      hasCapacity: this.hasCapacity(),
      voiceEnabled: this.voice(),
      tags: this.tags(),
    });
  }
}
