/*
 * Checks which answer `AppConfigService` ends up holding when requests overlap, fail or hang. Each
 * test gets its own service and a fake backend, which answers only when the test flushes a
 * request. `load` and `refresh` send at once without a subscriber, so most calls here ignore what
 * they return and read the signals instead.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { environment } from '../environment';
import { AppConfigService } from './app-config-service';
import { defaultConfig } from './default-config';

const address = `${environment.apiUrl}/app/config`;
const inMaintenance = { ...defaultConfig, maintenance: { enabled: true, message: 'تا ساعت ده' } };
let server: HttpTestingController;
let service: AppConfigService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  server = TestBed.inject(HttpTestingController);
  service = TestBed.inject(AppConfigService);
});

test('joins questions that overlap, and asks anew once answered, also when nobody waited', () => {
  // The asker leaves at once, but the request runs on and `running` stays set, so the next `load`
  // joins it and `expectOne` finds a single request.
  service.load().subscribe().unsubscribe();
  service.load();
  server.expectOne(address).flush({ success: true, data: inMaintenance });
  expect(service.maintenance()).toEqual(inMaintenance.maintenance);

  service.load();
  // An envelope with `success: false` counts as a failure even with data in it, so the defaults
  // are set.
  server.expectOne(address).flush({ success: false, data: inMaintenance });
  expect(service.config()).toBe(defaultConfig);
});

test('the answer that arrives last wins', () => {
  service.load();
  // `refresh` clears `running`, so a second request goes out while the first is still open.
  service.refresh();
  const [first, second] = server.match(address);
  second!.flush({ success: true, data: defaultConfig });
  first!.flush({ success: true, data: inMaintenance });
  expect(service.maintenance().enabled).toBe(true);
});

test('a refusal because of maintenance is the answer; without any answer all is well', () => {
  service.markMaintenance('تا ساعت ده');
  service.load();
  // The refusal brings no message, so the one that `markMaintenance` has set is kept.
  const refusal = { success: false, errorCode: 'System.Maintenance' };
  server.expectOne(address).flush(refusal, { status: 503, statusText: '' });
  expect(service.maintenance()).toEqual({ enabled: true, message: 'تا ساعت ده' });

  service.load();
  // A broken line has no status 503, so it ends the maintenance shown before.
  server.expectOne(address).error(new ProgressEvent('error'));
  expect(service.maintenance().enabled).toBe(false);
});

test('a line on which nothing comes through holds nobody up for long', () => {
  // Must come before `load`, which starts the timer of its timeout at once.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const hear = vi.fn();
  service.load().subscribe(hear);
  vi.advanceTimersByTime(6000);
  expect(hear).toHaveBeenCalledWith(defaultConfig);
});
