/*
 * Checks how long toasts stay, how one replaces another and that the app's own messages cause no
 * request. The helpers work on a shared centre and component, made anew before each test: messages
 * go in through the centre, the fake clock is moved on, and the rendered text is read back.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationToast } from './notification-toast';

let center: NotificationCenterService;
let toast: ComponentFixture<NotificationToast>;
const shown = () => (toast.nativeElement as HTMLElement).querySelector('b')?.textContent;
const press = (selector: string) =>
  (toast.nativeElement as HTMLElement).querySelector<HTMLElement>(selector)!.click();

/**
 * Moves the clock, then waits until Angular has rendered what the timers changed.
 */
const after = async (ms: number) => {
  vi.advanceTimersByTime(ms);
  await toast.whenStable();
};
/**
 * The wait of 0 ms lets the component take up the message, so its time starts before the test goes
 * on.
 */
const say = (...words: Parameters<NotificationCenterService['toast']>) => {
  center.toast(...words);
  return after(0);
};

beforeEach(async () => {
  // The fake clock also runs along with real time, so waits that rest on timers can still end.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  center = TestBed.inject(NotificationCenterService);
  toast = TestBed.createComponent(NotificationToast);
  await toast.whenStable();
});
afterEach(() => void vi.useRealTimers());

// At the full time the message only begins to leave, so its text is still there. Another 230 ms go
// past the 220 ms of leaving.
it.each([
  ['success', 5200],
  ['info', 5200],
  ['warning', 9000],
  ['error', 9000],
] as const)('a message of tone %s stays for %i ms and then leaves', async (tone, time) => {
  await say('ذخیره شد', '', tone);
  await after(time);
  expect(shown()).toBe('ذخیره شد');
  await after(230);
  expect(shown()).toBeUndefined();
});

// The first message starts leaving at 5100 ms and would be gone at 5320, but the second comes at
// 5250. It must outlive that old timer: it still shows after 5000 ms of its own, and is gone at
// 5450, past 5200 + 220.
it('the next message takes the place at once, with its own full time, also while one leaves', async () => {
  await say('اول');
  await after(5100);
  press('.close');
  await after(150);
  await say('دوم');
  expect(shown()).toBe('دوم');
  await after(5000);
  expect(shown()).toBe('دوم');
  await after(450);
  expect(shown()).toBeUndefined();
});

it('a word of the app itself can be tapped away without a request', async () => {
  await say('ذخیره شد');
  press('.open');
  await after(0);
  expect(shown()).toBeUndefined();
  // Fails if a request is still open, such as one that marks the message as read.
  TestBed.inject(HttpTestingController).verify();
});
