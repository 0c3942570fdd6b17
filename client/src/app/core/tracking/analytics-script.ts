/*
 * Puts a queueing function at `window.clarity`, appends the script element, and settles when the
 * script has loaded, failed or run out of time. The breaker is asked first and told the outcome,
 * so one failed start holds back later ones, also after a reload.
 */
import { inject } from '@angular/core';
import { environment } from '../environment';
import { ExternalAccessBreaker } from './external-access-breaker';

type Entry = ((...call: unknown[]) => void) & { q?: unknown[][] };
export type AnalyticsWindow = Window & { clarity?: Entry };

const LOAD_TIMEOUT_MS = 15_000;

/** Puts the analytics service's script into the page, and waits for it. Calls made before it runs wait in `q`. */
export async function startAnalytics(elementId: string) {
  // `inject` needs an injection context, which would be gone after the first `await`.
  const breaker = inject(ExternalAccessBreaker);
  if (!breaker.allowed('clarity')) throw new Error('It failed a short time ago.');
  const { projectId, scriptUrl } = environment.clarity;
  const waiting: unknown[][] = [];
  const entry: Entry = (...call) => waiting.push(call);
  entry.q = waiting;
  (window as AnalyticsWindow).clarity = entry;

  const script = document.createElement('script');
  Object.assign(script, { id: elementId, async: true, src: scriptUrl + encodeURIComponent(projectId) });
  document.head.append(script);
  try {
    await new Promise((resolve, reject) => {
      script.addEventListener('load', resolve);
      script.addEventListener('error', reject);
      // Whichever comes first settles the promise; a timeout after the load has no effect.
      setTimeout(() => reject(new Error('too slow')), LOAD_TIMEOUT_MS);
    });
    breaker.succeeded('clarity');
  } catch (failure) {
    breaker.failed('clarity');
    throw failure;
  }
}
