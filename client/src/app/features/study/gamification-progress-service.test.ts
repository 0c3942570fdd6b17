/*
 * Runs the progress service against a faked HTTP backend, so each test decides when a request is
 * answered and in which order. The tests follow the sharing of one pending request, what a failure
 * or a sign-out leaves behind, and the dropping of answers that have become too old.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { GamificationProgressService } from './gamification-progress-service';
import { StudyService } from './study-service';

let http: HttpTestingController;
let service: GamificationProgressService;
/**
 * `expectOne` throws unless exactly one GET is open, so each call also checks that no second
 * request went out.
 */
const answer = (totalXp: number) =>
  http.expectOne({ method: 'GET' }).flush({ success: true, data: { totalXp } });

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  http = TestBed.inject(HttpTestingController);
  service = TestBed.inject(GamificationProgressService);
});

test('asks once for all who want the record, and again only when told to', () => {
  const received = vi.fn();
  // Both calls get the same pending request: `force` passes over a stored record, not over a
  // question already on its way.
  service.load().subscribe(received);
  service.load(true).subscribe(received);
  answer(100);
  expect(received).toHaveBeenCalledTimes(2);
  expect(received).toHaveBeenLastCalledWith({ totalXp: 100 });

  // With 100 stored, a plain `load()` gives null at once and sends nothing.
  service.load().subscribe(received);
  expect(received).toHaveBeenLastCalledWith(null);
  service.load(true).subscribe();
  answer(160);
  expect(service.progress()?.totalXp).toBe(160);
});

test('keeps the record over a failure, and drops it with the session', () => {
  service.load().subscribe();
  answer(100);
  service.load(true).subscribe();
  http.expectOne({ method: 'GET' }).error(new ProgressEvent('error'));
  expect([service.progress()?.totalXp, service.loaded()]).toEqual([100, true]);

  // This request is still open at sign-out. The epoch has moved on when its 100 arrives, so
  // neither signal changes, and only the request made afterwards counts.
  service.load(true).subscribe();
  void TestBed.inject(SignOutHooks).run();
  service.load().subscribe();
  const [late, own] = http.match({ method: 'GET' });
  late!.flush({ success: true, data: { totalXp: 100 } });
  expect([service.progress(), service.loaded()]).toEqual([null, false]);
  own!.flush({ success: true, data: { totalXp: 5 } });
  expect(service.progress()?.totalXp).toBe(5);
});

test('is asked for anew whenever it may be old, also when an older answer is still on its way', async () => {
  const logSomething = () => {
    TestBed.inject(StudyService).markChanged();
    // The change count reaches the service through `toObservable`, which emits from an effect, so
    // a tick has to run it.
    TestBed.tick();
  };
  logSomething();
  expect(http.match({ method: 'GET' })).toHaveLength(0); // as long as nobody shows it

  service.load().subscribe();
  logSomething();
  const [old, fresh] = http.match({ method: 'GET' });
  fresh!.flush({ success: true, data: { totalXp: 125 } });
  // The older answer comes last on purpose: 100 must not replace 125.
  if (!old!.cancelled) old!.flush({ success: true, data: { totalXp: 100 } });
  expect(service.progress()?.totalXp).toBe(125);

  window.dispatchEvent(new Event('focus'));
  // Tries again until the GET is there, since `answer` throws as long as none is open.
  await vi.waitFor(() => answer(150), { interval: 5 });
  expect(service.progress()?.totalXp).toBe(150);
});
