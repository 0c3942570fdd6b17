/*
 * Sends the student's study to the server and reads it back, and turns successful writes into
 * signals that others watch. Ending a session and logging, editing or deleting an activity raise
 * `changed` once the reply is in, while an error passes by without touching a signal. The counters
 * say only that something happened; watchers compare them with the value they saw last. What is
 * held for the student, the seconds of today and of the last session, is cleared at sign-out.
 */
import { inject, Injectable, signal } from '@angular/core';
import { defer, type Observable, tap } from 'rxjs';
import type {
  Activity,
  ActivityRequest,
  SessionStart,
  StoredActivity,
  StudyCalendarMonth,
  StudyEndpoints,
  StudySession,
  StudySessionPage,
  TodayStats,
} from '#contract/study';
import { ActivitySource } from '#contract/rules/activity';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { durationBucket } from '#app/core/tracking/duration-bucket';
import { serverApi } from '#app/core/api/server-api';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { SoundService } from '../sounds/sound-service';

/** The student's logged study on the server, and signs for all who show it that it has changed. */
@Injectable({ providedIn: 'root' })
export class StudyService {
  private readonly ask = serverApi<StudyEndpoints>();
  private readonly analytics = inject(AnalyticsService);
  private readonly sounds = inject(SoundService);

  /**
   * A count and not a flag: each change gives a new value, so two in a row need no reset between
   * them.
   */
  private readonly _changed = signal(0);
  private readonly _sessionEnded = signal(0);
  private readonly _lastSessionSeconds = signal(0);
  /**
   * Null means not known yet, or signed out, which is different from 0 seconds studied.
   */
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
      // Makes any question still on its way an old one, so its answer cannot bring back the total
      // that is cleared here.
      this.lastQuestion++;
      this._todaySeconds.set(null);
      this._lastSessionSeconds.set(0);
    });
  }

  getTodayStats(): Observable<TodayStats> {
    // Numbers the question when it is subscribed to, not when the method is called. If questions 1
    // and 2 are both open, only the answer to 2 is stored, even when 1 comes in last; each
    // subscriber still gets its own answer.
    return defer(() => {
      const question = ++this.lastQuestion;
      return this.ask('GET /study/stats/today').pipe(
        tap(({ todaySeconds }) => question === this.lastQuestion && this._todaySeconds.set(todaySeconds)),
      );
    });
  }

  startSession(subjectId?: string, subjectName?: string): Observable<StudySession> {
    return this.openSession({ subjectId, subjectName });
  }

  /** The time counts for the room too, also what has passed before the server could be reached. */
  startRoomSession(roomId: string, secondsBefore: number, newId: string): Observable<StudySession> {
    return this.openSession({ roomId, secondsBefore }, newId);
  }

  private openSession(body: SessionStart, newId?: string): Observable<StudySession> {
    return this.ask('POST /study/sessions/start', { body, newId }).pipe(
      tap(session => {
        // `||` also passes over an empty name, from the server first and then from the request.
        const subject = session.subjectName || body.subjectName || 'none';
        this.analytics.track(AnalyticsEvent.StudySessionStarted, { subject });
      }),
    );
  }

  endSession(id: string, notes?: string, activeSeconds?: number): Observable<StudySession> {
    // Runs at the call itself, before the request is subscribed to.
    this.sounds.prepare();
    return this.ask('PUT /study/sessions/:id/end', { path: { id }, body: { notes, activeSeconds } }).pipe(
      tap(({ durationSeconds, xpEarned, subjectName }) => {
        // The server's duration comes first, then the caller's count. `??` keeps a duration of 0
        // instead of falling through to the next.
        const seconds = durationSeconds ?? activeSeconds ?? 0;
        this.markChanged();
        // Set before the count rises, so that whoever reacts to `sessionEnded` reads the seconds
        // of this session and not of the one before.
        this._lastSessionSeconds.set(seconds);
        this._sessionEnded.update(count => count + 1);
        if (xpEarned > 0) this.sounds.play('sessionSaved');
        this.analytics.track(AnalyticsEvent.StudySessionEnded, {
          duration: durationBucket(seconds / 60),
          subject: subjectName || 'none',
        });
      }),
    );
  }

  getSessions(page = 1, pageSize = 20): Observable<StudySessionPage> {
    return this.ask('GET /study/sessions', { query: { page, pageSize } });
  }

  logActivity(activity: ActivityRequest, newId?: string): Observable<StoredActivity> {
    return this.ask('POST /study/activities', { body: activity, newId }).pipe(
      tap(() => {
        this.markChanged();
        // The bucket takes minutes, which the activity already has. Any source but the timer, also
        // a missing one, counts as manual.
        this.analytics.track(AnalyticsEvent.ActivityLogged, {
          duration: durationBucket(activity.durationMinutes),
          subject: activity.subjectName || 'none',
          source: activity.source === ActivitySource.Timer ? 'timer' : 'manual',
        });
      }),
    );
  }

  /** With `before`, the activity as it was, only what the student edited changes. */
  updateActivity(id: string, body: ActivityRequest, before?: Activity): Observable<void> {
    return this.ask('PUT /study/activities/:id', { path: { id }, body, before }).pipe(
      tap(() => this.markChanged()),
    );
  }

  deleteActivity(id: string): Observable<void> {
    return this.ask('DELETE /study/activities/:id', { path: { id } }).pipe(tap(() => this.markChanged()));
  }

  /** The activities of a Tehran day, given as yyyy-mm-dd. */
  getDayActivities(date: string): Observable<Activity[]> {
    return this.ask('GET /study/activities', { query: { date } });
  }

  /** A Gregorian month, from 1 to 12. */
  getCalendarData(year: number, month: number): Observable<StudyCalendarMonth> {
    return this.ask('GET /study/calendar', { query: { year, month } });
  }

  /**
   * Open to others because study can turn out to be stored without a successful reply here:
   * `ActivityLogger` calls it on finding a refused piece already on the server.
   */
  markChanged() {
    this._changed.update(count => count + 1);
  }
}
