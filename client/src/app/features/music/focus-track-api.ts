/*
 * Asks the server for the focus tracks. It filters nothing itself, as FocusMusicPlayer drops the
 * records that cannot be played.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { FocusTrack, StudyEndpoints } from '#contract/study';
import { serverApi } from '#app/core/api/server-api';

@Injectable({ providedIn: 'root' })
export class FocusTrackApi {
  private readonly ask = serverApi<StudyEndpoints>();

  getActiveTracks(): Observable<FocusTrack[]> {
    return this.ask('GET /study/focus-tracks');
  }
}
