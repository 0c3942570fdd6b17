import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { NativeBridgeService } from '../phone/native-bridge-service';
import { NetworkHealth } from '../phone/network-health';
import { isBelowApiUrl } from './api-url';
import { isLineFailure, isNetworkError } from './error-message';

/** Tells whether the server was reached. A refusal shows that too. */
export const networkHealthInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isBelowApiUrl(request.url)) return next(request);
  const [phone, network] = [inject(NativeBridgeService), inject(NetworkHealth)];
  return next(request).pipe(
    tap({
      next: event => event instanceof HttpResponse && phone.reportRequest(true),
      error: (failure: unknown) => {
        phone.reportRequest(!isNetworkError(failure));
        if (isLineFailure(failure)) network.noticeLoss();
      },
    }),
  );
};
