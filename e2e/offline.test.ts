import { expect } from '@playwright/test';
import { test } from './own-server';
import { ownLink, signUp } from './student';

test.use({ serviceWorkers: 'allow' });

test('once visited, the app starts without its server, for the student it remembers', async ({
  page,
  server,
}) => {
  await signUp(page);
  const own = ownLink(page);
  await expect(own).toBeVisible();
  const isKept = async () => {
    const requests = await Promise.all(
      (await caches.keys()).map(async name => (await caches.open(name)).keys()),
    );
    return requests.flat().some(({ url }) => url.includes('/home-'));
  };
  await expect.poll(() => page.evaluate(isKept), { timeout: 20_000 }).toBe(true);

  await server.end();
  await page.reload();
  await expect(own).toBeVisible();
});
