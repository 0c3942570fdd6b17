/*
 * Checks what the study service tells the rest of the app after the server's replies, with HTTP
 * faked and analytics and sounds replaced by mocks. The signals are read directly after each
 * flush, as the service sets them while the reply passes through.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { SoundService } from '../sounds/sound-service';
import { StudyService } from './study-service';

const track = vi.fn();
const play = vi.fn();
let http: HttpTestingController;
let study: StudyService;

beforeEach(() => {
  // The mocks live as long as the module, so calls from an earlier test would otherwise be counted
  // here.
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AnalyticsService, useValue: { track } },
      { provide: SoundService, useValue: { play, prepare: () => undefined } },
    ],
  });
  http = TestBed.inject(HttpTestingController);
  study = TestBed.inject(StudyService);
});

// In the first row the server's 1800 seconds win over the 600 passed in, which gives 30 minutes.
// The second has no duration, so 600 stands, giving 10 minutes; without a subject `none` is
// reported, and 0 XP plays no sound.
test.each([
  [{ durationSeconds: 1800, xpEarned: 30, subjectName: 'فیزیک' }, 1800, '30_60m', 'فیزیک', 1],
  [{ xpEarned: 0 }, 600, '5_15m', 'none', 0],
])('tells all who watch that a session has ended: %o', (data, seconds, duration, subject, chimes) => {
  study.endSession('5', undefined, 600).subscribe();
  http.expectOne({ method: 'PUT' }).flush({ success: true, data });
  expect([study.lastSessionSeconds(), study.sessionEnded(), study.changed()]).toEqual([seconds, 1, 1]);
  expect(track).toHaveBeenCalledExactlyOnceWith('study_session_ended', { duration, subject });
  expect(play).toHaveBeenCalledTimes(chimes);
});

test('keeps still when the server refuses', () => {
  // An answer with `success: false` must end as an error: no count rises and nothing is tracked.
  study.endSession('5').subscribe({ error: () => undefined });
  http.expectOne({ method: 'PUT' }).flush({ success: false, data: null });
  study.deleteActivity('5').subscribe({ error: () => undefined });
  http.expectOne({ method: 'DELETE' }).flush({ success: false, data: null });
  expect([study.sessionEnded(), study.changed(), track.mock.calls.length]).toEqual([0, 0, 0]);
});

test('forgets at sign-out how long the student studied today', () => {
  const answer = () => http.expectOne({ method: 'GET' }).flush({ success: true, data: { todaySeconds: 60 } });
  const signOut = () => TestBed.inject(SignOutHooks).run();
  study.getTodayStats().subscribe();
  answer();
  expect(study.todaySeconds()).toBe(60);
  void signOut();
  expect(study.todaySeconds()).toBeNull();

  // Here the sign-out comes between question and answer, so the 60 seconds arrive too late to be
  // stored.
  study.getTodayStats().subscribe();
  void signOut();
  answer();
  expect(study.todaySeconds()).toBeNull();
});
