import { DestroyRef, inject } from '@angular/core';
import { saving, type Saving } from '#app/core/api/saving';

/** For the requests of a sign-in form. They end with the form, or somebody would be signed in after leaving it. */
export function formRequest(): Saving {
  const request = saving({ offlineError: 'اینترنت وصل نیست.' });
  inject(DestroyRef).onDestroy(() => request.cancel());
  return request;
}
