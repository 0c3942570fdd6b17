import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Activity, ActivityRequest } from '#contract/study';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { TodayTotals } from '../shared/today-totals';
import { clockRangeOf } from './clock-range';
import { DayLog } from './day-log';
import { ManualEntry } from './manual-entry';

let http: HttpTestingController;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 14, 3, 9) });
  const own = [DayLog, ManualEntry, SavedNotice, Cooldown, TodayTotals];
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting(), ...own] });
  http = TestBed.inject(HttpTestingController);
});
afterEach(() => void vi.useRealTimers());

test('sends an entry again as it was, by which the server knows it', () => {
  const form = TestBed.inject(ManualEntry);
  const send = () => {
    form.submitManual();
    const sent = http.expectOne({ method: 'POST' });
    sent.error(new ProgressEvent('error'));
    return sent.request.body as ActivityRequest;
  };
  const first = send();
  expect([first.endedAt, first.durationMinutes]).toEqual([new Date().toISOString(), 60]);
  vi.advanceTimersByTime(90_000);
  expect(send()).toEqual(first);
});

test('takes an entry of the same time for its own only after a lost reply', () => {
  const form = TestBed.inject(ManualEntry);
  const send = () => {
    form.submitManual();
    return http.expectOne({ method: 'POST' });
  };
  const refuse = () => {
    const sent = send();
    sent.flush({ success: false }, { status: 409, statusText: 'Conflict' });
    const data = [{ ...(sent.request.body as ActivityRequest), id: '1' }];
    http.expectOne(({ url }) => url.includes('/study/activities?')).flush({ success: true, data });
    http.match(() => true); // the list and the totals are asked for anew
    return form.saving.error();
  };
  for (let presses = 0; presses < 2; presses++) expect(refuse()).toContain('شروع یا پایان را تغییر بده.');
  send().error(new ProgressEvent('error'));
  expect(refuse()).toBe('');
  expect(form.isJustSaved()).toBe(true);
});

test('an entry that is opened while another is being saved stays open', () => {
  const form = TestBed.inject(ManualEntry);
  form.submitManual();
  const other = { id: '1', activityType: 'test', durationMinutes: 30, notes: 'فصل سوم' } as Activity;
  form.startManualEdit(other);
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  expect([form.edited(), form.details.notes()]).toEqual([other, 'فصل سوم']);
});

test('keeps what is told of the next entry while one is being saved', () => {
  const form = TestBed.inject(ManualEntry);
  form.submitManual();
  form.details.notes.set('فصل سوم');
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  expect([form.isJustSaved(), form.details.notes()]).toEqual([true, 'فصل سوم']);
});

test('stores both parts of an entry across midnight as it was when it was sent', () => {
  vi.setSystemTime(new Date('2026-03-10T14:00+03:30'));
  const form = TestBed.inject(ManualEntry);
  form.setManDay('yesterday');
  TestBed.tick();
  http.match(() => true);
  form.clock.range.set(clockRangeOf(new Date('2026-03-09T23:00+03:30'), 120));
  form.subject.set('فیزیک');
  form.submitManual();
  for (const asked of http.match(() => true)) asked.flush({ success: true, data: [] });
  form.startManualEdit({
    id: '1',
    activityType: 'test',
    subjectName: 'شیمی',
    durationMinutes: 30,
  } as Activity);
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  expect(http.expectOne({ method: 'POST' }).request.body).toMatchObject({
    subjectName: 'فیزیک',
    activityType: 'learning',
  });
});

test('stores nothing of an entry across midnight while other study is in the way on either day', () => {
  vi.setSystemTime(new Date('2026-03-10T14:00+03:30'));
  const form = TestBed.inject(ManualEntry);
  form.setManDay('yesterday');
  TestBed.tick();
  http.match(() => true);
  form.clock.range.set(clockRangeOf(new Date('2026-03-09T23:00+03:30'), 120));
  const answerDays = (today: object[]) => {
    for (const asked of http.match(({ url }) => url.includes('/study/activities?'))) {
      asked.flush({ success: true, data: asked.request.url.endsWith('2026-03-10') ? today : [] });
    }
  };
  // It is as long as the second part, but another one.
  const other = { id: '1', startedAt: '2026-03-09T20:30:00Z', endedAt: '2026-03-09T21:30:00Z' };
  form.submitManual();
  http.expectNone({ method: 'POST' });
  answerDays([other]);
  http.expectNone({ method: 'POST' });
  expect(form.saving.error()).toContain('شروع یا پایان را تغییر بده.');
  TestBed.tick();
  http.match(() => true);

  form.submitManual();
  answerDays([]);
  http.expectOne({ method: 'POST' }).flush({ success: true, data: { id: '2' } });
  http.expectOne({ method: 'POST' }).error(new ProgressEvent('error'));
  form.submitManual(); // the first part is there already, and no obstacle
  const [first] = http.match({ method: 'POST' });
  expect((first!.request.body as ActivityRequest).date).toBe('2026-03-09');
});

test('lists the day from its first entry on, and last what has no time', () => {
  const log = TestBed.inject(DayLog);
  log.loadManualList();
  TestBed.tick();
  const data = [
    { id: 'a' },
    { id: 'b', startedAt: '2026-03-10T09:00:00Z' },
    { id: 'c', startedAt: '2026-03-10T08:00:00Z' },
  ];
  http.expectOne(({ url }) => url.includes('/study/activities')).flush({ success: true, data });
  expect(log.entries().map(({ id }) => id)).toEqual(['c', 'b', 'a']);
});

test('drops the answer for a day that is no longer chosen', () => {
  const log = TestBed.inject(DayLog);
  log.loadManualList();
  TestBed.tick();
  const [today] = http.match(({ url }) => url.includes('/study/activities'));
  log.chooseDay('yesterday');
  TestBed.tick();
  expect(today!.cancelled).toBe(true);
  const [yesterday] = http.match(({ url }) => url.includes('/study/activities'));
  yesterday!.flush({ success: true, data: [{ id: '1', durationMinutes: 20 }] });
  expect(log.manualMinutes()).toBe(20);
});
