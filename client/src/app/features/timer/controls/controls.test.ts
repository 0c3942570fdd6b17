/*
 * Renders the timer controls and the activity picker with their real templates and presses their
 * buttons by name. The timer behind the controls is the real one, run on fake time, while the
 * phone and the session are stubs. The shared tap mock counts the phone's taps and is cleared
 * before each test.
 */
import { type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { ActivityTypePicker } from './activity-type-picker';
import { TimerControls } from './timer-controls';

const tap = vi.fn();

beforeEach(() => {
  // The real timer keeps its record on the device, so a timer left by one test would otherwise
  // show up in the next.
  localStorage.clear();
  tap.mockClear();
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: [
      { provide: NativeBridgeService, useValue: { tap } },
      { provide: AuthSessionService, useValue: { user: () => null } },
    ],
  });
});
afterEach(() => void vi.useRealTimers());

function show<T>(component: Type<T>, inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(component);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const element = fixture.nativeElement as HTMLElement;
  const buttons = () => [...element.querySelectorAll('button')];
  // The first tick runs pending effects, which set up the timer's intervals; without it there
  // would be nothing for the fake clock to fire. The second brings the outcome to the page.
  const pass = (ms: number) => {
    TestBed.tick();
    vi.advanceTimersByTime(ms);
    TestBed.tick();
  };
  pass(0);
  const press = (name: string) => {
    buttons()
      .find(button => (button.ariaLabel ?? button.textContent).trim() === name)!
      .click();
    pass(2000);
  };
  return { fixture, element, pass, press, names: () => buttons().map(button => button.textContent.trim()) };
}

test('offers what the stopwatch can do next, and leaves its end to the page', () => {
  const { fixture, press, names } = show(TimerControls, { kind: 'live' });
  const stop = vi.fn();
  fixture.componentInstance.stop.subscribe(stop);
  expect(names()).toEqual(['شروع']);
  press('شروع');
  expect(names()).toEqual(['مکث', 'پایان']);
  press('مکث');
  expect(names()).toEqual(['ادامه', 'پایان']);
  press('پایان');
  // The buttons stay as they were, since the press on the end only emits stop and no parent is
  // here to act on it. That press also gives no tap, hence two taps for three presses.
  expect(names()).toEqual(['ادامه', 'پایان']);
  expect([stop, tap].map(({ mock }) => mock.calls.length)).toEqual([1, 2]);
});

test('tells how much of the work would be logged, but not during a break', () => {
  const { element, pass, press, names } = show(TimerControls, { kind: 'pom', fs: true });
  const hint = () => element.querySelector('p')?.textContent.trim();
  expect([names(), hint(), element.querySelector('#pom-toggle')]).toEqual([
    ['از نو', 'شروع', 'بعدی'],
    undefined,
    null,
  ]);
  press('شروع');
  expect(hint()).toBe('تا اینجا ۰ دقیقه ثبت می‌شود');
  pass(7 * 60_000);
  expect(hint()).toBe('تا اینجا ۷ دقیقه ثبت می‌شود');
  // Clicked directly, because press would let two seconds pass between the two taps and they would
  // no longer count as a double tap.
  for (let tap = 0; tap < 2; tap++) element.querySelector<HTMLElement>('[aria-label="مرحله بعدی"]')!.click();
  pass(2000);
  expect([names()[1], hint()]).toEqual(['شروع', undefined]);
  expect(TestBed.inject(ActivityTimerService).pomPhase()).toBe('shortBreak'); // a double tap skips no break
});

test('chooses another kind of study, once', () => {
  const { fixture, press, element } = show(ActivityTypePicker, { value: 'learning' });
  const chosen = vi.fn();
  fixture.componentInstance.value.subscribe(chosen);
  press('یادگیری');
  press('آزمون');
  // The repeat must add neither an emission nor a tap, and the first press names the kind already
  // chosen, so just one of three presses counts.
  press('آزمون');
  expect(chosen.mock.calls).toEqual([['exam']]);
  expect(tap).toHaveBeenCalledOnce();
  expect(element.querySelector('[aria-checked=true]')?.textContent.trim()).toBe('آزمون');
});
