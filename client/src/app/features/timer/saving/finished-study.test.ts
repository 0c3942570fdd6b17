/*
 * Runs the timer and the saving of its study together, against a fake clock and a fake HTTP
 * backend. Helpers study a pomodoro, leave or save the form, and answer the request that is under
 * way; the tests then compare the times sent, in minutes after the morning. Effects run when
 * TestBed.tick is called, so a request that an effect sends can be expected only after that. Each
 * test starts with empty storage and a server time equal to the device's, unless it starts the app
 * anew.
 */
import { HttpHeaders, HttpResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActivityRequest } from '#contract/study';
import { networkHealthInterceptor } from '#app/core/api/network-health-interceptor';
import { NEW_ID } from '#app/core/api/new-id';
import { ServerTime } from '#app/core/api/server-time';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import type { ActivityFields } from '#app/features/study/activity-record';
import { StudyService } from '#app/features/study/study-service';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { FinishedStudy } from './finished-study';

const MINUTE = 60_000;
const MORNING = Date.parse('2026-03-10T07:00:00+03:30');
/**
 * Shared by all tests of the file, so its calls are cleared before each.
 */
const toast = vi.fn();
let timer: ActivityTimerService;
let finished: FinishedStudy;
let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  toast.mockClear();
  // The clock is faked before the app starts, so that the services see the morning from their
  // creation on.
  vi.useFakeTimers({ now: MORNING });
  startApp();
  hearTime(0);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function startApp() {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([networkHealthInterceptor])),
      provideHttpClientTesting(),
      {
        provide: AuthSessionService,
        useValue: { user: () => ({ id: 'sara' }), isAuthenticated: () => true },
      },
      { provide: NotificationCenterService, useValue: { toast } },
    ],
  });
  timer = TestBed.inject(ActivityTimerService);
  http = TestBed.inject(HttpTestingController);
  finished = TestBed.inject(FinishedStudy);
  TestBed.runInInjectionContext(() => finished.watch());
  TestBed.tick();
}

/**
 * HTTP dates carry whole seconds. The instants used here have no fraction of a second, so nothing
 * is lost.
 */
const timeHeaders = (time: number) =>
  new HttpHeaders({ Date: new Date(time).toUTCString(), 'Cache-Control': 'no-store' });

/** The server tells that this device is so many minutes ahead of it. */
function hearTime(ahead: number) {
  const headers = timeHeaders(Date.now() - ahead * MINUTE);
  TestBed.inject(ServerTime).hear(new HttpResponse({ headers }), Date.now());
}

/** The form was left. */
function putAside(told: ActivityFields = { activityType: 'learning' }) {
  // Submitting leaves the block shown in the form. Showing nothing afterwards makes it one of
  // those put aside, which are sent without the form.
  timer.submitPending(told);
  timer.show();
}

function save() {
  timer.submitPending({ activityType: 'learning' });
  // Some tests let this request fail, and without an error handler RxJS would report that as an
  // unhandled error.
  finished.save().subscribe({ error: () => undefined });
}

function pass(minutes: number) {
  vi.advanceTimersByTime(minutes * MINUTE);
  TestBed.tick();
}

/** The server answers again after something was lost. */
async function comeBack() {
  // The minute gives the app time to ask for the version, which is its way to find out whether the
  // server is back. The later wait of zero lets pending promises and timers run, so that the next
  // study is on its way when this returns.
  await vi.advanceTimersByTimeAsync(MINUTE);
  http.expectOne(({ url }) => url.endsWith('/app/version')).flush({ success: true, data: {} });
  await vi.advanceTimersByTimeAsync(0);
}

/**
 * The break is skipped at once, so pomodoros in a row follow without a gap: 0 to 25, then 25 to
 * 50.
 */
function pomodoro() {
  timer.startPomodoro();
  pass(25);
  timer.sync();
  timer.skipPhase(); // the break
}

/** Start and end of what is on its way, in minutes after the morning. The server stores it, or answers otherwise. */
function answer(status = 200) {
  // Fails unless exactly one POST is open, so each call also checks that blocks are sent one after
  // another.
  const sent = http.expectOne({ method: 'POST' });
  const { startedAt, endedAt, notes, durationMinutes } = sent.request.body as ActivityRequest;
  const success = status === 200;
  // Status 0 stands for a lost connection: the app can't know whether the server stored the study.
  if (status === 0) sent.error(new ProgressEvent('error'));
  else sent.flush({ success, data: { id: '1', durationMinutes } }, { status, statusText: 'so' });
  return [...[startedAt, endedAt].map(time => (Date.parse(time) - MORNING) / MINUTE), notes];
}

