import { HttpHeaders, HttpResponse, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Subject } from 'rxjs';
import type { ActivityRequest } from '#contract/study';
import { ServerTime } from '#app/core/api/server-time';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { FinishedStudy } from './finished-study';

const MINUTE = 60_000;
const MORNING = Date.parse('2026-03-10T07:00:00+03:30');
const toast = vi.fn();
/** The network is back. */
const back = new Subject<void>();
let timer: ActivityTimerService;
let finished: FinishedStudy;
let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  toast.mockClear();
  vi.useFakeTimers({ now: MORNING });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      {
        provide: AuthSessionService,
        useValue: { user: () => ({ id: 'sara' }), isAuthenticated: () => true },
      },
      { provide: NetworkHealth, useValue: { back } },
      { provide: NotificationCenterService, useValue: { toast } },
    ],
  });
  timer = TestBed.inject(ActivityTimerService);
  http = TestBed.inject(HttpTestingController);
  finished = TestBed.inject(FinishedStudy);
  TestBed.runInInjectionContext(() => finished.watch());
  TestBed.tick();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function pass(minutes: number) {
  vi.advanceTimersByTime(minutes * MINUTE);
  TestBed.tick();
}

function pomodoro() {
  timer.startPomodoro();
  pass(25);
  timer.sync();
  timer.skipPhase(); // the break
}

/** Start and end of what is on its way, in minutes after the morning. The server stores it, or answers otherwise. */
function answer(status = 200) {
  const sent = http.expectOne({ method: 'POST' });
  const { startedAt, endedAt, notes, durationMinutes } = sent.request.body as ActivityRequest;
  const success = status === 200;
  if (status === 0) sent.error(new ProgressEvent('error'));
  else sent.flush({ success, data: { id: '1', durationMinutes } }, { status, statusText: 'so' });
  return [...[startedAt, endedAt].map(time => (Date.parse(time) - MORNING) / MINUTE), notes];
}

test('a day of six pomodoros without any network is saved whole in the evening', () => {
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const notes = ['حد', 'مشتق', 'انتگرال', 'آمار', 'هندسه', 'مثلثات'];
  for (const note of notes) {
    pomodoro();
    expect(timer.blockComplete()?.minutes).toBe(25); // each is asked for on its own
    finished.putAside({ activityType: 'test', notes: note });
    pass(95);
  }
  pass(150); // the first one ended more than 14 hours ago
  expect(timer.dropExpired()).toBe(false);
  http.verify();

  network.mockReturnValue(true);
  back.next();
  expect(notes.map(() => answer())).toEqual(notes.map((note, i) => [i * 120, i * 120 + 25, note]));
  expect(timer.asideBlocks()).toEqual([]);
  const text = expect.stringContaining('۲ ساعت و ۳۰ دقیقه') as string;
  expect(toast).toHaveBeenCalledExactlyOnceWith(expect.any(String), text, 'success');
});

test('what is refused does not hold up the rest, and is offered again as it was told', () => {
  pomodoro();
  finished.putAside({ activityType: 'exam', notes: 'فصل سوم' });
  pomodoro();
  finished.putAside({ activityType: 'learning' });
  TestBed.tick();
  expect(answer(0)).toEqual([0, 25, 'فصل سوم']);
  http.verify(); // without an answer the rest waits, too
  pass(1);
  answer(422);
  http.expectOne({ method: 'GET' }).flush({ success: true, data: [] });
  expect(answer()).toEqual([25, 50, undefined]);

  timer.reopenAside(finished.refused()!);
  expect(finished.refused()).toBeNull();
  expect(timer.blockComplete()).toMatchObject({
    minutes: 25,
    told: { activityType: 'exam', notes: 'فصل سوم' },
  });
});

test('a student whose clock is three minutes fast never hears of it', () => {
  const headers = new HttpHeaders({ Date: new Date(MORNING - 3 * MINUTE).toUTCString() });
  TestBed.inject(ServerTime).hear(new HttpResponse({ headers }));
  pomodoro();
  finished.save(() => ({ activityType: 'learning' })).subscribe();
  expect(answer()).toEqual([-3, 22, undefined]);

  pomodoro();
  vi.setSystemTime(Date.now() - 3 * MINUTE); // the student puts it right
  finished.save(() => ({ activityType: 'learning' })).subscribe();
  expect(answer()).toEqual([22, 47, undefined]);
});

test('what was studied while the clock was half an hour slow is stored when it was', () => {
  const headers = new HttpHeaders({ Date: new Date(MORNING + 30 * MINUTE).toUTCString() });
  TestBed.inject(ServerTime).hear(new HttpResponse({ headers }));
  pomodoro();
  finished.save(() => ({ activityType: 'learning' })).subscribe();
  expect(answer()).toEqual([30, 55, undefined]);
});

test('what is put aside while an earlier block is being refused is sent, too', () => {
  const refuse = () => {
    expect(answer(422)).toEqual([0, 25, undefined]);
    http.expectOne({ method: 'GET' }).flush({ success: true, data: [] });
  };
  pomodoro();
  finished.putAside({ activityType: 'exam' });
  pomodoro();
  finished.putAside({ activityType: 'learning' });
  TestBed.tick();
  refuse();
  refuse();
  expect(answer()).toEqual([25, 50, undefined]);
});
