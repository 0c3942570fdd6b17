/*
 * Translates between a room filter and the chips, labels and choices that show it. activeFilters
 * gives each departure from the default a key, and withoutFilter takes such a key back and returns
 * just the fields to change. Both must agree on the keys.
 */
import { faNumber } from '#app/features/rooms/room-display';
import { defaultRoomFilter, type RoomFilter, roomSortOptions } from '#app/features/rooms/room-filter';
import type { FilterChoice } from './controls/filter-sheet';

export interface FilterChip {
  key: string;
  label: string;
}

/**
 * The prefix keeps a tag apart from the fixed keys: a tag called "sort" gets the key "tag:sort".
 */
const TAG = 'tag:';

/** What the list is narrowed by, each to be taken away with one tap. */
export function activeFilters({ sort, hasCapacity, voiceEnabled, tags }: RoomFilter): FilterChip[] {
  const chips: FilterChip[] = [];
  if (sort !== defaultRoomFilter.sort) {
    chips.push({ key: 'sort', label: roomSortOptions.find(({ value }) => value === sort)?.label ?? sort });
  }
  if (hasCapacity) chips.push({ key: 'capacity', label: 'جای خالی دارد' });
  if (voiceEnabled) chips.push({ key: 'voice', label: 'گفتگوی صوتی' });
  return [...chips, ...tags.map(tag => ({ key: TAG + tag, label: `#${tag}` }))];
}

/** The filter without what a chip stands for. */
export function withoutFilter({ tags }: RoomFilter, key: string): Partial<RoomFilter> {
  if (key === 'sort') return { sort: defaultRoomFilter.sort };
  if (key === 'capacity') return { hasCapacity: false };
  if (key === 'voice') return { voiceEnabled: false };
  // Any other key is taken for a tag's; one that matches no tag leaves the list as it was.
  return { tags: tags.filter(tag => TAG + tag !== key) };
}

export const filterLabel = (count: number): string =>
  count ? `فیلتر، ${faNumber(count)} مورد فعال` : 'فیلتر';

/**
 * The order of tags does not matter. Equal length plus finding each chosen tag is enough as long
 * as neither list repeats a tag.
 */
export function isSameChoice(filter: FilterChoice, choice: FilterChoice): boolean {
  return (
    filter.sort === choice.sort &&
    filter.hasCapacity === choice.hasCapacity &&
    filter.voiceEnabled === choice.voiceEnabled &&
    filter.tags.length === choice.tags.length &&
    choice.tags.every(tag => filter.tags.includes(tag))
  );
}

/** The tags that most rooms carry; of equally many the first met comes first. */
export function commonTags(rooms: readonly { tags: string[] }[], most: number): string[] {
  const counts = new Map<string, number>();
  for (const tag of rooms.flatMap(({ tags }) => tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1);
  // The map keeps the order of first meeting and the sort is stable, which settles ties: [a, b],
  // [b], [c] with most 2 gives b, a.
  return [...counts]
    .sort(([, a], [, b]) => b - a)
    .slice(0, most)
    .map(([tag]) => tag);
}
