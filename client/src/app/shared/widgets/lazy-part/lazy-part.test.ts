/*
 * Checks how lazy parts behave when their code can't be loaded at first. One screen holds a plain
 * part, which keeps its placeholder and waits, and a sheet, which is closed again when it takes
 * too long. Both share one mocked loader, so a single switch takes the line away or brings it
 * back.
 */
import { ChangeDetectionStrategy, Component, output, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LazyPart, lazyPart, lazySheet, LostTaps } from './lazy-part';

@Component({ selector: 'app-form', template: 'form', changeDetection: ChangeDetectionStrategy.OnPush })
class Form {
  /**
   * `lazySheet` binds to an output of this name, so the component must have it.
   */
  readonly closed = output();
}

/** Fails as long as the line is away. */
const load = vi.fn<() => Promise<object>>();

@Component({
  imports: [LazyPart],
  template: `
    <ng-template [appLazyPart]="tab">waiting</ng-template>
    @if (isOpen()) {
      <ng-template [appLazyPart]="sheet" />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class Screen {
  readonly isOpen = signal(false);
  readonly tab = lazyPart(load, () => Form);
  readonly sheet = lazySheet(
    load,
    () => Form,
    () => this.isOpen.set(false),
  );
}

beforeEach(() => {
  // The fake clock also moves on with real time, so whatever waits on a timer doesn't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  load.mockRejectedValue(new TypeError('away'));
});
afterEach(() => vi.useRealTimers());

it('on a bad line a tap is taken back and told, and a part of the screen comes once the line is back', async () => {
  const fixture = TestBed.createComponent(Screen);
  const { isOpen } = fixture.componentInstance;
  const element = fixture.nativeElement as HTMLElement;
  const forms = () => element.querySelectorAll('app-form').length;
  isOpen.set(true);
  // Well past the 8 seconds after which a sheet is given up.
  await vi.advanceTimersByTimeAsync(20_000);
  const told = vi.fn();
  TestBed.inject(LostTaps).subscribe(told); // what says so may come later than the first tap
  // The late subscriber still hears of the one lost tap, as `LostTaps` replays its last event. The
  // tab has no `close` and reports none.
  expect([isOpen(), told.mock.calls.length, forms()]).toEqual([false, 1, 0]);
  expect(element.textContent).toContain('waiting');

  load.mockResolvedValue({});
  await vi.advanceTimersByTimeAsync(20_000);
  expect(forms()).toBe(1);
  expect(element.textContent).not.toContain('waiting');

  isOpen.set(true);
  await vi.advanceTimersByTimeAsync(20_000);
  // The sheet arrived in time, so its timer was cleared and the count of lost taps stays at 1.
  expect([isOpen(), told.mock.calls.length, forms()]).toEqual([true, 1, 2]);
});
