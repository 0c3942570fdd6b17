import { environment } from '../environment';

type Entry = ((...call: unknown[]) => void) & { q?: unknown[][] };
export type AnalyticsWindow = Window & { clarity?: Entry };

const LOAD_TIMEOUT_MS = 15_000;

/** Puts the analytics service's script into the page, and waits for it. Calls made before it runs wait in `q`. */
export function startAnalytics(elementId: string): Promise<unknown> {
  const { projectId, scriptUrl } = environment.clarity;
  const waiting: unknown[][] = [];
  const entry: Entry = (...call) => waiting.push(call);
  entry.q = waiting;
  (window as AnalyticsWindow).clarity = entry;

  const script = document.createElement('script');
  Object.assign(script, { id: elementId, async: true, src: scriptUrl + encodeURIComponent(projectId) });
  document.head.append(script);
  return new Promise((resolve, reject) => {
    script.addEventListener('load', resolve);
    script.addEventListener('error', reject);
    setTimeout(() => reject(new Error('too slow')), LOAD_TIMEOUT_MS);
  });
}
