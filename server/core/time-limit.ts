/**
 * Runs a call to the outside, which fails after so many milliseconds or when `gone` aborts. Node 20 may forget the
 * signals of `AbortSignal.any` and never abort them.
 */
export async function withTimeLimit<Result>(
  ms: number,
  gone: AbortSignal,
  call: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const ending = new AbortController();
  const end = () => ending.abort();
  const timer = setTimeout(end, ms);
  gone.addEventListener('abort', end);
  if (gone.aborted) end();
  try {
    return await call(ending.signal);
  } finally {
    clearTimeout(timer);
    gone.removeEventListener('abort', end);
  }
}
