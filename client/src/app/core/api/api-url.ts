import { environment } from '../environment';

/** Whether an address leads to our server. One without a host always does. */
export function isApiUrl(url: string): boolean {
  if (!/^([a-z][a-z\d+.-]*:)?\/\//i.test(url)) return true;
  try {
    return originOf(url) === originOf(environment.apiUrl);
  } catch {
    return false;
  }
}

const originOf = (url: string) => new URL(url, location.origin).origin;

export const isBelowApiUrl = (url: string) => url.startsWith(environment.apiUrl);
