import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { tap, type Observable } from 'rxjs';
import type { MoodEntry, MoodRequest } from '#contract/mood';
import { AnalyticsEvent } from '../../core/analytics/analytics-event';
import { AnalyticsService } from '../../core/analytics/analytics-service';
import type { ResponseEnvelope } from '../../core/api/envelope';
import { environment } from '../../core/environment';

@Injectable({ providedIn: 'root' })
export class MoodApiService {
  private readonly http = inject(HttpClient);
  private readonly analytics = inject(AnalyticsService);

  /** The data is null while nothing has been told today. */
  getTodayMood(): Observable<ResponseEnvelope<MoodEntry>> {
    return this.http.get<ResponseEnvelope<MoodEntry>>(`${environment.apiUrl}/mood/today`);
  }

  /** Both levels from 1 to 5. */
  logMood(moodLevel: number, energyLevel: number, notes?: string): Observable<ResponseEnvelope<MoodEntry>> {
    const request: MoodRequest = { moodLevel, energyLevel, ...(notes !== undefined && { notes }) };
    return this.http.post<ResponseEnvelope<MoodEntry>>(`${environment.apiUrl}/mood`, request).pipe(
      tap(({ success }) => {
        if (!success) return;
        this.analytics.track(AnalyticsEvent.MoodLogged, {
          result: `mood_${moodLevel}`,
          source: `energy_${energyLevel}`,
        });
      }),
    );
  }
}
