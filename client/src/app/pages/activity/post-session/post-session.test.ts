/*
 * Tests how finished study gets from the timer through the form to a mocked server. The study
 * helper plays a whole session under fake time, and answer replies to the request that waits.
 * Pending study outlives the injector, so resetting TestBed and calling startPage again stands for
 * loading the page anew. Signals reach the form through effects, which is why a tick follows most
 * steps.
 */
import { HttpHeaders, HttpResponse, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActivityRequest } from '#contract/study';
import { ServerTime } from '#app/core/api/server-time';
import { NetworkHealth } from '#app/core/phone/network-health';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Cooldown } from '../shared/cooldown';
import { SavedNotice } from '../shared/saved-notice';
import { TodayTotals } from '../shared/today-totals';
import { PostSession } from './post-session';

/** The server answers again. */
const back = new Subject<void>();
let timer: ActivityTimerService;
let form: PostSession;
let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  // Noon in Tehran lies far from midnight, so sessions of some minutes stay within one day.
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
      { provide: NetworkHealth, useValue: { back } },
      PostSession,
      SavedNotice,
      Cooldown,
      TodayTotals,
    ],
  });
  timer = TestBed.inject(ActivityTimerService);
  http = TestBed.inject(HttpTestingController);
  const headers = new HttpHeaders({ Date: new Date().toUTCString(), 'Cache-Control': 'no-store' });
  // Tells ServerTime of an answer whose date equals the fake clock, so server and device agree
  // before the form is created.
  TestBed.inject(ServerTime).hear(new HttpResponse({ headers }), Date.now());
  form = TestBed.inject(PostSession);
  TestBed.tick();
}

/**
 * Advancing the fake clock makes the minutes pass at once. The tick at the end lets the form take
 * up the study that has just ended.
 */
function study(minutes: number, subject = '') {
  timer.liveSubject.set(subject);
  timer.startLive();
  vi.advanceTimersByTime(minutes * 60_000);
  timer.stopLive();
  TestBed.tick();
}

/** Answers the request on its way, and says what it brought. */
function answer(status = 200) {
  // Fails if no request or more than one is waiting, so it also proves that pieces are sent one
  // after another.
  const sent = http.expectOne({ method: 'POST' });
  const { durationMinutes, subjectName, notes } = sent.request.body as ActivityRequest;
  // Any status but 200 is a failure; 0 is what HttpClient reports when no answer came at all.
  sent.flush({ success: status === 200, data: { durationMinutes } }, { status, statusText: 'so' });
  TestBed.tick();
  return [durationMinutes, subjectName, notes];
}

function refuseForOverlap() {
  const refusal = {
    success: false,
    errorCode: 'Study.Overlap',
    message: 'این بازه با فعالیت دیگری هم‌پوشانی دارد.',
  };
  http.expectOne({ method: 'POST' }).flush(refusal, { status: 409, statusText: 'so' });
  TestBed.tick();
}

test('shows what is told in another tab, and never undoes it', () => {
  study(10);
  form.activityType.set('review');
  TestBed.tick();
  // Plays another tab in which the note grows. The form has to take over the second text and must
  // not write its own older one back.
  for (const notes of ['فصل سوم', 'فصل سوم و چهارم']) {
    timer.tell({ activityType: 'review', notes });
    TestBed.tick();
  }
  form.submitPostForm();
  expect(answer()).toEqual([10, undefined, 'فصل سوم و چهارم']);
});

test('takes up study that ends while it is open, and sends each piece once', () => {
  study(10);
  form.details.notes.set('فصل سوم');
  study(5);
  // The second session joins the open form: 10 + 5 minutes, with the note untouched.
  expect([form.minutes(), form.details.notes()]).toEqual([15, 'فصل سوم']);

  form.submitPostForm();
  expect(answer()).toEqual([10, undefined, 'فصل سوم']);
  // The note went out with the first piece, so the second carries none.
  expect(answer(500)).toEqual([5, undefined, undefined]);
  // The first piece is logged and gone; only the 5 minutes that failed are left to send again.
  expect([form.isOpen(), form.minutes()]).toEqual([true, 5]);
  expect(form.saving.error()).not.toBe('');

  form.submitPostForm();
  expect(answer()).toEqual([5, undefined, undefined]);
  expect([form.isOpen(), timer.pendingBlocks()]).toEqual([false, []]);
});

