/*
 * Watches each request for failure and reports it to analytics, while the caller still gets the
 * same error. The interceptor hands failures to one shared report, which keeps what it has already
 * told.
 */
import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import { AnalyticsEvent } from '../tracking/analytics-event';
import { AnalyticsService } from '../tracking/analytics-service';
import { AnalyticsTag } from '../tracking/analytics-tag';
import { normalizeApiPath } from './normalize-api-path';

/** Reports failed requests, each status and path once for as long as the page lives. */
@Injectable({ providedIn: 'root' })
class ApiErrorReport {
  private readonly analytics = inject(AnalyticsService);
  private readonly reported = new Set<string>();

  add(failure: unknown) {
    // A 401 is left out, as is anything that is not an HTTP failure.
    if (!(failure instanceof HttpErrorResponse) || failure.status === 401) return;
    const { status, url } = failure;
    const path = normalizeApiPath(url);
    const key = `${status}:${path}`;
    if (this.reported.has(key)) return;
    this.reported.add(key);
    // Returns early, so a 503 counts as maintenance only and asks for no closer look.
    if (status === 503) return this.analytics.track(AnalyticsEvent.MaintenanceHit);

    const name = status === 0 ? 'network' : String(status);
    const tags = { [AnalyticsTag.ErrorStatus]: name, [AnalyticsTag.Source]: path };
    this.analytics.track(AnalyticsEvent.ApiError, tags);
    // Status 0 gives `api_network` and 500 gives `api_500`, while a 404 is only tracked.
    if (status === 0 || status >= 500) this.analytics.upgrade(`api_${name}`);
  }
}

export const apiErrorAnalyticsInterceptor: HttpInterceptorFn = (request, next) => {
  const report = inject(ApiErrorReport);
  return next(request).pipe(tap({ error: (failure: unknown) => report.add(failure) }));
};
