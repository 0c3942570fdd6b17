/*
 * Fetches the subjects from the server anew for each request, with `systemOnly` set unless the
 * caller passes false; nothing is kept here.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Subject, SubjectEndpoints } from '#contract/subjects';
import { serverApi } from '#app/core/api/server-api';

@Injectable({ providedIn: 'root' })
export class SubjectsClient {
  private readonly ask = serverApi<SubjectEndpoints>();

  getSubjects(systemOnly = true): Observable<Subject[]> {
    return this.ask('GET /content/subjects', { query: { systemOnly } });
  }
}
