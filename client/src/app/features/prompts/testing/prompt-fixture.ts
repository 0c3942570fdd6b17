/*
 * Sets up a test module in which the services around the prompts are replaced by plain objects
 * with signals. `startRun` returns those same signals along with the recorded toasts and events,
 * so a test changes the student's situation and then reads what came of it. Call it before
 * injecting the service under test, since it resets the module. `phoneFrom` makes the scripted
 * phone that can be passed to it.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { vi } from 'vitest';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { ScriptedPhone } from '#app/core/phone/testing/scripted-phone';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { ActiveRoomSession } from '../../rooms/session/active-room-session';
import { GamificationProgressService } from '../../study/gamification-progress-service';
import { StudyService } from '../../study/study-service';
import { ActivityTimerService } from '../../timer/engine/activity-timer-service';
import { VoiceCallState } from '../../voice/voice-call-state';

/** One run of the app by a signed-in student, on the web or a phone, as far as the prompts look at it. */
export function startRun({ phone, providers = [] }: { phone?: ScriptedPhone; providers?: object[] } = {}) {
  // One object stands in for the session, progress, study and other services, so a change to a
  // signal here is seen by whichever of them reads it.
  const student = {
    isAuthenticated: signal(true),
    user: signal({ id: 'sara' }),
    progress: signal<object | null>({ streak: 4, totalStudyMinutes: 90 }),
    timerActive: signal(false),
    todaySeconds: signal<number | null>(0),
    sessionEnded: signal(0),
    lastSessionSeconds: signal(1500),
    toast: signal<object | null>(null),
  };
  const toasts: string[] = [];
  const events: [name: string, tags?: object][] = [];
  const notifications = {
    incoming: student.toast,
    panelOpen: () => false,
    toast: (title: string, text: string) => toasts.push(`${title}: ${text}`),
    load: vi.fn(),
    connect: vi.fn(),
    disconnect: vi.fn(),
  };
  // The reset drops the services of an earlier run, so a second call in one test acts like a new
  // start of the app. The caller's `providers` come last and so win over those above.
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      phone?.provider ?? [],
      { provide: AuthSessionService, useValue: student },
      { provide: UserSettingsService, useValue: { dailyGoalMinutes: signal(60) } },
      { provide: GamificationProgressService, useValue: student },
      { provide: StudyService, useValue: student },
      { provide: ActivityTimerService, useValue: { active: student.timerActive } },
      { provide: ActiveRoomSession, useValue: { isActive: () => false } },
      { provide: VoiceCallState, useValue: { live: () => false } },
      { provide: NotificationCenterService, useValue: notifications },
      { provide: AnalyticsService, useValue: { track: (...event: [string, object]) => events.push(event) } },
      ...providers,
    ],
  });
  return {
    ...student,
    toasts,
    events,
    // The wildcard route accepts any address, so a navigation ends properly without real screens.
    goTo: (address: string) => TestBed.inject(Router).navigateByUrl(address),
    // Counts up instead of setting a flag, so that each ended session is a change of the signal.
    endSession: () => student.sessionEnded.update(count => count + 1),
    /** Seconds of the run go by. */
    async pass(seconds: number) {
      // Runs pending effects first, so that timers they start are covered by the time that passes.
      // The second tick handles what changed meanwhile.
      TestBed.tick();
      await vi.advanceTimersByTimeAsync(seconds * 1000);
      TestBed.tick();
    },
  };
}

/** The phone app, as this store has installed it. */
export function phoneFrom(channel: string | null, plugin: Record<string, () => Promise<unknown>> = {}) {
  // The caller's `plugin` is spread last, so it can add methods to `StoreRating` or replace
  // `installChannel`.
  return new ScriptedPhone('android', {
    StoreRating: { installChannel: async () => ({ channel }), ...plugin },
    KetavoWidget: { status: async () => ({ placed: 0 }), requestPin: async () => ({ requested: true }) },
  });
}
