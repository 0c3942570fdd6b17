/*
 * Walks the real router between pages and checks where ScrollMemory leaves a hand-measured
 * element. Each test begins at /rooms with seven rows of 100 px in a view of 300. openRoom()
 * scrolls, taps a row and leaves; back() returns through the history. show() then stands for the
 * list arriving, and frames() gives the restoring its animation frames.
 */
import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, RoutesRecognized } from '@angular/router';
import { first } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { SignOutHooks } from '../session/sign-out-hooks';
import { ScrollMemory } from './scroll-memory';

const ROW = 100;
const VIEW = 300;

let router: Router;
let memory: ScrollMemory;
let scroller: HTMLElement;

/** A page of rows with the given keys. This test's browser lays nothing out, so it is told where things are. */
function show(...keys: string[]) {
  scroller.replaceChildren(
    ...keys.map((key, index) => {
      const row = document.createElement('a');
      row.dataset['scrollKey'] = key;
      // Rows move up as scrollTop grows: at 250, 'c' reaches from -50 to 50 and so is the first in
      // view, with an offset of -50.
      row.getBoundingClientRect = () => new DOMRect(0, index * ROW - scroller.scrollTop, 300, ROW);
      return row;
    }),
  );
}
const row = (key: string) => scroller.querySelector<HTMLElement>(`[data-scroll-key="${key}"]`)!;
/**
 * Restoring runs in animation frames; 60 ms gives it several, yet far fewer than the 180 after
 * which it stops waiting.
 */
const frames = () => new Promise(resolve => setTimeout(resolve, 60));

async function back() {
  const { url } = router;
  TestBed.inject(Location).back();
  // The history moves asynchronously, so the new URL is the sign that the router has followed.
  await vi.waitFor(() => expect(router.url).not.toBe(url));
}

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
  scroller = document.createElement('main');
  Object.defineProperty(scroller, 'clientHeight', { value: VIEW });
  Object.defineProperty(scroller, 'scrollHeight', { get: () => scroller.childElementCount * ROW });
  document.body.replaceChildren(scroller);
  memory = TestBed.inject(ScrollMemory);
  memory.attach(scroller);
  router = TestBed.inject(Router);
  // Makes the router listen to the history; without it back() would not reach ScrollMemory.
  router.initialNavigation();
  await router.navigateByUrl('/rooms');
  show('a', 'b', 'c', 'd', 'e', 'f', 'g');
});

async function openRoom(key: string) {
  scroller.scrollTop = 250;
  row(key).click();
  await router.navigateByUrl(`/rooms/${key}`);
  expect(scroller.scrollTop).toBe(0);
  show();
}

it('waits for the list to load and puts the same item to the same place', async () => {
  await openRoom('d');
  await back();
  expect(memory.arrivedByBack()).toBe(true);
  show('new', 'newer');
  await frames();
  expect(scroller.scrollTop).toBe(0);
  show('new', 'newer', 'a', 'b', 'c', 'd', 'e', 'f', 'g');
  await frames();
  // 'c' is now the fifth row, at 400, and has to stand at -50 again: 400 + 50 = 450.
  expect(scroller.scrollTop).toBe(450); // two rows more stand above
  expect(row('d').classList).toContain('scroll-return');
});

it('leaves the scrolling to a user who has begun to scroll', async () => {
  await openRoom('d');
  await back();
  scroller.dispatchEvent(new Event('touchstart'));
  show('a', 'b', 'c', 'd', 'e', 'f', 'g');
  await frames();
  expect(scroller.scrollTop).toBe(0);
});

it('begins at the top when a page is opened anew, and after a sign-out', async () => {
  await openRoom('d');
  await router.navigateByUrl('/rooms');
  show('a', 'b', 'c', 'd', 'e', 'f', 'g');
  await frames();
  expect([scroller.scrollTop, memory.arrivedByBack()]).toEqual([0, false]);

  await openRoom('d');
  // Empties the saved positions, so the return below finds none for /rooms.
  void TestBed.inject(SignOutHooks).run();
  await back();
  show('a', 'b', 'c', 'd', 'e', 'f', 'g');
  await frames();
  expect(scroller.scrollTop).toBe(0);
});

it('stays where it is when only the query changes', async () => {
  scroller.scrollTop = 250;
  await router.navigateByUrl('/rooms?tab=mine');
  expect(scroller.scrollTop).toBe(250);
});

it('finds the place again when the frame comes back, and keeps it when only the query changes', async () => {
  scroller.scrollTop = 250;
  // RoutesRecognized comes after NavigationStart, so the place is saved before the element is let
  // go.
  const frameGoes = router.events.pipe(first(event => event instanceof RoutesRecognized));
  frameGoes.subscribe(() => memory.attach(null));
  await router.navigateByUrl('/terms');
  scroller.scrollTop = 0;
  await back();
  // The navigation has already ended, so attach() itself starts the restoring.
  memory.attach(scroller);
  await frames();
  expect(scroller.scrollTop).toBe(250);

  await router.navigateByUrl('/rooms?tab=mine');
  expect(scroller.scrollTop).toBe(250);
});
