import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { vi } from 'vitest';
import type { SessionPayload, UserRecord } from '#contract/identity';
import { AnalyticsService } from '../../tracking/analytics-service';
import { interceptors } from '../../api/interceptors';
import { environment } from '../../environment';
import type { ScriptedPhone } from '../../phone/testing/scripted-phone';
import { AuthSessionService } from '../auth-session-service';
import { RELOAD_PAGE } from '../reload-page';

export const sara: UserRecord = {
  id: 'sara',
  firstName: 'سارا',
  lastName: 'کریمی',
  fullName: 'سارا کریمی',
  handle: null,
  avatarPreset: null,
  role: 0,
  status: 1,
  phone: '09121234567',
  createdAt: '2026-01-01T00:00:00Z',
};
export const reza: UserRecord = { ...sara, id: 'reza' };

export const success = (data: unknown = null) => ({ success: true, data });
export const sessionOf = (user: UserRecord, accessToken = `token of ${user.id}`): SessionPayload => ({
  accessToken,
  user,
});

/** The app's session and requests, as after a page load; what the browser keeps is there from before. */
export function startApp(phone?: ScriptedPhone) {
  TestBed.resetTestingModule();
  const analytics = { track: vi.fn(), clearIdentity: vi.fn(), upgrade: vi.fn(), setTag: vi.fn() };
  const reload = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      provideHttpClient(withInterceptors(interceptors)),
      provideHttpClientTesting(),
      { provide: AnalyticsService, useValue: analytics },
      { provide: RELOAD_PAGE, useValue: reload },
      phone ? [phone.provider] : [],
    ],
  });
  const server = TestBed.inject(HttpTestingController);
  const at = (path: string) => environment.apiUrl + path;

  /** Waits for the request, so that what leads to it may take its time. */
  const next = (path: string) => vi.waitFor(() => server.expectOne(at(path)), { interval: 1 });
  const app = {
    session: TestBed.inject(AuthSessionService),
    router: TestBed.inject(Router),
    http: TestBed.inject(HttpClient),
    ...analytics,
    reload,
    at,
    next,
    match: (url: string) => server.match(url),
    /** How many such requests wait for an answer, which they don't get any more. */
    asked: (path: string) => server.match(request => request.url === at(path)).length,
    answer: async (path: string, data?: unknown) => (await next(path)).flush(success(data)),
    refuse: async (path: string, status: number, errorCode?: string) =>
      (await next(path)).flush({ success: false, errorCode }, { status, statusText: 'refused' }),
    fail: async (path: string) => (await next(path)).error(new ProgressEvent('error')),
    /** Starts with somebody signed in, by the cookie or the phone's token. */
    begin: async (user = sara) => {
      const ready = app.session.initialize();
      await app.answer('/identity/refresh', sessionOf(user));
      await ready;
    },
  };
  return app;
}

/** Lets everything happen that only waits for its turn. */
export const pause = (milliseconds = 5) => new Promise(resolve => setTimeout(resolve, milliseconds));
