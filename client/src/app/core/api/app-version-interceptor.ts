import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { buildInfo } from '../environment';
import { PhoneBridge } from '../phone/phone-bridge';
import { isBelowApiUrl } from './api-url';

export const appVersionInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isBelowApiUrl(request.url)) return next(request);
  const setHeaders = {
    'X-App-Version': `${buildInfo.version} (${inject(PhoneBridge).platform})`,
    // The service worker would answer an unreachable server with a 504, and hide that the network is gone.
    'ngsw-bypass': 'true',
  };
  return next(request.clone({ setHeaders }));
};
