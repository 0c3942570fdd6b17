/*
 * Reads and saves the mood of the day on the server, and reports a saved mood to the analytics.
 * Both methods return observables, so the caller subscribes and handles failures.
 */
import { inject, Injectable } from '@angular/core';
import { tap, type Observable } from 'rxjs';
import type { MoodEndpoints, MoodEntry } from '#contract/mood';
import { AnalyticsEvent } from '../../core/tracking/analytics-event';
import { AnalyticsService } from '../../core/tracking/analytics-service';
import { serverApi } from '../../core/api/server-api';

@Injectable({ providedIn: 'root' })
export class MoodApiService {
  private readonly ask = serverApi<MoodEndpoints>();
  private readonly analytics = inject(AnalyticsService);

  /** Null while nothing has been told today. */
  getTodayMood(): Observable<MoodEntry | null> {
    return this.ask('GET /mood/today');
  }

  /** Both levels from 1 to 5. */
  logMood(moodLevel: number, energyLevel: number, notes?: string): Observable<MoodEntry> {
    // The key is left out when no note was given; an empty string would still be sent.
    const body = { moodLevel, energyLevel, ...(notes !== undefined && { notes }) };
    return this.ask('POST /mood', { body }).pipe(
      tap(() => {
        // Runs when the answer arrives, so a failed request is not counted. The levels are
        // reported, the note is not.
        this.analytics.track(AnalyticsEvent.MoodLogged, {
          result: `mood_${moodLevel}`,
          source: `energy_${energyLevel}`,
        });
      }),
    );
  }
}
