import { Injectable } from '@angular/core';
import { catchError, type Observable, of } from 'rxjs';
import type { CitySuggestion, GeoEndpoints } from '#contract/geo';
import { clamp } from '#contract/rules/clamp';
import { serverApi } from '#app/core/api/server-api';

/** The cities that the server knows, so that a profile can name one exactly. */
@Injectable({ providedIn: 'root' })
export class CityDirectory {
  private readonly ask = serverApi<GeoEndpoints>();

  /** Empty also when the request fails: a city may be written freely. */
  searchCities(typed: string, limit = 8): Observable<CitySuggestion[]> {
    const query = { q: typed.trim(), limit: clamp(limit, 1, 50) };
    return this.ask('GET /geo/cities', { query }).pipe(catchError(() => of([])));
  }
}
