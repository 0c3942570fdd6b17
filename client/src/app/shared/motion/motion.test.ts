/*
 * Runs the leave animation, the number count, the overlay and the progress signal against a faked
 * clock. Time moves mostly by explicit steps, so each test can look at a state midway and at the
 * end. Reduced motion is switched on through a data attribute of the root element, which the code
 * asks anew at each start.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { animatedProgress } from './animated-progress';
import { CountUp } from './count-up';
import { playLeaveAnimation } from './leave-animation';
import { ModalCounter } from '../modals/modal-counter';
import { Overlay } from '../modals/overlay';

// The faked clock also moves along with real time, so that nothing which waits for it stands still
// between the explicit steps.
beforeEach(() => vi.useFakeTimers({ shouldAdvanceTime: true }));
// The attribute sits on the shared document and would make the next tests skip their animations.
afterEach(() => {
  vi.useRealTimers();
  delete document.documentElement.dataset['motion'];
});

it('a leaving element is done with once, by its own animation or by time', () => {
  const element = document.createElement('div');
  const child = element.appendChild(document.createElement('i'));
  const done = vi.fn();

  playLeaveAnimation(element, done);
  expect(element.className).toBe('leaving');
  // The end of a child's animation bubbles up to the element, but the listener compares the target
  // and goes on waiting.
  child.dispatchEvent(new Event('animationend', { bubbles: true }));
  expect(done).not.toHaveBeenCalled();
  element.dispatchEvent(new Event('animationend'));
  // The event has cleared the timer, so that letting its time pass adds no second call.
  vi.advanceTimersByTime(1000);
  expect(done).toHaveBeenCalledTimes(1);

  playLeaveAnimation(element, done);
  // Without an event the timer decides: 200 ms by default plus 100 ms of slack, so nothing happens
  // at 299 and it is done at 300.
  vi.advanceTimersByTime(299);
  expect(done).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  expect(done).toHaveBeenCalledTimes(2);

  document.documentElement.dataset['motion'] = 'reduced';
  // With reduced motion `done` runs before the function returns, with no timer to advance.
  playLeaveAnimation(element, done);
  expect(done).toHaveBeenCalledTimes(3);
});

it('a number counts up to its text, and the template can go on changing it', () => {
  @Component({
    imports: [CountUp],
    changeDetection: ChangeDetectionStrategy.OnPush,
    template: '<b appCountUp [countDuration]="500">{{ minutes() }} دقیقه</b>',
  })
  class Host {
    readonly minutes = signal('۱٬۲۰۰');
  }
  const fixture = TestBed.createComponent(Host);
  fixture.detectChanges();
  const text = () => (fixture.nativeElement as HTMLElement).textContent;
  expect(text()).toBe('۰ دقیقه');
  vi.advanceTimersByTime(250);
  // Half the time gives an eased share of 1 - 0.5³ = 0.875, so about 1050 of 1200. The pattern
  // leaves room for the exact moment of the last frame, also below 1000, where the separator is
  // gone.
  expect(text()).toMatch(/^(۱٬[۰-۹]{3}|[۰-۹]{3}) دقیقه$/);
  expect(text()).not.toBe('۱٬۲۰۰ دقیقه');
  vi.advanceTimersByTime(300);
  expect(text()).toBe('۱٬۲۰۰ دقیقه');

  // The directive has written into the template's own text node and not replaced it, so the
  // binding still reaches the page.
  fixture.componentInstance.minutes.set('۷');
  fixture.detectChanges();
  expect(text()).toBe('۷ دقیقه');
});

it('an overlay stands at the end of the page and counts as open while it exists', () => {
  @Component({
    imports: [Overlay],
    changeDetection: ChangeDetectionStrategy.OnPush,
    template:
      "@if (open()) {<i class=\"top\" appOverlay [appOverlayVars]=\"{ '--tint': 'red', '--none': '' }\"></i>}",
  })
  class Host {
    readonly open = signal(true);
  }
  const modals = TestBed.inject(ModalCounter);
  const fixture = TestBed.createComponent(Host);
  fixture.detectChanges();
  const overlay = document.body.lastElementChild as HTMLElement;
  expect([overlay.className, overlay.style.cssText, modals.open()]).toEqual(['top', '--tint: red;', true]);

  fixture.componentInstance.open.set(false);
  fixture.detectChanges();
  expect([overlay.isConnected, modals.count()]).toEqual([false, 0]);
  // One leave too many must not take the count below zero.
  modals.leave();
  expect(modals.count()).toBe(0);
});

it('a progress runs each time its condition turns true', () => {
  const running = signal(false);
  const progress = TestBed.runInInjectionContext(() => animatedProgress(running, 400));
  const turn = (on: boolean) => {
    running.set(on);
    TestBed.tick();
  };
  turn(true);
  vi.advanceTimersByTime(200);
  expect(progress()).toBeGreaterThan(0.5);
  vi.advanceTimersByTime(300);
  expect(progress()).toBe(1);
  turn(false);
  expect(progress()).toBe(1);
  turn(true);
  // A new run sets 0 at once, before its first frame.
  expect(progress()).toBe(0);

  turn(false);
  document.documentElement.dataset['motion'] = 'reduced';
  turn(true);
  expect(progress()).toBe(1);
});
