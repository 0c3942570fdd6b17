import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { defer, type Observable, tap } from 'rxjs';
import type {
  Activity,
  ActivityRequest,
  StudyCalendarMonth,
  StudySession,
  StudySessionPage,
  TodayStats,
} from '#contract/study';
import { ActivitySource } from '#contract/rules/activity';
import { AnalyticsEvent } from '#app/core/analytics/analytics-event';
import { AnalyticsService } from '#app/core/analytics/analytics-service';
import { durationBucket } from '#app/core/analytics/duration-bucket';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { environment } from '#app/core/environment';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { SoundService } from '../sounds/sound-service';

type Reply<T> = Observable<ResponseEnvelope<T>>;

/** A server that keeps silent counts as no network after a while: the student must be able to try again. */
const patience = { timeout: 20_000 };

/** The student's logged study on the server, and signs for all who show it that it has changed. */
@Injectable({ providedIn: 'root' })
export class StudyService {
  private readonly http = inject(HttpClient);
  private readonly analytics = inject(AnalyticsService);
  private readonly sounds = inject(SoundService);
  private readonly url = `${environment.apiUrl}/study`;

  private readonly _changed = signal(0);
  private readonly _sessionEnded = signal(0);
  private readonly _lastSessionSeconds = signal(0);
  private readonly _todaySeconds = signal<number | null>(null);
  /** Grows with every change of what is logged. */
  readonly changed = this._changed.asReadonly();
  /** Grows with every session that has ended. */
  readonly sessionEnded = this._sessionEnded.asReadonly();
  readonly lastSessionSeconds = this._lastSessionSeconds.asReadonly();
  readonly todaySeconds = this._todaySeconds.asReadonly();
  /** Counts who asks for the totals of today, so that a late answer undoes nothing. */
  private lastQuestion = 0;

  constructor() {
    inject(SignOutHooks).register(() => {
      this.lastQuestion++;
      this._todaySeconds.set(null);
      this._lastSessionSeconds.set(0);
    });
  }

  getTodayStats(): Reply<TodayStats> {
    return defer(() => {
      const question = ++this.lastQuestion;
      return this.http.get<ResponseEnvelope<TodayStats>>(`${this.url}/stats/today`).pipe(
        onSuccess(stats => {
          if (stats && question === this.lastQuestion) this._todaySeconds.set(stats.todaySeconds);
        }),
      );
    });
  }

  startSession(subjectId?: string, subjectName?: string): Reply<StudySession> {
    return this.http
      .post<ResponseEnvelope<StudySession>>(
        `${this.url}/sessions/start`,
        { subjectId, subjectName },
        patience,
      )
      .pipe(
        onSuccess(session => {
          const subject = session?.subjectName || subjectName || 'none';
          this.analytics.track(AnalyticsEvent.StudySessionStarted, { subject });
        }),
      );
  }

  endSession(id: string, notes?: string, activeSeconds?: number): Reply<StudySession> {
    this.sounds.prepare();
    return this.http
      .put<ResponseEnvelope<StudySession>>(
        `${this.url}/sessions/${id}/end`,
        { notes, activeSeconds },
        patience,
      )
      .pipe(
        onSuccess(session => {
          const seconds = session?.durationSeconds ?? activeSeconds ?? 0;
          this.markChanged();
          this._lastSessionSeconds.set(seconds);
          this._sessionEnded.update(count => count + 1);
          if (session && session.xpEarned > 0) this.sounds.play('sessionSaved');
          this.analytics.track(AnalyticsEvent.StudySessionEnded, {
            duration: durationBucket(seconds / 60),
            subject: session?.subjectName || 'none',
          });
        }),
      );
  }

  getSessions(page = 1, pageSize = 20): Reply<StudySessionPage> {
    return this.http.get<ResponseEnvelope<StudySessionPage>>(
      `${this.url}/sessions?page=${page}&pageSize=${pageSize}`,
    );
  }

  logActivity(activity: ActivityRequest): Reply<unknown> {
    return this.http.post<ResponseEnvelope>(`${this.url}/activities`, activity, patience).pipe(
      onSuccess(() => {
        this.markChanged();
        this.analytics.track(AnalyticsEvent.ActivityLogged, {
          duration: durationBucket(activity.durationMinutes),
          subject: activity.subjectName || 'none',
          source: activity.source === ActivitySource.Timer ? 'timer' : 'manual',
        });
      }),
    );
  }

  updateActivity(id: string, activity: ActivityRequest): Reply<unknown> {
    return this.http
      .put<ResponseEnvelope>(`${this.url}/activities/${id}`, activity, patience)
      .pipe(onSuccess(() => this.markChanged()));
  }

  deleteActivity(id: string): Reply<unknown> {
    return this.http
      .delete<ResponseEnvelope>(`${this.url}/activities/${id}`, patience)
      .pipe(onSuccess(() => this.markChanged()));
  }

  /** The activities of a Tehran day, given as yyyy-mm-dd. */
  getDayActivities(date: string): Reply<Activity[]> {
    return this.http.get<ResponseEnvelope<Activity[]>>(`${this.url}/activities?date=${date}`, patience);
  }

  /** A Gregorian month, from 1 to 12. */
  getCalendarData(year: number, month: number): Reply<StudyCalendarMonth> {
    return this.http.get<ResponseEnvelope<StudyCalendarMonth>>(
      `${this.url}/calendar?year=${year}&month=${month}`,
    );
  }

  markChanged() {
    this._changed.update(count => count + 1);
  }
}

function onSuccess<T>(act: (data: T | null) => void) {
  return tap<ResponseEnvelope<T>>(({ success, data }) => {
    if (success) act(data);
  });
}
