/*
 * Drives the datepicker as a user would, by clicking the field and the calendar's buttons, and
 * checks the value, the field's text and what is open. The first test is one long walk in which
 * each step starts from the day the last one left. The other two call `readDay` and `popupPlace`
 * directly.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { readDay } from '#app/shared/persian/month-days';
import { popupPlace } from '#app/shared/modals/popup-place';
import { CALENDAR_SIZE, JalaliDatepicker } from './jalali-datepicker';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/** The field on the last Friday of winter, with what its calendar shows. */
function start(value = '') {
  // Only `Date` is faked, so timers run as usual. Month 2 is March: today is 21 March 2025, or 1
  // Farvardin 1404.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 2, 21, 12) });
  Element.prototype.checkVisibility ??= () => true;
  const fixture = TestBed.createComponent(JalaliDatepicker);
  fixture.componentRef.setInput('value', value);
  fixture.componentRef.setInput('clearable', true);
  fixture.detectChanges();
  const field = (fixture.nativeElement as HTMLElement).querySelector('button')!;
  const calendar = () => document.querySelector<HTMLElement>('app-jalali-calendar');
  // Finds a button by its whole text or its aria-label, and throws when the calendar is closed or
  // has no such button.
  const press = (name: string) => {
    const buttons = [...(calendar()?.querySelectorAll('button') ?? [])];
    const wanted = buttons.find(
      button => button.textContent.trim() === name || button.getAttribute('aria-label') === name,
    );
    if (!wanted) throw new Error(`No button ${name}`);
    wanted.click();
    fixture.detectChanges();
  };
  const open = () => {
    field.click();
    fixture.detectChanges();
  };
  return { field, calendar, press, open, value: () => fixture.componentInstance.value() };
}

it('picks a day of this calendar and gives it in that of the server', () => {
  const { field, calendar, press, open, value } = start();
  open();
  // 1 Farvardin 1404 is a Friday, the last day of the week, so six blanks come before it.
  expect(calendar()!.querySelectorAll('.days i')).toHaveLength(6);
  press('۱');
  expect([value(), calendar(), field.textContent.trim()]).toEqual(['2025-03-21', null, '۱ فروردین ۱۴۰۴']);

  open();
  press('قبلی');
  expect(calendar()!.querySelector('.head > div')!.textContent).toContain('۱۴۰۳');
  // Esfand has a 30th only in a leap year, as 1403 is.
  press('۳۰');
  expect(value()).toBe('2025-03-20');

  open();
  press('۱۴۰۳');
  // Pages start at multiples of twelve: floor(1403 / 12) * 12 = 1392, so 1403 is the last year
  // here and 1404 opens the next page.
  expect(calendar()!.querySelector('.head > div')!.textContent.trim()).toBe('۱۳۹۲ – ۱۴۰۳');
  press('بعدی');
  press('۱۴۰۴');
  press('مهر');
  press('۱');
  expect(value()).toBe('2025-09-23');

  open();
  press('پاک کردن');
  expect([value(), field.textContent.trim()]).toEqual(['', 'انتخاب تاریخ']);
  open();
  press('امروز');
  expect(value()).toBe('2025-03-21');
});

it('reads a day as the same one in every time zone, and what is no date as none', () => {
  // Toronto is four hours behind UTC on that day, so 03:00Z still falls on the evening of the
  // 20th.
  vi.stubEnv('TZ', 'America/Toronto');
  expect(readDay('2025-03-21')).toEqual(new Date(2025, 2, 21));
  expect(readDay('2025-03-21T03:00:00Z')).toEqual(new Date(2025, 2, 20));
  expect(['2025-02-30', 'فردا', ''].map(readDay)).toEqual([null, null, null]);
});

// In the second case 150 px are left below and 600 above, so top is 600 - 330 - 6 = 264. In the
// third, 170 - 264 = -94 is held at the edge of 8.
it.each([
  // field: left, top, width; then the panel
  ['below the field', [100, 100, 300], { top: 156, left: 100, width: 300 }],
  ['above it where there is more room', [100, 600, 300], { top: 264, left: 100, width: 300 }],
  ['inside the left edge', [20, 100, 150], { top: 156, left: 8, width: 264 }],
] as const)('opens %s', (_, [left, top, width], place) => {
  const field = { top, bottom: top + 50, right: left + width, width };
  expect(popupPlace(field, { width: 420, height: 800 }, CALENDAR_SIZE)).toEqual(place);
});
