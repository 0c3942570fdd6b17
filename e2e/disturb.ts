import type { BrowserContext, Page, Route } from '@playwright/test';

/**
 * Loses the requests for this address, or meets them otherwise, until the returned function is called or so many have
 * come. The route stays in place: the browser drops what is on its way when the last one is taken from it.
 */
export async function disturb(
  page: Page | BrowserContext,
  url: string | RegExp,
  {
    meet = route => route.abort(),
    times = Infinity,
  }: { meet?: (route: Route) => unknown; times?: number } = {},
): Promise<() => void> {
  let left = times;
  await page.route(url, route => (left-- > 0 ? meet(route) : route.fallback()));
  return () => {
    left = 0;
  };
}

/** How a server answers that fails. */
export const fail = (route: Route) => route.fulfill({ status: 500 });