test('tells the same of all pieces, whatever is chosen while they are on their way', () => {
  study(10, 'فیزیک');
  study(5, 'فیزیک');
  form.submitPostForm();
  // Comes after the first request has left but before the second, which must still carry the
  // subject chosen at the time of submitting.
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
  expect(form.saving.error()).toContain('هم‌پوشانی');

  form.discardPost();
  TestBed.tick();
  // Just the refused 10 minutes are gone, and the message about them with it. The 5 minutes had
  // not been refused and stay open.
  expect([form.isOpen(), form.minutes(), form.saving.error()]).toEqual([true, 5, '']);
  // With no refusal standing, this drops what is left.
  form.discardPost();
  expect([form.isOpen(), timer.pendingBlocks()]).toEqual([false, []]);
});

test.each([
  [0, 'today'],
  [1, 'yesterday'],
  [3, undefined],
])('leads to what is in the way of study from %i days ago: %s', (days, day) => {
  study(10);
  form.submitPostForm();
  // A failed save comes first, so that the study can be put aside and opened again days later.
  answer(500);
  form.putAside();
  // Whole days pass, so after one day the study is yesterday's. After three it lies on a day that
  // the list cannot show, hence undefined.
  vi.setSystemTime(Date.now() + days * 24 * 3_600_000);
  timer.show([timer.asideBlocks()[0]!.id]);
  TestBed.tick();
  form.submitPostForm();
  for (const asked of http.match({ method: 'GET' })) asked.flush({ success: true, data: {} }); // for the time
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
  // The session runs from 12:00 to 14:00 but rests from 12:30 on. The 90 minutes of pause count
  // neither in the duration nor as a run.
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
  // The new session brings its own 5 minutes and an empty note; the 10 minutes put aside do not
  // join it.
  expect([form.isOpen(), form.minutes(), form.details.notes()]).toEqual([true, 5, '']);
});

test('still knows what was told when the page is loaded anew', () => {
  study(10, 'ریاضی');
  form.details.notes.set('فصل سوم');
  form.activityType.set('test');
  // Without this tick the effects would not have stored the latest input before the injector is
  // thrown away.
  TestBed.tick();
  TestBed.resetTestingModule();
  startPage();
  expect([form.isOpen(), form.subject(), form.activityType()]).toEqual([true, 'ریاضی', 'test']);
  form.submitPostForm();
  expect(answer()).toEqual([10, 'ریاضی', 'فصل سوم']);
  study(5, 'ریاضی');
  // The subject is the same, yet kind and note start afresh, since what was told belonged to the
  // study already logged.
  expect([form.isOpen(), form.activityType(), form.details.notes()]).toEqual([true, 'learning', '']);
});

test('what could not be saved is saved when the line is back, also after the page was left', () => {
  study(10);
  form.submitPostForm();
  answer(0);
  // Sends the study again without another submit.
  back.next();
  expect(answer()).toEqual([10, undefined, undefined]);
  expect(form.isOpen()).toBe(false);

  study(5);
  form.submitPostForm();
  answer(0);
  TestBed.resetTestingModule();
  startPage();
  // After the reload the unsaved 5 minutes lie aside and do not open the form on their own.
  expect([form.isOpen(), timer.asideBlocks()]).toMatchObject([false, [{ minutes: 5 }]]);

  timer.show([timer.asideBlocks()[0]!.id]);
  TestBed.tick();
  form.submitPostForm();
  answer(0);
  // Told after the save has failed, so it was not part of the request. It must still be kept with
  // the study when the page goes.
  form.details.notes.set('فصل سوم');
  TestBed.tick();
  window.dispatchEvent(new Event('pagehide')); // the app is closed
  expect(timer.asideBlocks()).toMatchObject([{ minutes: 5, told: { notes: 'فصل سوم' } }]);
});

test('asks for each subject on its own', () => {
  // Two sessions with different subjects are not summed up. The form asks for the 10 minutes
  // first, then for the 5 with an empty note.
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
  // Goes through the timer and not through the form, as a change from elsewhere would. The form
  // has to notice by itself that no study is left.
  timer.drop();
  TestBed.tick();
  expect(form.isOpen()).toBe(false);
});
