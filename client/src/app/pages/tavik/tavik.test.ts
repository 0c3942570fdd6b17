/*
 * Checks that the page recovers from a failed status request without any action by the user, and
 * that it stops asking once an answer has come.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { startApp } from '#app/core/session/testing/session-fixture';
import { Tavik } from './tavik';

afterEach(() => void vi.useRealTimers());

it('asks again by itself until it knows whether the coach is open', async () => {
  const app = startApp();
  await app.begin();
  // Faked before the component exists, so that its retry interval runs on the fake clock.
  vi.useFakeTimers();
  const page = TestBed.createComponent(Tavik);
  page.detectChanges();
  const text = () => (page.nativeElement as HTMLElement).textContent;
  await app.fail('/tavik/status');
  await vi.advanceTimersByTimeAsync(5000);
  await app.answer('/tavik/status', { launched: false });
  page.detectChanges();
  expect(text()).toContain('به‌زودی فعال می‌شود');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.asked('/tavik/status')).toBe(0);
});
