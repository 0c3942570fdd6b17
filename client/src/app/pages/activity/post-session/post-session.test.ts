import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActivityRequest } from '#contract/study';
import { UnsavedTexts } from '#app/core/drafts/unsaved-texts';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { TodayTotals } from '../shared/today-totals';
import { PostSession } from './post-session';

let timer: ActivityTimerService;
let form: PostSession;
let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: new Date('2026-03-10T12:00:00+03:30') });
  startPage();
});
afterEach(() => void vi.useRealTimers());

function startPage() {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthSessionService, useValue: { user: () => null } },
      PostSession,
      SavedNotice,
      Cooldown,
      TodayTotals,
    ],
  });
  timer = TestBed.inject(ActivityTimerService);
  http = TestBed.inject(HttpTestingController);
  form = TestBed.inject(PostSession);
  TestBed.tick();
}

function study(minutes: number, subject = '') {
  timer.liveSubject.set(subject);
  timer.startLive();
  vi.advanceTimersByTime(minutes * 60_000);
  timer.stopLive();
  TestBed.tick();
}

/** Answers the request on its way, and says what it brought. */
function answer(status = 200) {
  const sent = http.expectOne({ method: 'POST' });
  sent.flush({ success: status === 200 }, { status, statusText: 'so' });
  TestBed.tick();
  const { durationMinutes, subjectName, notes } = sent.request.body as ActivityRequest;
  return [durationMinutes, subjectName, notes];
}

function refuseForOverlap() {
  const sent = http.expectOne({ method: 'POST' });
  sent.flush({ success: false }, { status: 409, statusText: 'so' });
  const { startedAt } = sent.request.body as ActivityRequest;
  const other = { id: '1', startedAt, endedAt: new Date(Date.parse(startedAt) + 60_000).toISOString() };
  http.expectOne({ method: 'GET' }).flush({ success: true, data: [other] });
}

// First, as the timers of earlier tests hear of the focus as well, and would write down what they know.
test('takes up what was told in a window beside this one, and never undoes what is told there', () => {
  study(10);
  form.activityType.set('review');
  TestBed.tick();
  const [unsaved, key] = [TestBed.inject(UnsavedTexts), 'undefined/post-session'];
  const { start = '', told = '' } = unsaved.get(key)!;
  const tellElsewhere = (notes: string) =>
    unsaved.keep(key, { start, told: JSON.stringify({ ...JSON.parse(told), notes }) });
  const comeBack = () => {
    window.dispatchEvent(new Event('focus'));
    vi.advanceTimersByTime(100);
  };
  tellElsewhere('فصل سوم');
  comeBack();
  tellElsewhere('فصل سوم و چهارم');
  TestBed.tick(); // this window is drawn only now
  comeBack();
  form.submitPostForm();
  expect(answer()).toEqual([10, undefined, 'فصل سوم و چهارم']);
});

test('takes up study that ends while it is open, and sends each piece once', () => {
  study(10);
  form.details.notes.set('فصل سوم');
  study(5);
  expect([form.minutes(), form.details.notes()]).toEqual([15, 'فصل سوم']);

  form.submitPostForm();
  expect(answer()).toEqual([10, undefined, 'فصل سوم']);
  expect(answer(500)).toEqual([5, undefined, undefined]);
  expect([form.isOpen(), form.minutes()]).toEqual([true, 5]);
  expect(form.saving.error()).not.toBe('');

  form.submitPostForm();
  expect(answer()).toEqual([5, undefined, undefined]);
  expect([form.isOpen(), timer.pendingPieces()]).toEqual([false, []]);
});

test('tells the same of all pieces, whatever is chosen while they are on their way', () => {
  study(10, 'فیزیک');
  study(5, 'فیزیک');
  form.submitPostForm();
  form.subject.set('شیمی');
  expect([answer(), answer()]).toEqual([
    [10, 'فیزیک', undefined],
    [5, 'فیزیک', undefined],
  ]);
});

test('drops only what overlaps with other study, and keeps the rest', () => {
  study(10);
  study(5);
  form.submitPostForm();
  refuseForOverlap();
  expect(form.saving.error()).toContain('«ثبت نکن»');

  form.discardPost();
  TestBed.tick();
  expect([form.isOpen(), form.minutes(), form.saving.error()]).toEqual([true, 5, '']);
  form.discardPost();
  expect([form.isOpen(), timer.pendingPieces()]).toEqual([false, []]);
});

test.each([
  [0, 'today'],
  [1, 'yesterday'],
  [3, undefined],
])('leads to what is in the way of study from %i days ago: %s', (days, day) => {
  study(10);
  form.submitPostForm();
  answer(500);
  form.putAside();
  vi.setSystemTime(Date.now() + days * 24 * 3_600_000);
  timer.reopenAside(timer.asideBlocks()[0]!.pieces[0]!);
  TestBed.tick();
  form.submitPostForm();
  refuseForOverlap();
  expect([form.overlappingDay(), form.hasFailed()]).toEqual([day, true]);
});

test('tells the server of a pause, in which other study may be logged', () => {
  timer.startLive();
  vi.advanceTimersByTime(30 * 60_000);
  timer.pauseLive();
  vi.advanceTimersByTime(90 * 60_000);
  timer.stopLive();
  TestBed.tick();
  form.submitPostForm();
  const [start, end] = ['2026-03-10T12:00+03:30', '2026-03-10T12:30+03:30'].map(time => Date.parse(time));
  const sent = http.expectOne({ method: 'POST' });
  expect(sent.request.body).toMatchObject({ durationMinutes: 30, runs: [{ start, end }] });
});

test('can be put aside when saving failed, and lets the next session begin afresh', () => {
  study(10);
  form.details.notes.set('فصل سوم');
  expect(form.hasFailed()).toBe(false);
  form.submitPostForm();
  answer(500);
  expect([form.isOpen(), form.hasFailed()]).toEqual([true, true]);
  form.putAside();
  TestBed.tick();
  expect(form.isOpen()).toBe(false);
  study(5);
  expect([form.isOpen(), form.minutes(), form.details.notes()]).toEqual([true, 5, '']);
});

test('still knows what was told when the page is loaded anew before the server has answered', () => {
  study(10, 'ریاضی');
  form.details.notes.set('فصل سوم');
  form.activityType.set('test');
  form.submitPostForm();
  answer(0);

  TestBed.resetTestingModule();
  startPage();
  expect([form.isOpen(), form.subject(), form.activityType()]).toEqual([true, 'ریاضی', 'test']);
  form.submitPostForm();
  expect(answer()).toEqual([10, 'ریاضی', 'فصل سوم']);
  study(5, 'ریاضی');
  expect([form.isOpen(), form.activityType(), form.details.notes()]).toEqual([true, 'learning', '']);
});

test('asks for each subject on its own', () => {
  study(10, 'ریاضی');
  study(5, 'فیزیک');
  form.details.notes.set('انتگرال');
  form.submitPostForm();
  expect(answer()).toEqual([10, 'ریاضی', 'انتگرال']);
  expect([form.isOpen(), form.minutes(), form.subject(), form.details.notes()]).toEqual([
    true,
    5,
    'فیزیک',
    '',
  ]);
});

test('goes when nothing is left to log, as after another tab has done it', () => {
  study(10);
  expect(form.isOpen()).toBe(true);
  timer.clearPendingBlock();
  TestBed.tick();
  expect(form.isOpen()).toBe(false);
});
