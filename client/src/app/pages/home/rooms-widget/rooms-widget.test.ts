/*
 * Renders the rooms widget with a fake API and fake presence and reads what the student would see
 * or hear. One test follows a failed request through to the retry on focus; the other checks the
 * spoken label, including the mark for a list that has reached the server's limit. The global
 * `fetch` is stubbed in both and put back after each test.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { of, throwError } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { PresenceService } from '#app/features/rooms/presence/presence-service';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { RoomsWidget } from './rooms-widget';

afterEach(() => void vi.unstubAllGlobals());

it('says that the rooms are unknown after a refused answer, and asks again when the student comes back', async () => {
  vi.stubGlobal('fetch', async () => new Response());
  // Taken one by one with `shift`: the first request fails, the second brings one empty room. A
  // third would get undefined.
  const answers = [throwError(() => new Error('refused')), of([{ onlineCount: 0 }])];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: RoomsApi, useValue: { getRooms: () => answers.shift() } },
      { provide: PresenceService, useValue: { watch: () => () => {}, presence: signal(null) } },
    ],
  });
  const fixture = TestBed.createComponent(RoomsWidget);
  await fixture.whenStable();
  const shown = () => (fixture.nativeElement as HTMLElement).querySelector('b')?.textContent;
  // The dash means unknown, which must differ from a count of zero.
  expect(shown()).toBe('–');
  // Coming back to the window sets off the widget's revalidation, which reloads because no list is
  // held yet.
  dispatchEvent(new Event('focus'));
  // The reload and the new rendering are asynchronous, so this polls until the digit appears.
  await vi.waitFor(() => expect(shown()).toBe('۱'));
});

it.each([
  [3, '۳ اتاق باز، ۱ اتاق همین حالا فعال، ۱۵ نفر آنلاین'],
  [100, '۱۰۰+ اتاق باز، ۱ اتاق همین حالا فعال، ۱۵ نفر آنلاین'], // the server lists no more
])('counts the rooms: %d', async (count, label) => {
  vi.stubGlobal('fetch', async () => new Response());
  // Just the first room has people in it, so one room is live whatever the count.
  const rooms = Array.from({ length: count }, (_, i) => ({ onlineCount: i ? 0 : 2 }));
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: RoomsApi, useValue: { getRooms: () => of(rooms) } },
      { provide: PresenceService, useValue: { watch: () => () => {}, presence: signal({ online: 15 }) } },
    ],
  });
  const fixture = TestBed.createComponent(RoomsWidget);
  await fixture.whenStable();
  const link = (fixture.nativeElement as HTMLElement).querySelector('a')!;
  // The 15 people come from presence, not from the rooms, whose counts add up to 2.
  expect(link.getAttribute('aria-label')).toBe(`اتاق‌های مطالعه — ${label}. ورود به اتاق‌ها`);
});
