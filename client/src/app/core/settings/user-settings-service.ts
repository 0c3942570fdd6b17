import { HttpClient } from '@angular/common/http';
import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, map, of, tap, type Observable } from 'rxjs';
import type { ServerVersion } from '#contract/app';
import { studyPreferenceLimits } from '#contract/rules/study-preferences';
import type { NotificationPreferences, StudyPreferences, UserSettings } from '#contract/settings';
import type { ResponseEnvelope } from '../api/envelope';
import { environment } from '../environment';
import { SignOutHooks } from '../session/sign-out-hooks';

export const DEFAULT_DAILY_GOAL = studyPreferenceLimits.dailyGoalMinutes.usual;

/** The user's settings on the server. The study preferences are kept, as many screens count with the goal. */
@Injectable({ providedIn: 'root' })
export class UserSettingsService {
  private readonly http = inject(HttpClient);
  private readonly _study = signal<StudyPreferences | null>(null);
  readonly study = this._study.asReadonly();
  readonly dailyGoalMinutes = computed(() => this.study()?.dailyGoalMinutes ?? DEFAULT_DAILY_GOAL);

  private asked = false;
  private requests = 0;
  /** The newest save that was answered: the answers to older ones are too late. */
  private saved = 0;
  /** What was asked before this may not know of that save. */
  private current = 0;

  constructor() {
    inject(SignOutHooks).register(() => {
      this._study.set(null);
      this.asked = false;
      this.saved = this.current = ++this.requests;
    });
  }

  getSettings(): Observable<ResponseEnvelope<UserSettings>> {
    const request = ++this.requests;
    return this.http
      .get<ResponseEnvelope<UserSettings>>(`${environment.apiUrl}/identity/settings`)
      .pipe(
        tap(({ success, data }) => success && data && request > this.current && this._study.set(data.study)),
      );
  }

  /** Loads the study preferences, unless they are there or on their way. */
  ensureStudyPrefs() {
    if (this.study() || this.asked) return;
    this.asked = true;
    const request = this.requests + 1;
    this.getSettings().subscribe({
      error: () => {
        if (request > this.current) this.asked = false;
      },
    });
  }

  updateNotifications(preferences: NotificationPreferences): Observable<ResponseEnvelope> {
    return this.http.put<ResponseEnvelope>(
      `${environment.apiUrl}/identity/preferences/notifications`,
      preferences,
    );
  }

  updateStudy(preferences: StudyPreferences): Observable<ResponseEnvelope<StudyPreferences>> {
    const request = ++this.requests;
    return this.http
      .put<ResponseEnvelope<StudyPreferences>>(
        `${environment.apiUrl}/identity/preferences/study`,
        preferences,
      )
      .pipe(
        tap(({ success, data }) => {
          if (!success || request < this.saved) return;
          this.saved = request;
          this.current = ++this.requests;
          this._study.set(data ?? preferences);
        }),
      );
  }

  getServerVersion(): Observable<ServerVersion | null> {
    return this.http.get<ResponseEnvelope<ServerVersion>>(`${environment.apiUrl}/app/version`).pipe(
      map(({ success, data }) => (success ? data : null)),
      catchError(() => of(null)),
    );
  }
}