test('a day of six pomodoros without any network is saved whole in the evening', async () => {
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  TestBed.inject(NetworkHealth).noticeLoss();
  const notes = ['حد', 'مشتق', 'انتگرال', 'آمار', 'هندسه', 'مثلثات'];
  for (const note of notes) {
    pomodoro();
    expect(timer.pendingMinutes()).toBe(25); // each is asked for on its own
    putAside({ activityType: 'test', notes: note });
    // With the 25 minutes of work each round takes 120, so block i starts at minute i * 120.
    pass(95);
  }
  pass(150); // the first one ended more than 14 hours ago
  // The six rounds and this wait make 870 minutes, and the first block ended at 25. Its 845
  // minutes of waiting exceed the 720 of KEPT_MS, but what the student has told of doesn't expire.
  expect(timer.dropExpired()).toBe(false);
  // Nothing was even tried while the device was offline.
  http.verify();

  network.mockReturnValue(true);
  dispatchEvent(new Event('online'));
  await comeBack();
  expect(notes.map(() => answer())).toEqual(notes.map((note, i) => [i * 120, i * 120 + 25, note]));
  expect(timer.asideBlocks()).toEqual([]);
  const text = expect.stringContaining('۲ ساعت و ۳۰ دقیقه') as string;
  // One message sums up all six blocks: 6 * 25 = 150 minutes, or 2 hours and 30 minutes.
  expect(toast).toHaveBeenCalledExactlyOnceWith(expect.any(String), text, 'success');
});

test('what is refused does not hold up the rest, and is offered again as it was told', async () => {
  pomodoro();
  putAside({ activityType: 'exam', notes: 'فصل سوم' });
  pomodoro();
  putAside();
  TestBed.tick();
  expect(answer(0)).toEqual([0, 25, 'فصل سوم']);
  http.verify(); // without an answer the rest waits, too
  await comeBack();
  // Unlike a lost answer, a refusal lets the next block go out at once.
  answer(422);
  expect(answer()).toEqual([25, 50, undefined]);

  // Showing the refused block brings it back into the form with its type and notes, and it no
  // longer counts as refused.
  timer.show([finished.refused()!.id]);
  expect(finished.refused()).toBeUndefined();
  expect(timer.pendingBlocks()).toMatchObject([
    { minutes: 25, told: { activityType: 'exam', notes: 'فصل سوم' } },
  ]);
});

test('what is refused is sent again once other study was changed', () => {
  pomodoro();
  putAside();
  TestBed.tick();
  answer(409);
  TestBed.tick();
  // After a conflict the block stays, but isn't sent again by itself.
  http.verify();
  TestBed.inject(StudyService).markChanged();
  TestBed.tick();
  expect(answer()).toEqual([0, 25, undefined]);
});

test('study is stored when it was, however wrong the clock is and whenever it is put right', () => {
  hearTime(3);
  pomodoro();
  save();
  // The device is 3 minutes ahead, so its 0 to 25 is -3 to 22 for the server.
  expect(answer()).toEqual([-3, 22, undefined]);
  pomodoro();
  vi.setSystemTime(Date.now() - 3 * MINUTE); // the student puts it right
  save();
  // Measured as 25 to 50 on the fast clock, this is 22 to 47 in true time. Setting the clock right
  // before saving must not shift it a second time.
  expect(answer()).toEqual([22, 47, undefined]);
});

test('an answer that was on its way while the device slept says nothing of the time', () => {
  TestBed.inject(StudyService).getTodayStats().subscribe();
  vi.setSystemTime(MORNING + 60 * MINUTE); // the uptime stands still
  const data = { todaySeconds: 0 };
  // This answer carries the time of an hour ago. If it were believed, the device would seem 60
  // minutes fast and the study below would be sent as 0 to 25 instead of 60 to 85.
  http.expectOne({ method: 'GET' }).flush({ success: true, data }, { headers: timeHeaders(MORNING) });
  pomodoro();
  save();
  const headers = timeHeaders(Date.now());
  http.expectOne(({ url }) => url.endsWith('/app/version')).flush({ success: true, data: {} }, { headers });
  expect(answer()).toEqual([60, 85, undefined]);
});

