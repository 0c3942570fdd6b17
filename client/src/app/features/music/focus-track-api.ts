import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { FocusTrack } from '#contract/study';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { environment } from '#app/core/environment';

@Injectable({ providedIn: 'root' })
export class FocusTrackApi {
  private readonly http = inject(HttpClient);

  getActiveTracks(): Observable<ResponseEnvelope<FocusTrack[]>> {
    return this.http.get<ResponseEnvelope<FocusTrack[]>>(`${environment.apiUrl}/study/focus-tracks`);
  }
}
