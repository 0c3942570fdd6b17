import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { HeatmapEntry } from '#contract/analytics';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { environment } from '#app/core/environment';

/** What the server makes of the student's logged study. */
@Injectable({ providedIn: 'root' })
export class AnalyticsApi {
  private readonly http = inject(HttpClient);

  /** Both days, given as yyyy-mm-dd, are included. */
  getHeatmapRange(from: string, to: string): Observable<ResponseEnvelope<HeatmapEntry[]>> {
    return this.http.get<ResponseEnvelope<HeatmapEntry[]>>(
      `${environment.apiUrl}/analytics/heatmap?from=${from}&to=${to}`,
    );
  }
}