test('nothing is lost of what was studied before the server was heard, by a clock that is twelve hours fast', async () => {
  // Starts again without hearTime, so the blocks are measured while the server's time is unknown.
  TestBed.resetTestingModule();
  startApp();
  for (let session = 0; session < 3; session++) {
    pomodoro();
    putAside();
  }
  TestBed.tick();
  http.expectOne({ method: 'GET' }).error(new ProgressEvent('error'));
  hearTime(12 * 60);
  await comeBack();
  const earlier = -12 * 60;
  // Twelve hours are 720 minutes, so the first block is sent as -720 to -695. The correction must
  // not make it look expired either.
  expect([answer(0), timer.expiredNotice()]).toEqual([[earlier, earlier + 25, undefined], false]);
  await comeBack();
  // The first block is sent once more, as its answer was lost, and the other two follow it.
  for (const start of [0, 25, 50]) {
    expect(answer()).toEqual([earlier + start, earlier + start + 25, undefined]);
  }
});

test('the server is asked for its time after all that may take long, and right before study is sent', () => {
  TestBed.resetTestingModule();
  startApp();
  const version = (headers?: HttpHeaders) => {
    const asked = http.match(({ url, method }) => method === 'GET' && url.endsWith('/app/version'));
    // Several requests for the version may have gathered; the latest is answered. Without headers
    // the answer tells no time.
    asked.at(-1)!.flush({ success: true, data: {} }, headers && { headers });
  };
  pomodoro();
  save();
  version();
  answer(0);
  // The answer to the POST was lost, so dropping the block also has to remove it from the server.
  timer.drop();
  TestBed.tick();
  http.expectOne({ method: 'DELETE' }).error(new ProgressEvent('error'));
  pomodoro();
  save();
  // The removal that failed before goes out ahead of the new study, and the device sleeps while it
  // is open.
  const removal = http.expectOne({ method: 'DELETE' });
  vi.setSystemTime(Date.now() + 60 * MINUTE); // the device sleeps
  removal.flush({ success: true });
  version(timeHeaders(Date.now() - 5 * MINUTE));
  // The second pomodoro ran from 25 to 50 on a device that is 5 minutes fast. The hour of sleep
  // came after it and leaves its times alone.
  expect(answer()).toEqual([20, 45, undefined]);
});

test('what is not wanted after a lost answer goes from the server, too, once that is reached', async () => {
  pomodoro();
  save();
  const sent = http.expectOne({ method: 'POST' });
  sent.error(new ProgressEvent('error'));
  timer.drop();
  TestBed.tick();
  // A status of 200 with a foreign page as its body doesn't count as a removal, so the DELETE is
  // sent again below.
  http.expectOne({ method: 'DELETE' }).flush('<html>sign in to this network</html>');
  await comeBack();
  const removal = http.expectOne({ method: 'DELETE' });
  // The id was chosen on the device and went along with the POST, so the study can be removed
  // though no answer ever named it.
  expect(removal.request.url.split('/').at(-1)).toBe(sent.request.context.get(NEW_ID));
  removal.flush({ success: true });
  expect(timer.unwanted()).toEqual([]);
});

test('what is put aside while an earlier block is being refused is sent, too', () => {
  pomodoro();
  putAside({ activityType: 'exam' });
  pomodoro();
  putAside();
  TestBed.tick();
  // The first request went out during the second pomodoro, before the other block was put aside.
  // The first block is sent and refused twice before the second gets its turn.
  for (let times = 0; times < 2; times++) expect(answer(422)).toEqual([0, 25, undefined]);
  expect(answer()).toEqual([25, 50, undefined]);
});

test.each([
  ['saving it', 'POST', () => timer.show()],
  ['taking it back', 'DELETE', () => timer.drop()],
])('is sent again with growing pauses while %s fails', async (_, method, leave) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5); // each pause as long as it is on average
  pomodoro();
  save();
  http.expectOne({ method: 'POST' }).error(new ProgressEvent('error'));
  // Leaving the form hands the block to the sending in the background, while dropping it calls for
  // its removal.
  leave();
  TestBed.tick();
  let times = 0;
  // Goes on second by second, so that whatever was asked is answered within a second and the
  // pauses between tries are the app's own.
  for (let second = 0; second < 300; second++) {
    for (const asked of http.match(() => true)) {
      const isStudy = asked.request.method === method;
      if (isStudy) times++;
      asked.flush({ success: !isStudy, data: {} }, { status: isStudy ? 500 : 200, statusText: 'so' });
    }
    await vi.advanceTimersByTimeAsync(1000);
  }
  // The POST that was lost before the loop isn't counted. Trying again every second would give
  // about 300.
  expect(times).toBe(8);
});
