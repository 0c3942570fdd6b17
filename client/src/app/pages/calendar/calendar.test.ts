/*
 * Checks the calendar's date arithmetic, its store, the geometry of event boxes and the editor's
 * conversion of fields to a request. Most cases start from one Nowruz, as a day that is first in
 * its month and year but last in its week shows mistakes at each border. Where the clock or the
 * time zone matters it is faked, and put back after each test.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { CalendarEvent } from '#contract/calendar';
import { jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { type CalendarView, headerLabel, rangeOf, stepDate } from './calendar-dates';
import { CalendarEventsApi } from './calendar-events-api';
import { CalendarStore } from './calendar-store';
import { type EventDraft, toRequest } from './event-editor/event-draft';
import { evHeight, evTop } from './event-box';
import { pickerTime } from './pickers/picker-time';

const nowruz = jalaliToDate(1404, 1, 1); // a Friday
const days = (range: { from: Date; to: Date }) =>
  [range.from, range.to].map(date => {
    const { jy, jm, jd } = toJalali(date);
    // The first eight characters are the local hh:mm:ss; milliseconds and zone are cut off.
    return `${jy}/${jm}/${jd} ${date.toTimeString().slice(0, 8)}`;
  });

// As the day is a Friday, its week began six days earlier, on 25 Esfand of the year before, which
// had 30 days.
it.each<[CalendarView, string, string, string]>([
  ['day', 'جمعه، 1 فروردین 1404', '1404/1/1 00:00:00', '1404/1/1 23:59:59'],
  ['week', '25 اسفند — 1 فروردین 1404', '1403/12/25 00:00:00', '1404/1/1 23:59:59'],
  ['month', 'فروردین 1404', '1404/1/1 00:00:00', '1404/1/31 23:59:59'],
  ['year', 'سال 1404', '1404/1/1 00:00:00', '1404/12/29 23:59:59'],
])('names and asks for the %s around a date', (view, label, from, to) => {
  expect(headerLabel(nowruz, view)).toBe(label);
  expect(days(rangeOf(nowruz, view))).toEqual([from, to]);
});

// Back from month 1 of 1404: 1404 * 12 + 0 - 1 is 16847, which gives year 1403 with 11 left over,
// so month 12.
it.each<[CalendarView, string, string]>([
  ['day', 'پنج‌شنبه، 30 اسفند 1403', 'شنبه، 2 فروردین 1404'],
  ['week', '18 - 24 اسفند 1403', '2 - 8 فروردین 1404'],
  ['month', 'اسفند 1403', 'اردیبهشت 1404'],
  ['year', 'سال 1403', 'سال 1405'],
])('goes one %s back and on', (view, before, after) => {
  expect(headerLabel(stepDate(nowruz, view, -1), view)).toBe(before);
  expect(headerLabel(stepDate(nowruz, view, 1), view)).toBe(after);
});

describe('where clocks are put back', () => {
  afterEach(() => vi.unstubAllEnvs());

  it('a week still ends with its Friday', () => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    // The clocks go back on Sunday the 26th, so the week from Saturday the 25th is an hour longer.
    // Adding 6 * 24 hours to its start would give Thursday at 23:00, and the week would end a day
    // early.
    const monday = new Date(2025, 9, 27);
    // Makes sure the stubbed zone is in force; without a change of offset the test would prove
    // nothing.
    expect(new Date(2025, 9, 25).getTimezoneOffset()).not.toBe(monday.getTimezoneOffset());
    expect(headerLabel(monday, 'week')).toBe('3 - 9 آبان 1404');
    expect(rangeOf(monday, 'week').to).toEqual(new Date(2025, 9, 31, 23, 59, 59, 999));
  });
});

describe('a calendar that stays open overnight', () => {
  afterEach(() => vi.useRealTimers());

  it.each([
    ['goes on to the new day', 10, 11],
    ['keeps another day that was chosen', 14, 14],
  ])('%s', (_, chosen, shown) => {
    // The time has to be faked before the store is made, since it reads today's date as it is
    // created. Ten hours after 23:00 on the 10th it is 09:00 on the 11th.
    vi.useFakeTimers({ now: new Date(2026, 4, 10, 23) });
    const api = { getEvents: () => of([]) };
    const providers = [CalendarStore, { provide: CalendarEventsApi, useValue: api }, provideHttpClient()];
    const store = TestBed.configureTestingModule({ providers }).inject(CalendarStore);
    store.selectDate(new Date(2026, 4, chosen));
    vi.advanceTimersByTime(10 * 3_600_000);
    expect([store.today().getDate(), store.selectedDate().getDate()]).toEqual([11, shown]);
  });
});

it('draws an item from its start, a quarter of an hour tall at least', () => {
  const item = (start: Date, minutes: number) => {
    const endAt = new Date(start.getTime() + minutes * 60_000);
    return { startAt: start.toISOString(), endAt: endAt.toISOString() } as CalendarEvent;
  };
  const late = item(new Date(2025, 5, 1, 22, 30), 150);
  // 22.5 hours * 64 px is 1440, and 2.5 hours * 64 px is 160. The box is not cut at midnight,
  // which lies at 1536.
  expect([evTop(late), evHeight(late)]).toEqual([1440, 160]);
  // Five minutes count as a quarter of an hour: 0.25 * 64 is 16.
  expect(evHeight(item(new Date(2025, 5, 1, 9), 5))).toBe(16);
});

describe('the editor', () => {
  const draft: EventDraft = {
    mTitle: ' کلاس ',
    mSubject: '',
    mDate: '2025-03-21',
    mStart: '23:00',
    mEnd: '00:00',
    mAllDay: false,
    mType: '',
    mNotes: '',
    mReminder: 15,
    mColor: '#2563EB',
  };

  it('sends only what is filled in, and ends an event at the midnight after its day', () => {
    // The trip through JSON drops keys that are `undefined` and turns dates into ISO text, as in a
    // request body.
    expect(JSON.parse(JSON.stringify(toRequest(draft)))).toEqual({
      title: 'کلاس',
      startAt: new Date(2025, 2, 21, 23).toISOString(),
      endAt: new Date(2025, 2, 22).toISOString(),
      isAllDay: false,
      reminderMinutes: 15,
      color: '#2563EB',
    });
    const { endAt } = toRequest({ ...draft, mAllDay: true, mStart: '09:00' });
    expect(endAt).toEqual(new Date(2025, 2, 21, 23, 59));
  });

  // The nearest five minutes to 10:58 would be 11:00, yet 55 is expected, so that the hour stays.
  // An empty time takes the hour passed in.
  it.each([
    ['10:57', { hour: 10, minute: 55 }],
    ['10:58', { hour: 10, minute: 55 }],
    ['23:59', { hour: 23, minute: 55 }],
    ['', { hour: 9, minute: 0 }],
  ])('opens the time %s within its hour', (time, shown) => {
    expect(pickerTime(time, 9)).toEqual(shown);
  });
});
