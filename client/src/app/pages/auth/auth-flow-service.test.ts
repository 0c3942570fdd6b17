/*
 * Checks where the sign-in flow leads and what it carries along, using the real flow service and
 * router with answers supplied by the test. Most cases sign in at a given address, call finish and
 * compare the address reached.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { UserRecord } from '#contract/identity';
import { PendingInviteService } from '#app/core/invites/pending-invite-service';
import { sara, sessionOf, startApp } from '#app/core/session/testing/session-fixture';
import { AuthFlowService } from './auth-flow-service';

/**
 * Navigation comes first because the flow reads the return address from the router's current URL.
 */
async function signInAt(address: string, user: Partial<UserRecord> = {}) {
  const app = startApp();
  await app.router.navigateByUrl(address);
  const flow = TestBed.inject(AuthFlowService);
  flow.phone.set(sara.phone);
  // The promise subscribes at once, so the request is under way when the answer below is given.
  // Awaiting it here would block before that answer.
  const signedIn = new Promise(resolve => app.session.login(sara.phone, 'ketavo1405').subscribe(resolve));
  await app.answer('/identity/login', sessionOf({ ...sara, ...user }));
  await signedIn;
  return { ...app, flow };
}

it.each([
  ['/auth/otp?returnUrl=%2Fcalendar&step=code', { grade: '', field: null }, '/setup?returnUrl=%2Fcalendar'],
  ['/auth/otp?step=code', {}, '/setup'],
  ['/auth/otp?returnUrl=%2Fcalendar', { grade: 'دهم' }, '/calendar'],
  ['/auth/otp?returnUrl=%2Fcalendar', { field: 'تجربی' }, '/calendar'],
  ['/auth/otp', { grade: 'دهم' }, '/home'],
  ['/auth/otp?returnUrl=%2F%2Fevil.example', { grade: 'دهم' }, '/home'],
  ['/auth/otp?returnUrl=%2Fauth%2Flogin', { grade: 'دهم' }, '/home'],
  ['/auth/otp?returnUrl=%2Fcalendar&returnUrl=%2Frooms', { grade: 'دهم' }, '/home'],
])('after a code at %s a student with %o goes to %s', async (address, user, target) => {
  // Setup is offered when both grade and field are empty; either one is enough to skip it. An
  // unusable or repeated return address ends at /home.
  const { flow, router } = await signInAt(address, user);
  await flow.finish({ offerSetup: true });
  expect(router.url).toBe(target);
  expect(flow.phone()).toBe('');
});

it('offers no setup to those who sign in otherwise', async () => {
  // This user has neither grade nor field, so it is offerSetup alone that keeps setup away.
  const { flow, router } = await signInAt('/auth/login?returnUrl=%2Frooms');
  await flow.finish({ offerSetup: false });
  expect(router.url).toBe('/rooms');
});

it('hands a number over to the code page, and only the way on with it', async () => {
  const { router } = startApp();
  const flow = TestBed.inject(AuthFlowService);
  await router.navigateByUrl('/auth/login?reason=expired&returnUrl=%2Frooms');
  await flow.handOffToCodeStep('09121234567');
  // `reason` is dropped on the way; the return address is the one parameter carried over.
  expect(router.url).toBe('/auth/otp?returnUrl=%2Frooms');
  expect(flow.phone()).toBe('09121234567');
  // Reading the request to send a code also clears it, so a second read gives false.
  expect([flow.takeSendOnArrival(), flow.takeSendOnArrival()]).toEqual([true, false]);
});

it('leaves without waiting for the invite to be redeemed', async () => {
  const { flow, router } = await signInAt('/auth/otp');
  // Never emits, so finish would hang here if it waited for the invite.
  const answers = new Subject<boolean>();
  vi.spyOn(TestBed.inject(PendingInviteService), 'redeemIfPending').mockReturnValue(answers);
  await flow.finish({ offerSetup: false });
  expect(router.url).toBe('/home');
  // Still subscribed after leaving: the redemption was started and goes on.
  expect(answers.observed).toBe(true);
});
