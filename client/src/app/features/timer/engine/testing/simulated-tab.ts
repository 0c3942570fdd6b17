import {
  HttpBackend,
  HttpErrorResponse,
  HttpHeaders,
  type HttpRequest,
  HttpResponse,
  provideHttpClient,
  withInterceptors,
} from '@angular/common/http';
import { inject, runInInjectionContext, signal } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { Router } from '@angular/router';
import { Observable } from 'rxjs';
import { interceptors } from '#app/core/api/interceptors';
import { ServerTime } from '#app/core/api/server-time';
import { AppConfigService } from '#app/core/config/app-config-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { CurrentSession } from '#app/core/session/current-session';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { SoundService } from '#app/features/sounds/sound-service';
import { FinishedStudy } from '../../saving/finished-study';
import { ActivityTimerService } from '../activity-timer-service';
import type { Clocked, SimulatedTime } from './simulated-time';
import type { TestDevice } from './test-device';

/** With status 0 there is no answer. */
export interface Reply {
  /**
   * Any status but 0 and 200 reaches the app with the same error body, so 409 and 500 differ by
   * status alone.
   */
  status: number;
  data?: unknown;
}
export type Answer = (request: HttpRequest<unknown>, userId: string) => Promise<Reply>;

/** The app in one tab, as far as it measures study and saves it. */
export async function openTab(
  time: SimulatedTime,
  on: Clocked & { device: TestDevice; student: string },
  answer: Answer,
) {
  // Shared by the app's session and the backend below, so `signIn` changes both at once.
  const user = signal<{ id: string } | null>({ id: on.student });
  const handle = (request: HttpRequest<unknown>) =>
    new Observable(observer =>
      time.request(on, async () => {
        // Checked only before the answer: a request given up later is still carried out, and just
        // its reply is lost.
        if (observer.closed) return () => undefined; // it was called off in time
        // Taken before `answer`, which may move `time.now` on: after an hour's sleep there, the
        // reply carries a Date one hour old.
        const date = new Date(time.now).toUTCString();
        const headers = new HttpHeaders({ Date: date, 'Cache-Control': 'no-store' });
        // The user is read when the request's turn comes, so one queued before `signIn` is
        // answered for the new student.
        const { status, data } = await answer(request, user()!.id);
        const { url } = request;
        // Delivery is returned as a function because `time.request` switches to this device's
        // clock before calling it.
        if (!status) return () => observer.error(new HttpErrorResponse({ status, url }));
        if (status !== 200) {
          const error = { success: false, errorCode: 'Study.Overlap' };
          return () => observer.error(new HttpErrorResponse({ status, url, headers, error }));
        }
        return () => {
          observer.next(new HttpResponse({ status, url, headers, body: { success: true, data } }));
          observer.complete();
        };
      }),
    );
  const session = {
    user,
    isAuthenticated: () => true,
    needsRefresh: () => false,
    getAccessToken: () => null,
  };
  const app = await createApplication({
    providers: [
      provideHttpClient(withInterceptors(interceptors)),
      { provide: HttpBackend, useValue: { handle } },
      { provide: AuthSessionService, useValue: session },
      {
        provide: ActivityTimerService,
        // The factory is called without arguments, so the default runs `inject` in the injection
        // context.
        useFactory: (serverTime = inject(ServerTime)) =>
          on.device.openTab(on.student, () => serverTime.aheadMs()),
      },
      { provide: NotificationCenterService, useValue: { toast: () => undefined } },
      { provide: AnalyticsService, useValue: { track: () => undefined, upgrade: () => undefined } },
      { provide: SoundService, useValue: { prepare: () => undefined, play: () => undefined } },
      { provide: AppConfigService, useValue: {} },
      { provide: Router, useValue: {} },
    ],
  });
  const { injector } = app;
  const finished = injector.get(FinishedStudy);
  runInInjectionContext(injector, () => finished.watch());
  void injector.get(NetworkHealth).check(); // any answer tells the server's time
  return {
    timer: injector.get(ActivityTimerService),
    finished,
    signIn(student: string) {
      injector.get(CurrentSession).replace();
      void injector.get(SignOutHooks).run();
      user.set(null);
      // Lets effects run while the user is null. Without it they would go straight from one
      // student to the next.
      app.tick(); // nobody is signed in for a while
      user.set({ id: student });
    },
    close: () => app.destroy(),
  };
}

export type Tab = Awaited<ReturnType<typeof openTab>>;
