/*
 * Runs the sign-off of WebPush against a stubbed navigator and Angular's HTTP test backend. The
 * fake service worker has no ready promise and SwPush's subscription is NEVER, so the code has to
 * find the subscription through getRegistration.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { SwPush } from '@angular/service-worker';
import { NEVER } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { WebPush } from './web-push';

// The stub is an own, configurable property of navigator, so deleting it uncovers whatever the
// environment had.
afterEach(() => Reflect.deleteProperty(navigator, 'serviceWorker'));

it('signs the device off on a page that no service worker controls', async () => {
  const subscription = { endpoint: 'https://push.example/device', unsubscribe: vi.fn(async () => true) };
  const registration = { pushManager: { getSubscription: async () => subscription } };
  const serviceWorker = { getRegistration: async () => registration };
  Object.defineProperty(navigator, 'serviceWorker', { value: serviceWorker, configurable: true });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      { provide: SwPush, useValue: { isEnabled: true, subscription: NEVER } },
    ],
  });

  const signedOff = TestBed.inject(WebPush).tearDown();
  const http = TestBed.inject(HttpTestingController);
  // tearDown first awaits the registration and the subscription, so the request is not there yet
  // when it returns its promise.
  const removal = await vi.waitFor(() => http.expectOne(({ method }) => method === 'DELETE'));
  expect(removal.request.body).toEqual({ transport: 'webpush', token: subscription.endpoint });
  // tearDown settles only after this answer; awaiting it earlier would hang the test.
  removal.flush({ success: true });
  await signedOff;
  expect(subscription.unsubscribe).toHaveBeenCalled();
});
