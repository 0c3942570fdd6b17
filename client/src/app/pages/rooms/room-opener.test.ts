/*
 * Runs RoomOpener against a mocked server and router. The first tests follow a join up to the
 * navigation, with and without the page being left; the last one checks that entering the daily
 * room also updates the shared list.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DailyRoomStatus, RoomSummary } from '#contract/rooms';
import { RoomListState } from '#app/features/rooms/room-list-state';
import { RoomOpener } from './room-opener';

afterEach(() => void vi.useRealTimers());

/**
 * Shared by all tests, so its calls are cleared before each.
 */
const navigate = vi.fn(async () => true);
let http: HttpTestingController;
/**
 * The path is a pattern tied to the end of the URL, so '/daily' does not match '/daily/join'.
 */
const answer = (path: string, data: unknown = null) => {
  TestBed.tick();
  http.expectOne(({ url }) => new RegExp(`/rooms${path}$`).test(url)).flush({ success: true, data });
};

beforeEach(() => {
  navigate.mockClear();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: Router, useValue: { navigate, events: EMPTY } },
    ],
  });
  http = TestBed.inject(HttpTestingController);
});

it.each([
  ['opens a joined room', false, 1],
  ['leads nowhere once the list was left', true, 0],
])('%s', async (_, isLeft, openings) => {
  vi.useFakeTimers();
  const page = createEnvironmentInjector([RoomOpener], TestBed.inject(EnvironmentInjector));
  page.get(RoomOpener).joinOrOpen({ id: 'a', memberCount: 1, isMine: false } as RoomSummary);
  // The timer is not set yet at this point, so it is the check in open that stops the navigation.
  if (isLeft) page.destroy();
  answer('/a/join');
  // Outlasts the 450 ms for which the card shows the new membership.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(navigate).toHaveBeenCalledTimes(openings);
});

it('shows in the list that the student is now a member of the daily room', () => {
  const list = TestBed.inject(RoomListState);
  list.ensureLoaded();
  answer('/v2.*', { items: [{ id: 'daily', isMine: false }], nextCursor: null });
  TestBed.runInInjectionContext(() => new RoomOpener()).enterDaily({ roomId: 'daily' } as DailyRoomStatus);
  answer('/daily/join');
  // This request exists only once the join is answered, so the two answers cannot swap places.
  answer('/daily', { room: { id: 'daily', isMine: true } });
  expect(list.items()[0]?.isMine).toBe(true);
});
