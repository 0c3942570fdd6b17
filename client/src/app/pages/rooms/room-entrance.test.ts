/*
 * Checks that joining a room through RoomEntrance navigates exactly once, and not at all when its
 * injector was destroyed before the server answered.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import type { RoomSummary } from '#contract/rooms';
import { RoomEntrance } from './room-entrance';

afterEach(() => void vi.useRealTimers());

it.each([
  ['opens a joined room', false, 1],
  ['leads nowhere once the list was left', true, 0],
])('%s', async (_, isLeft, openings) => {
  vi.useFakeTimers();
  const navigate = vi.fn(async () => true);
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: Router, useValue: { navigate, events: EMPTY } },
    ],
  });
  // An injector of its own lets the test destroy the entrance as leaving the page would, while the
  // HTTP mock in the parent lives on.
  const page = createEnvironmentInjector([RoomEntrance], TestBed.inject(EnvironmentInjector));
  page.get(RoomEntrance).joinOrOpen({ id: 'a', memberCount: 1, isMine: false } as RoomSummary);
  if (isLeft) page.destroy();
  const http = TestBed.inject(HttpTestingController);
  // The join request is expected in both cases, so leaving must not cancel it.
  http.expectOne(({ url }) => url.endsWith('/rooms/a/join')).flush({ success: true });
  // Lets delayed timers and promises run before the calls are counted.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(navigate).toHaveBeenCalledTimes(openings);
});
