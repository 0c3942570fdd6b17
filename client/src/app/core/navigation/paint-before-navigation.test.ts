/*
 * Holds the animation frames in a list, so the test decides when the page is painted and can look
 * at the router while the guard is still waiting.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { afterEach, expect, it, vi } from 'vitest';
import { paintBeforeNavigation } from './paint-before-navigation';

afterEach(() => void vi.restoreAllMocks());

it('lets the page be painted before the next screen, but waits for no paint in a hidden tab', async () => {
  const paints: FrameRequestCallback[] = [];
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation(paint => paints.push(paint));
  const route = { path: '**', canActivate: [paintBeforeNavigation], children: [] };
  TestBed.configureTestingModule({ providers: [provideRouter([route])] });
  const router = TestBed.inject(Router);

  await router.navigateByUrl('/home'); // nothing is there yet to be painted
  const next = router.navigateByUrl('/rooms');
  // One frame in total shows that the first navigation asked for none.
  await vi.waitFor(() => expect(paints).toHaveLength(1));
  expect(router.url).toBe('/home');
  paints[0]!(0);
  await next;
  expect(router.url).toBe('/rooms');

  // Nobody runs a frame from here on, so a guard that waited for one would leave the next line
  // hanging.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await router.navigateByUrl('/home');
  expect(router.url).toBe('/home');
});
