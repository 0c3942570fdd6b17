/*
 * Checks the helpers behind the rooms page without rendering it: the opening time label, the
 * filter functions and the pull gesture. The filter cases take their expectations from
 * defaultRoomFilter, so taking every chip away has to lead back to exactly that object's values.
 * The gesture case builds a tiny page by hand and drives PullGesture with made-up touch events.
 */
import { afterEach, expect, it } from 'vitest';
import { defaultRoomFilter } from '#app/features/rooms/room-filter';
import { activeFilters, commonTags, isSameChoice, withoutFilter } from './active-filters';
import { openingTimeLabel } from './daily-room-card/opening-time-label';
import { PullGesture } from './pull-gesture';

// The gesture case writes into the shared document, so the body is emptied after each test.
afterEach(() => document.body.replaceChildren());

it.each([
  ['08:00', 'ساعت ۸ صبح'],
  ['00:00', 'ساعت ۱۲ صبح'],
  ['12:00', 'ساعت ۱۲ ظهر'],
  ['16:05', 'ساعت ۴:۰۵ بعدازظهر'],
  ['17:00', 'ساعت ۵ عصر'],
  ['21:45:00', 'ساعت ۹:۴۵ شب'],
  ['', 'به‌زودی'],
  ['soon', 'به‌زودی'],
  [null, 'به‌زودی'],
])('says that the daily room opens at %s', (time, label) => {
  expect(openingTimeLabel(time)).toBe(label);
});

it('names what the list is narrowed by, and takes it away one by one', () => {
  // One tag is called 'sort', the same word as a field of the filter, so removing the tag and
  // removing the sort order must not be mixed up.
  let filter = { ...defaultRoomFilter, sort: 'created' as const, hasCapacity: true, tags: ['sort', 'شیمی'] };
  expect(activeFilters(filter).map(({ label }) => label)).toEqual([
    'جدیدترین',
    'جای خالی دارد',
    '#sort',
    '#شیمی',
  ]);
  // The keys are collected once from the full filter, so each one must still work after the
  // filters before it are gone.
  for (const { key } of activeFilters(filter)) {
    filter = { ...filter, ...withoutFilter(filter, key) } as typeof filter;
  }
  expect(filter).toEqual(defaultRoomFilter);
});

it('knows a choice that changes nothing, whatever the order of its tags', () => {
  const filter = { ...defaultRoomFilter, tags: ['a', 'b'] };
  expect(isSameChoice(filter, { ...filter, tags: ['b', 'a'] })).toBe(true);
  expect(isSameChoice(filter, { ...filter, tags: ['b', 'c'] })).toBe(false);
});

it('offers the tags that most rooms carry, in the order they were met', () => {
  // The tag b is carried twice and the others once. With room for three, b comes first, a and c
  // follow in the order they were met, and d falls off.
  const rooms = [{ tags: ['a', 'b'] }, { tags: ['c', 'b'] }, { tags: ['d'] }];
  expect(commonTags(rooms, 3)).toEqual(['b', 'a', 'c']);
});

it('refreshes when the page was pulled far enough from its top', () => {
  document.body.innerHTML = '<main class="main-content"><div></div></main>';
  const main = document.querySelector('main')!;
  const page = document.querySelector('div')!;
  let refreshes = 0;
  const gesture = new PullGesture(
    page,
    () => false,
    () => refreshes++,
  );
  const stop = gesture.listen();
  // A plain Event has no touches, so they are put on by hand, with only the clientY that this case
  // needs.
  const touch = (type: string, clientY = 0) =>
    page.dispatchEvent(Object.assign(new Event(type), { touches: [{ clientY }] }));
  const pull = (distance: number, end = 'touchend') => {
    touch('touchstart', 100);
    touch('touchmove', 100 + distance);
    // The pull is read before the finger lifts, because a finished gesture falls back to 0.
    const pulled = gesture.pull();
    touch(end);
    return pulled;
  };

  // The array is filled from left to right, so refreshes is read after the pull has ended. The
  // page follows at half the finger's way: 142 gives 71 and no refresh, 144 gives 72 and the first
  // one.
  expect([pull(142), refreshes]).toEqual([71, 0]);
  expect([pull(144), refreshes]).toEqual([72, 1]);
  // However far the finger goes, the pull stops at 96, and a cancelled touch past the threshold
  // refreshes as a lifted one does.
  expect([pull(1000, 'touchcancel'), refreshes]).toEqual([96, 2]);
  expect([pull(-50), gesture.pull(), refreshes]).toEqual([0, 0, 2]);
  // Away from the top the same movement is ordinary scrolling, so nothing is pulled.
  main.scrollTop = 10;
  expect([pull(200), refreshes]).toEqual([0, 2]);
  stop();
  main.scrollTop = 0;
  expect(pull(200)).toBe(0);
});
