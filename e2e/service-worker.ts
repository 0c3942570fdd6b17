import { expect, type Page } from '@playwright/test';

/** Waits until the service worker has all the files that it fetches ahead: some hundred, one after the other. */
export async function waitForOfflineFiles(page: Page) {
  const reply = await page.request.get('/ngsw.json');
  const { assetGroups } = (await reply.json()) as { assetGroups: { installMode: string; urls: string[] }[] };
  const files = assetGroups
    .filter(({ installMode }) => installMode === 'prefetch')
    .flatMap(({ urls }) => urls)
    .reverse(); // while the last one is missing, the others need no look, which would take time from their coming
  const areKept = async (files: string[]) => {
    for (const file of files) if (!(await caches.match(file, { ignoreVary: true }))) return false;
    return true;
  };
  await expect.poll(() => page.evaluate(areKept, files), { timeout: 120_000 }).toBe(true);
}
