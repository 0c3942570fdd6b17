import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { PendingInviteService } from './pending-invite-service';
import { REFERRALS } from './referrals';

const KEY = 'ketavo.pendingInvite';
const invite = { code: 'SARA12', inviterFirstName: 'سارا', since: 2026 };
const inviter = vi.fn();
const redeem = vi.fn();

function start() {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [{ provide: REFERRALS, useValue: { inviter, redeem } }] });
  return TestBed.inject(PendingInviteService);
}

beforeEach(() => {
  localStorage.clear();
  inviter.mockReturnValue(of(invite));
  redeem.mockReset();
});

test('remembers over a reload who invited a visitor, and redeems that once', async () => {
  expect(await firstValueFrom(start().resolve('SARA12'))).toEqual(invite);
  const later = start();
  expect(later.invite()).toEqual({ code: 'SARA12', inviterFirstName: 'سارا' });

  redeem.mockReturnValue(throwError(() => new Error('offline')));
  expect(await firstValueFrom(later.redeemIfPending())).toBe(false);
  expect(redeem).toHaveBeenCalledWith('SARA12', 'Link');
  expect(await firstValueFrom(later.redeemIfPending())).toBe(false);
  expect(redeem).toHaveBeenCalledTimes(1);
  expect(start().invite()).toBeNull();
});

test.each(['{"code":"SARA12"}', '{"code":1,"inviterFirstName":"سارا"}', 'null', '{'])(
  'ignores the stored %s',
  stored => {
    localStorage.setItem(KEY, stored);
    expect(start().invite()).toBeNull();
  },
);

test('takes no invite from a failure', async () => {
  const service = start();
  inviter.mockReturnValue(throwError(() => new Error('offline')));
  expect(await firstValueFrom(service.resolve('SARA12'))).toBeNull();
  expect(service.invite()).toBeNull();
});
