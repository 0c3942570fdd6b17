import { type HttpInterceptorFn, HttpResponse, HttpResponseBase } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { NativeBridgeService } from '../phone/native-bridge-service';
import { NetworkHealth } from '../phone/network-health';
import { isBelowApiUrl } from './api-url';
import { errorStatusOf, isLineFailure, isNetworkError, isUnanswered } from './error-message';
import { ServerTime } from './server-time';

/** Nobody knows what holds after such a change, or it is to be asked for again later. */
const isOpen = (failure: unknown) => isUnanswered(failure) || errorStatusOf(failure) === 429;

/** Tells whether the server was reached, and its time. A refusal shows that too. */
export const networkHealthInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isBelowApiUrl(request.url)) return next(request);
  const [phone, network, serverTime] = [
    inject(NativeBridgeService),
    inject(NetworkHealth),
    inject(ServerTime),
  ];
  const hear = (answer: unknown) => answer instanceof HttpResponseBase && serverTime.hear(answer);
  return next(request).pipe(
    tap({
      next: event => {
        if (!(event instanceof HttpResponse)) return;
        phone.reportRequest(true);
        hear(event);
      },
      error: (failure: unknown) => {
        phone.reportRequest(!isNetworkError(failure));
        const isChange = request.method !== 'GET';
        if (isLineFailure(failure) || (isChange && isOpen(failure))) network.noticeLoss();
        hear(failure);
      },
    }),
  );
};
