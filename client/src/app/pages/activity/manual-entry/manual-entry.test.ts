/*
 * Tests the manual form and the list of its day against a mocked HTTP backend and under a fixed
 * clock. The services are injected without any component, so TestBed.tick is what runs the effects
 * and lets the requests that hang on signals begin. A reload is played by building a new injector,
 * while what was stored on the device stays.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Activity } from '#contract/study';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { TodayTotals } from '../shared/today-totals';
import { DayLog } from './day-log';
import { ManualEntry } from './manual-entry';

let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  // Months count from 0, so this is 10 March 2026, the day that the sample entries below carry.
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 14, 3, 9) });
  configure();
});
afterEach(() => void vi.useRealTimers());

function configure() {
  const own = [DayLog, ManualEntry, SavedNotice, Cooldown, TodayTotals];
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting(), ...own] });
  http = TestBed.inject(HttpTestingController);
}

test('a message about other study goes when the times are corrected', () => {
  const form = TestBed.inject(ManualEntry);
  // Gets the first run of the clearing effect over with. Otherwise that run would come at the
  // later tick and clear the message whether or not the times had changed.
  TestBed.tick();
  form.submitManual();
  const message = 'این بازه با فعالیت دیگری هم‌پوشانی دارد.';
  const refusal = { success: false, errorCode: 'Study.Overlap', message };
  http.expectOne({ method: 'POST' }).flush(refusal, { status: 409, statusText: 'so' });
  expect(form.saving.error()).toBe(message);
  // The form starts with 60 minutes, so 30 gives another range and wakes the effect.
  form.clock.setQuickDur(30);
  TestBed.tick();
  expect(form.saving.error()).toBe('');
});

test('an entry that is opened while another is being saved stays open', () => {
  const form = TestBed.inject(ManualEntry);
  form.submitManual();
  const other = { id: '1', activityType: 'test', durationMinutes: 30, notes: 'فصل سوم' } as Activity;
  form.startManualEdit(other);
  // The answer belongs to the new entry that was sent, while the form now holds another one. What
  // is in the form differs from what was sent, so it must not be emptied.
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  expect([form.edited(), form.details.notes()]).toEqual([other, 'فصل سوم']);
});

test('keeps what is told of the next entry while one is being saved', () => {
  const form = TestBed.inject(ManualEntry);
  form.submitManual();
  form.details.notes.set('فصل سوم');
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  // The save is still reported, even though the form keeps its newer note.
  expect([form.isJustSaved(), form.details.notes()]).toEqual([true, 'فصل سوم']);
});

test('the note of a new entry is there again after a reload, until that entry is saved', () => {
  const reload = () => {
    // Lets the effect store or drop the note before the injector is thrown away.
    TestBed.tick();
    TestBed.resetTestingModule();
    configure();
    return TestBed.inject(ManualEntry);
  };
  TestBed.inject(ManualEntry).details.notes.set('فصل سوم');
  const form = reload();
  expect(form.details.notes()).toBe('فصل سوم');
  form.submitManual();
  http.expectOne({ method: 'POST' }).flush({ success: true, data: null });
  // The save emptied the form, and with the note empty the effect drops the stored text too.
  expect(reload().details.notes()).toBe('');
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
  // The entries need this answer alone, so the request for the sessions can stay open.
  http.expectOne(({ url }) => url.includes('/study/activities')).flush({ success: true, data });
  // The start of c is 08:00 and that of b 09:00; a has none and sorts as the greatest number.
  expect(log.entries().map(({ id }) => id)).toEqual(['c', 'b', 'a']);
});

test('drops the answer for a day that is no longer chosen', () => {
  const log = TestBed.inject(DayLog);
  log.loadManualList();
  TestBed.tick();
  const [today] = http.match(({ url }) => url.includes('/study/activities'));
  log.chooseDay('yesterday');
  TestBed.tick();
  // Without the cancelling, a late answer for today could fill the list of yesterday.
  expect(today!.cancelled).toBe(true);
  const [yesterday] = http.match(({ url }) => url.includes('/study/activities'));
  yesterday!.flush({ success: true, data: [{ id: '1', durationMinutes: 20 }] });
  expect(log.manualMinutes()).toBe(20);
});
