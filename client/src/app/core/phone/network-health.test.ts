/*
 * Checks when the server is asked again after a loss and who is told once it answers. Fake timers
 * drive the pauses, and the testing backend holds each request until the test answers it, with the
 * real interceptor in between. Every test begins just after a loss, because the setup reports one,
 * so the first question is due after 2 seconds.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { networkHealthInterceptor } from '../api/network-health-interceptor';
import { environment } from '../environment';
import { revalidation } from '../revalidation';
import { NetworkHealth } from './network-health';

let http: HttpTestingController;
const isBack = vi.fn<() => void>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0.5); // each pause as long as it is on average
  TestBed.configureTestingModule({
    providers: [provideHttpClient(withInterceptors([networkHealthInterceptor])), provideHttpClientTesting()],
  });
  http = TestBed.inject(HttpTestingController);
  const network = TestBed.inject(NetworkHealth);
  isBack.mockClear();
  network.back.subscribe(isBack);
  network.noticeLoss();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** After so many seconds the server is asked, and not before. */
async function askedAfter(seconds: number) {
  // Stops 1 ms short of the pause, finds no request, then goes 1 ms past it and expects exactly
  // one. For 2 seconds that means looking at 1999 and 2001 ms.
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  http.expectNone(() => true);
  await vi.advanceTimersByTimeAsync(2);
  return http.expectOne(({ url }) => url.endsWith('/app/version'));
}
const lost = { status: 504, statusText: 'Gateway timeout' };

it('asks the server after a loss, with growing pauses, until it answers', async () => {
  (await askedAfter(2)).error(new ProgressEvent('error'));
  // A gateway's 504 is a reply, yet it counts as a loss here: nobody is told and the pause grows
  // from 5 to 10 seconds.
  (await askedAfter(5)).flush('', lost);
  expect(isBack).not.toHaveBeenCalled();
  (await askedAfter(10)).flush({ success: true, data: {} });
  // Ten minutes show that the asking has stopped. They also outlast the 30 seconds of the same
  // trouble, so the next loss starts again at 2 seconds.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(isBack).toHaveBeenCalledOnce();
  http.verify();

  TestBed.inject(NetworkHealth).noticeLoss();
  await askedAfter(2);
});

it('what is lost again right after an answer makes the pauses no shorter', async () => {
  (await askedAfter(2)).flush({ success: true, data: {} });
  // Lets the answer's promises run first, so that the time of calm is set before the next loss is
  // noticed.
  await vi.advanceTimersByTimeAsync(0);
  TestBed.inject(NetworkHealth).noticeLoss();
  await askedAfter(5);
});

it('leaves the server alone while nobody looks', async () => {
  const hidden = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await vi.advanceTimersByTimeAsync(600_000);
  http.verify();
  hidden.mockReturnValue('visible');
  // The check that fell due while the page was hidden is made as soon as it is seen, without a new
  // pause.
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(1);
  http.expectOne(({ url }) => url.endsWith('/app/version'));
});

// The pair counts the calls to revalidation's subscriber and to back's, in that order. A POST with
// 500 gives [1, 1]: one at once, one when the check is answered.
it.each([
  ['POST', 500, [1, 1], 'which may be done'],
  ['PUT', 429, [0, 1], 'which came too early'],
  ['POST', 409, [0, 0], 'which was refused'],
  ['GET', 500, [0, 0], 'which changes nothing'],
])('after a %s that failed with %i others load at once and later %j times, %s', async (...given) => {
  const [method, status, times] = given;
  const isOld = vi.fn<() => void>();
  const watching = revalidation.subscribe(isOld);
  (await askedAfter(2)).flush({ success: true, data: {} });
  // Gets past the calm period, so that a new loss would again be followed by a check after 2
  // seconds. The calls counted so far are then cleared.
  await vi.advanceTimersByTimeAsync(600_000);
  isBack.mockClear();
  TestBed.inject(HttpClient)
    .request(method, `${environment.apiUrl}/knowledge/notes`)
    .subscribe({ error: () => undefined });
  const refusal = { success: false, errorCode: 'System.Unexpected' };
  http.expectOne(({ url }) => url.endsWith('/notes')).flush(refusal, { status, statusText: 'so' });
  await vi.advanceTimersByTimeAsync(2001);
  // match accepts that there is no check at all, as after the 409 or the GET, where expectOne
  // would fail.
  for (const check of http.match(() => true)) check.flush({ success: true, data: {} });
  await vi.advanceTimersByTimeAsync(0);
  expect([isOld, isBack].map(({ mock }) => mock.calls.length)).toEqual(times);
  // revalidation belongs to its module, not to the test bed, so this subscriber would otherwise
  // live on into the next case.
  watching.unsubscribe();
});
