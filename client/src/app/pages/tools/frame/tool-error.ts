import { wordingOf } from '#app/core/api/loading';

/** The sentence that a tool shows. */
export const toolError = (failure: unknown, fallback: string) =>
  failure ? wordingOf(failure, fallback) : '';
