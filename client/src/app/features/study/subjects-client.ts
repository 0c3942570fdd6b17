import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Subject } from '#contract/subjects';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { environment } from '#app/core/environment';

@Injectable({ providedIn: 'root' })
export class SubjectsClient {
  private readonly http = inject(HttpClient);

  getSubjects(systemOnly = true): Observable<ResponseEnvelope<Subject[]>> {
    return this.http.get<ResponseEnvelope<Subject[]>>(
      `${environment.apiUrl}/content/subjects?systemOnly=${systemOnly}`,
    );
  }
}
