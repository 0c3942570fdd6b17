import { expect, type Page } from '@playwright/test';

/** Waits until the service worker has all the files that it fetches ahead. */
export async function waitForOfflineFiles(page: Page) {
  const reply = await page.request.get('/ngsw.json');
  const { assetGroups } = (await reply.json()) as { assetGroups: { installMode: string; urls: string[] }[] };
  const files = assetGroups
    .filter(({ installMode }) => installMode === 'prefetch')
    .flatMap(({ urls }) => urls);
  const areKept = async (files: string[]) =>
    (await Promise.all(files.map(file => caches.match(file, { ignoreVary: true })))).every(Boolean);
  await expect.poll(() => page.evaluate(areKept, files), { timeout: 30_000 }).toBe(true);
}
