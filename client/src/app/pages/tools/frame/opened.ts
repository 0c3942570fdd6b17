import { HttpErrorResponse } from '@angular/common/http';
import { of, switchMap, throwError } from 'rxjs';
import type { ResponseEnvelope } from '#app/core/api/envelope';

/** Takes the data out of its envelope. Without any the request has failed. */
export const opened = <T>() =>
  switchMap((reply: ResponseEnvelope<T>) =>
    reply.success && reply.data
      ? of(reply.data)
      : throwError(() => new HttpErrorResponse({ status: 200, statusText: 'OK', error: reply })),
  );
