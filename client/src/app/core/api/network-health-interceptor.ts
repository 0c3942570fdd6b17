import { type HttpInterceptorFn, HttpResponse, HttpResponseBase } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { NetworkHealth } from '../phone/network-health';
import { isBelowApiUrl } from './api-url';
import { isLineFailure, isNetworkError, isRefusal, isUnanswered } from './error-message';
import { ServerTime } from './server-time';
import { unseenChange } from './unseen-change';

/** Comes with whatever is loaded anew, and may not be the reason for that. */
const REFRESH = '/identity/refresh';

/** Tells whether the server was reached, and its time. A refusal shows that too. */
export const networkHealthInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isBelowApiUrl(request.url)) return next(request);
  const [network, serverTime] = [inject(NetworkHealth), inject(ServerTime)];
  const askedAt = Date.now();
  const hear = (answer: unknown) => answer instanceof HttpResponseBase && serverTime.hear(answer, askedAt);
  return next(request).pipe(
    tap({
      next: event => {
        if (!(event instanceof HttpResponse)) return;
        network.report(true);
        hear(event);
      },
      error: (failure: unknown) => {
        network.report(!isNetworkError(failure));
        const isChange = request.method !== 'GET' && !request.url.endsWith(REFRESH);
        if (isChange && isUnanswered(failure)) unseenChange.next();
        if (isChange ? !isRefusal(failure) : isLineFailure(failure)) network.noticeLoss();
        hear(failure);
      },
    }),
  );
};
