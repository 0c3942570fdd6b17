/*
 * Checks what `BusyState` reports for a focused element, after a navigation and after typing. Each
 * test puts an `app-shell` into the real document, since the service queries the document itself.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { BusyState } from './busy-state';
import { startRun } from './testing/prompt-fixture';

/**
 * Without this element a free student would be reported as 'outside' instead of null.
 */
const shell = () => {
  const made = document.createElement('app-shell');
  onTestFinished(() => made.remove());
  document.body.append(made);
  return made;
};

it.each([
  ['<input>', 'typing'],
  ['<textarea></textarea>', 'typing'],
  ['<select></select>', 'typing'],
  ['<div contenteditable="true" tabindex="0"></div>', 'typing'],
  ['<input type="checkbox">', null],
  ['<button></button>', null],
  ['<section data-undisturbed tabindex="0"></section>', 'task'],
])('with the focus on %s the student is busy with %s', (field, busyState) => {
  const frame = shell();
  startRun();
  frame.innerHTML = field;
  (frame.firstElementChild as HTMLElement).focus();
  expect(document.activeElement).toBe(frame.firstElementChild);
  expect(TestBed.inject(BusyState).busyWith()).toBe(busyState);
});

it('leaves those in peace who have just typed or opened a screen', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const frame = shell();
  const { goTo } = startRun();
  // Made before the navigation, because its constructor attaches the listeners.
  const busyState = TestBed.inject(BusyState);
  await goTo('/calendar');
  expect(busyState.busyWith()).toBe('arriving');
  vi.advanceTimersByTime(2000);
  expect(busyState.busyWith()).toBeNull();

  // The event comes from the shell, which has no focus, so only the time since typing counts: busy
  // after 10 seconds, free after 20.
  frame.dispatchEvent(new Event('input', { bubbles: true }));
  vi.advanceTimersByTime(10_000);
  expect(busyState.busyWith()).toBe('typing');
  vi.advanceTimersByTime(10_000);
  expect(busyState.busyWith()).toBeNull();
});
