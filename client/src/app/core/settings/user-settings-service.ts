import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, of, tap, type Observable } from 'rxjs';
import type { AppEndpoints, ServerVersion } from '#contract/app';
import { studyPreferenceLimits } from '#contract/rules/study-preferences';
import type {
  NotificationPreferences,
  SettingsEndpoints,
  StudyPreferences,
  UserSettings,
} from '#contract/settings';
import { serverApi } from '../api/server-api';
import { whenLineIsBack } from '../phone/when-line-is-back';
import { SignOutHooks } from '../session/sign-out-hooks';

export const DEFAULT_DAILY_GOAL = studyPreferenceLimits.dailyGoalMinutes.usual;

/** The user's settings on the server. The study preferences are kept, as many screens count with the goal. */
@Injectable({ providedIn: 'root' })
export class UserSettingsService {
  private readonly ask = serverApi<SettingsEndpoints & AppEndpoints>();
  private readonly _study = signal<StudyPreferences | null>(null);
  readonly study = this._study.asReadonly();
  readonly dailyGoalMinutes = computed(() => this.study()?.dailyGoalMinutes ?? DEFAULT_DAILY_GOAL);

  private asked = false;
  private wasLost = false;
  private requests = 0;
  /** The newest save that was answered: the answers to older ones are too late. */
  private saved = 0;
  /** What was asked before this may not know of that save. */
  private current = 0;

  constructor() {
    whenLineIsBack(() => this.wasLost && this.ensureStudyPrefs());
    inject(SignOutHooks).register(() => {
      this._study.set(null);
      this.asked = this.wasLost = false;
      this.saved = this.current = ++this.requests;
    });
  }

  getSettings(): Observable<UserSettings> {
    const request = ++this.requests;
    return this.ask('GET /identity/settings').pipe(
      tap(({ study }) => request > this.current && this._study.set(study)),
    );
  }

  /** Loads the study preferences, unless they are there or on their way. */
  ensureStudyPrefs() {
    if (this.study() || this.asked) return;
    this.asked = true;
    this.wasLost = false;
    const request = this.requests + 1;
    this.getSettings().subscribe({
      error: () => {
        if (request <= this.current) return;
        this.asked = false;
        this.wasLost = true;
      },
    });
  }

  /** Only what differs from `before` changes; likewise below. */
  updateNotifications(
    body: NotificationPreferences,
    before: NotificationPreferences,
  ): Observable<NotificationPreferences> {
    return this.ask('PUT /identity/preferences/notifications', { body, before });
  }

  updateStudy(body: StudyPreferences, before?: StudyPreferences): Observable<StudyPreferences> {
    const request = ++this.requests;
    return this.ask('PUT /identity/preferences/study', { body, before }).pipe(
      tap(saved => {
        if (request < this.saved) return;
        this.saved = request;
        this.current = ++this.requests;
        this._study.set(saved ?? body);
      }),
    );
  }

  getServerVersion(): Observable<ServerVersion | null> {
    return this.ask('GET /app/version').pipe(catchError(() => of(null)));
  }
}
