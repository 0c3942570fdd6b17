/*
 * Checks the count of pages behind the current one against a real router and its location. Steps
 * come both from the app and from the browser's buttons, and since those end later, each is
 * awaited by its address before the count is read.
 */
import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import { NavigationHistory } from './navigation-history';

let router: Router;
let way: NavigationHistory;
let isSignedIn: boolean;

beforeEach(async () => {
  isSignedIn = false;
  // Reads the variable at each navigation, so a test can sign the user in halfway.
  const guestGuard = () => !isSignedIn || inject(Router).createUrlTree(['/home']);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'sign-in', canActivate: [guestGuard], children: [] },
        { path: '**', children: [] },
      ]),
    ],
  });
  // Must exist before the first navigation, whose end sets the depth to 0.
  way = TestBed.inject(NavigationHistory);
  router = TestBed.inject(Router);
  // Also makes the router listen to the browser's history, without which the steps below would go
  // unnoticed.
  router.initialNavigation();
  await vi.waitFor(() => expect(router.navigated).toBe(true));
});

const arriveAt = (url: string) => vi.waitFor(() => expect(router.url).toBe(url));

/** The browser's own buttons: back for a negative number of steps, forward for a positive one. */
async function step(steps: number, url: string) {
  TestBed.inject(Location).historyGo(steps);
  await arriveAt(url);
}

it('leads to the fallback where the app was entered, and back to the last page after that', async () => {
  way.back('/home');
  await arriveAt('/home');
  expect(way.canGoBack()).toBe(true);
  // The depth is 1 now, so the fallback is ignored and the browser's back leads to the start page.
  way.back('/rooms');
  await arriveAt('/');
  expect(way.canGoBack()).toBe(false);
});

it('knows where the user is after jumps through the browser’s history', async () => {
  for (const url of ['/a', '/b', '/c']) await router.navigateByUrl(url);
  // Each navigation's depth is kept by its id, so a jump of three lands on 0 instead of counting
  // down by one.
  await step(-3, '/');
  expect(way.canGoBack()).toBe(false);
  await step(+2, '/b');
  await step(-1, '/a');
  expect(way.canGoBack()).toBe(true);
  await step(-1, '/');
  expect(way.canGoBack()).toBe(false);
});

it('closes a page for the one it belongs to, and never opens it again on the way back', async () => {
  for (const url of ['/room', '/room/call']) await router.navigateByUrl(url);
  // The room lies directly before the call, so this is a real step back, from depth 2 to 1.
  await way.closeTo('/room');
  await arriveAt('/room');
  way.back('/home');
  await arriveAt('/');

  await router.navigateByUrl('/room/call');
  // The page before is / this time, so the room replaces the call and the depth stays at 1.
  await way.closeTo('/room'); // which was not open before
  await arriveAt('/room');
  way.back('/home');
  await arriveAt('/');
});

it('does not count a page that took the place of another', async () => {
  await router.navigateByUrl('/home', { replaceUrl: true });
  expect(way.canGoBack()).toBe(false);
});

it('stays right when a guard answers the browser’s back with another page', async () => {
  await router.navigateByUrl('/sign-in', { replaceUrl: true });
  await router.navigateByUrl('/rooms');
  isSignedIn = true;
  // Back leads to /sign-in at depth 0, and the guard redirects to /home. The redirect inherits the
  // popped step, so /home gets depth 0 too.
  await step(-1, '/home');
  expect(way.canGoBack()).toBe(false);
});
