/*
 * Drives PeopleWindow without a DOM: row counts stand in for measured heights, and a made-up
 * loader notes each page it is asked for. The loader answers synchronously, so a test can check
 * the drawn pages and the room around them right after each call.
 */
import { of, Subject, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import type { UserSearchRow } from '#contract/social';
import { PAGE_SIZE, type PageLoader, PeopleWindow } from './people-window';

const ROW = 50;

/** A list of so many people, each 50 px high, with the pages that were asked for. */
function start(people: number) {
  const asked: number[] = [];
  const load: PageLoader = page => {
    asked.push(page);
    // Of 230 people, page 5 gets min(50, 230 - 200) = 30, and page 6 gets 0 instead of -20.
    const left = Math.max(0, Math.min(PAGE_SIZE, people - (page - 1) * PAGE_SIZE));
    return of(Array.from({ length: left }, (_, i) => ({ id: `${page}-${i}` }) as UserSearchRow));
  };
  // evict() has to measure a page before removing it from pages(); afterwards find() would give
  // undefined and this would throw.
  const list: PeopleWindow = new PeopleWindow(
    page => list.pages().find(each => each.page === page)!.items.length * ROW,
  );
  list.start(load);
  const shown = () => [
    list
      .pages()
      .map(({ page }) => page)
      .join(),
    list.hasMore(),
    list.shown(),
  ];
  return { list, load, asked, shown };
}
const PAGE_HEIGHT = PAGE_SIZE * ROW + 4;

it('draws four pages and keeps the room of the others, up and down again', () => {
  const { list, asked, shown } = start(230);
  for (let i = 0; i < 4; i++) list.loadDown();
  expect([shown(), list.spaceAbove(), list.spaceBelow()]).toEqual([['2,3,4,5', false, 230], PAGE_HEIGHT, 0]);
  // One px beyond the 120 px within which the page above is fetched, so nothing moves yet.
  list.scrolledTo(PAGE_HEIGHT + 121);
  expect(shown()[0]).toBe('2,3,4,5');
  list.scrolledTo(PAGE_HEIGHT + 120);
  // Page 1 pushed out page 5, whose 30 rows leave 30 * 50 + 4 = 1504 px below. hasMore is true
  // again because page 5 is no longer drawn.
  expect([shown(), list.spaceAbove(), list.spaceBelow()]).toEqual([['1,2,3,4', true, 230], 0, 30 * ROW + 4]);
  list.loadDown();
  expect([shown(), asked]).toEqual([
    ['2,3,4,5', false, 230],
    [1, 2, 3, 4, 5],
  ]);
});

it('shows the page to which somebody has scrolled fast, and the way down from there', () => {
  const { list, shown } = start(1000);
  for (let i = 0; i < 9; i++) list.loadDown();
  expect(shown()[0]).toBe('7,8,9,10');
  // At 6260 px, pages 1 and 2 end at 5008 and page 3 at 7512, so page 3 is the one in view. It
  // does not adjoin page 7, so all four drawn pages have to go first.
  list.scrolledTo(2.5 * PAGE_HEIGHT);
  expect(shown()).toEqual(['3', true, 500]);
  expect(list.spaceAbove()).toBe(2 * PAGE_HEIGHT);
});

it('tells an empty list from one that failed, and drops answers to another list', () => {
  const { list, load, shown } = start(0);
  expect([list.empty(), list.hasMore()]).toEqual([true, false]);
  list.start(() => throwError(() => new Error()));
  expect([list.empty(), list.failed()]).toEqual([false, true]);
  const late = new Subject<UserSearchRow[]>();
  list.start(() => late);
  // Unsubscribes from late before loading, so the row sent next reaches nobody.
  list.start(load);
  late.next([{ id: 'late' } as UserSearchRow]);
  expect([shown()[0], list.empty()]).toEqual(['', true]);
});
