import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { provideRouter } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { TimerBar } from './timer-bar';

let timer: ActivityTimerService;
let bar: ComponentFixture<TimerBar>;
const host = () => bar.nativeElement as HTMLElement;
const text = (selector: string) => host().querySelector(selector)?.textContent;
const buttons = () => Array.from(host().querySelectorAll('button'), button => button.ariaLabel);

async function press(name: string) {
  host().querySelector<HTMLElement>(`[aria-label="${name}"]`)!.click();
  await bar.whenStable();
}

beforeEach(async () => {
  localStorage.clear();
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([{ path: '**', children: [] }])],
  });
  timer = TestBed.inject(ActivityTimerService);
  bar = TestBed.createComponent(TimerBar);
  await bar.whenStable();
});

it('follows the stopwatch through a pause to its end', async () => {
  timer.liveSubject.set('فیزیک');
  timer.startLive();
  await bar.whenStable();
  expect([text('b'), text('small'), text('strong')]).toEqual(['در حال مطالعه', 'فیزیک', '00:00:00']);

  await vi.waitFor(() => expect(text('strong')).toMatch(/^00:00:0[1-9]$/));
  await press('توقف زمان‌سنج');
  expect(text('b')).toBe('مکث');
  await press('ادامه زمان‌سنج');
  expect(text('b')).toBe('در حال مطالعه');
  await press('پایان و ثبت');
  expect(timer.active()).toBe(false);
});

it('tells a break of the pomodoro from work', async () => {
  timer.startPomodoro();
  await bar.whenStable();
  expect(text('b')).toBe('پومودورو — تمرکز');
  timer.skipPhase();
  timer.startPomodoro();
  await bar.whenStable();
  expect(text('b')).toBe('پومودورو — استراحت');
  expect(host().classList).toContain('break');
  bar.componentRef.setInput('compact', true); // where the whole label would be cut off
  await bar.whenStable();
  expect(text('b')).toBe('استراحت');
  await press('توقف زمان‌سنج');
  expect(timer.active()).toBe(false);
});

it('has the time in its second line and no stop button where it shares its row', async () => {
  timer.startLive();
  bar.componentRef.setInput('compact', true);
  await bar.whenStable();
  expect(text('small')).toBe('00:00:00');
  expect(text('strong')).toBeUndefined();
  expect(buttons()).toEqual(['بازکردن صفحه فعالیت', 'توقف زمان‌سنج']);
});
