import type { RoomSort } from '#contract/rooms';

/** What the list of rooms is asked for. */
export interface RoomFilter {
  sort: RoomSort;
  q: string;
  /** Only rooms with a free place. */
  hasCapacity: boolean;
  voiceEnabled: boolean;
  /** Only rooms that the student is a member of. */
  mine: boolean;
  category: string | null;
  /** Rooms that carry one of them. */
  tags: string[];
}

export const defaultRoomFilter: RoomFilter = {
  sort: 'popular',
  q: '',
  hasCapacity: false,
  voiceEnabled: false,
  mine: false,
  category: null,
  tags: [],
};

export const roomSortOptions: readonly { value: RoomSort; label: string }[] = [
  { value: 'popular', label: 'پرازدحام‌ترین' },
  { value: 'participants', label: 'بیشترین عضو' },
  { value: 'active', label: 'فعال‌ترین' },
  { value: 'created', label: 'جدیدترین' },
  { value: 'alphabetical', label: 'الفبایی' },
];
