/*
 * Takes an invite from lookup to redemption against a scripted server. Each `start` stands for a
 * page load: the service is new and only `localStorage` carries over, which is why it is emptied
 * before each test.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, type Observable } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import { PendingInviteService } from './pending-invite-service';

const KEY = 'ketavo.pendingInvite';
/**
 * `since` is more than the service needs: it is still there in the answer, but gone after a
 * reload, which reads back two fields only.
 */
const invite = { code: 'SARA12', inviterFirstName: 'سارا', since: 2026 };

function start() {
  // A test may call this twice, and a module that has been used can't be configured again without
  // a reset.
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  return TestBed.inject(PendingInviteService);
}

/** Null: the server is not reached. */
async function answer<T>(asking: Observable<T>, path: string, data: object | null): Promise<[T, unknown]> {
  // Subscribes first, as the request must be waiting before `expectOne` looks for it.
  const result = firstValueFrom(asking);
  const asked = TestBed.inject(HttpTestingController).expectOne(({ url }) => url.endsWith(path));
  if (data) asked.flush({ success: true, data });
  else asked.error(new ProgressEvent('error'));
  return [await result, asked.request.body];
}

beforeEach(() => localStorage.clear());

test('remembers over a reload who invited a visitor, and redeems that once', async () => {
  expect((await answer(start().resolve('SARA12'), '/referral/code/SARA12', invite))[0]).toEqual(invite);
  const later = start();
  expect(later.invite()).toEqual({ code: 'SARA12', inviterFirstName: 'سارا' });

  // A failed request uses the invite up as well: the next call gives false without asking, and a
  // reload finds nothing stored.
  const [isRedeemed, sent] = await answer(later.redeemIfPending(), '/referral/redeem', null);
  expect([isRedeemed, sent]).toEqual([false, { code: 'SARA12', channel: 1, deviceFingerprint: null }]);
  expect(await firstValueFrom(later.redeemIfPending())).toBe(false);
  expect(start().invite()).toBeNull();
});

test.each(['{"code":"SARA12"}', '{"code":1,"inviterFirstName":"سارا"}', 'null', '{'])(
  'ignores the stored %s',
  stored => {
    // Written before the service is made, which reads the storage just once.
    localStorage.setItem(KEY, stored);
    expect(start().invite()).toBeNull();
  },
);

test('takes no invite from a failure', async () => {
  const service = start();
  expect((await answer(service.resolve('SARA12'), '/referral/code/SARA12', null))[0]).toBeNull();
  expect(service.invite()).toBeNull();
});
