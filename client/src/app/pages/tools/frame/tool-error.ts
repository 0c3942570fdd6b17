import { errorMessage, isUnauthorized } from '#app/core/api/error-message';

/** The sentence that a tool shows; an ended session is told elsewhere. */
export const toolError = (failure: unknown, fallback: string) =>
  !failure || isUnauthorized(failure) ? '' : errorMessage(failure, fallback);
