/*
 * Checks how an open page lives through the release of a new client. Both tests sign up a student,
 * make a changed copy of the client with buildNext, then stop the server, point its clientFolder
 * at the copy and start it again while the page stays open. The first follows the service worker's
 * offer through a failed and a successful try to an offline reload; the second blocks the worker
 * and uses the page that was already loaded.
 */
import { expect } from '@playwright/test';
import { createHash } from 'node:crypto';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from './own-server';
import { waitForOfflineFiles } from './service-worker';
import { ownLink, signUp } from './student';

test.use({ serviceWorkers: 'allow' });

/** The client as the next build would make it, told apart by a mark in its start page. */
function buildNext(): string {
  const folder = mkdtempSync(join(tmpdir(), 'next-build-'));
  cpSync('dist/client', folder, { recursive: true });
  const page = readFileSync(join(folder, 'index.html'), 'utf8').replace('<html', '<html data-build="next"');
  writeFileSync(join(folder, 'index.html'), page);
  // The compressed copies still hold the old page and list, so a server that prefers them would
  // hide the changes. With force, a copy that does not exist is no error.
  for (const copy of ['index.html.br', 'index.html.gz', 'ngsw.json.br', 'ngsw.json.gz']) {
    rmSync(join(folder, copy), { force: true });
  }
  const list = JSON.parse(readFileSync(join(folder, 'ngsw.json'), 'utf8')) as {
    timestamp: number;
    hashTable: Record<string, string>;
  };
  list.timestamp++;
  // Angular's worker checks each file it downloads against this table, so the hash must be that of
  // the changed page, or the new build would be refused.
  list.hashTable['/index.html'] = createHash('sha1').update(page).digest('hex');
  writeFileSync(join(folder, 'ngsw.json'), JSON.stringify(list));
  const version = JSON.parse(readFileSync(join(folder, 'version.json'), 'utf8')) as object;
  writeFileSync(join(folder, 'version.json'), JSON.stringify({ ...version, buildId: 'next' }));
  return folder;
}

test('a new build is offered to an open tab, waits for the network, and opens offline afterwards', async ({
  page,
  context,
  server,
}) => {
  await signUp(page);
  await page.goto('/home');
  await waitForOfflineFiles(page);
  await page.reload(); // now the service worker serves it
  await expect(page.locator('app-root-overlays')).toBeAttached(); // and what looks for new builds is there
  const next = buildNext();
  await server.end();
  server.clientFolder = next;
  await server.start();

  // Loaded again, the page would be the new build, if the service worker has it by then. Whoever comes back to the
  // tab has it look again, once a minute at most: a busy machine may fail to answer.
  test.setTimeout(600_000);
  const prompt = page.getByRole('dialog', { name: 'کتاوو به‌روز شده!' });
  // The event is sent again only after a try has waited its minute, so the ten minutes above leave
  // room for nearly ten tries.
  await expect(async () => {
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await expect(prompt).toBeVisible({ timeout: 60_000 });
  }).toPass();

  await context.setOffline(true);
  await prompt.getByRole('button', { name: 'به‌روزرسانی' }).click();
  await expect(prompt.getByRole('alert')).toContainText('اتصال اینترنت را بررسی کنید');
  // A failed update must not have emptied the caches first, or the tab would have nothing left to
  // open offline.
  expect(await page.evaluate(() => caches.keys())).not.toEqual([]);

  await context.setOffline(false);
  await prompt.getByRole('button', { name: 'تلاش دوباره' }).click();
  await expect(page.locator('html')).toHaveAttribute('data-build', 'next');
  await expect(ownLink(page)).toBeVisible();
  await expect(page).toHaveURL(/\/home$/);

  // With the server down, the reload can only be answered from what the worker has stored.
  await server.end();
  await page.reload();
  await expect(ownLink(page)).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('data-build', 'next');
  rmSync(next, { recursive: true });
});

test.describe('without a service worker', () => {
  test.use({ serviceWorkers: 'block' });

  test('a page that was open before a new build still opens its parts and screens', async ({
    page,
    server,
  }) => {
    await signUp(page);
    await page.goto('/rooms');
    await expect(page.getByRole('button', { name: 'ساخت اتاق' }).first()).toBeVisible();
    const next = buildNext();
    // Takes away scripts with eight characters after a hyphen: main-AB12CD34.js goes,
    // ngsw-worker.js stays. The pattern has no end anchor, so main-AB12CD34.js.br goes too.
    for (const name of readdirSync(next)) if (/-[\w-]{8}\.js/.test(name)) rmSync(join(next, name));
    await server.end();
    server.clientFolder = next;
    await server.start();

    let loads = 0;
    page.on('load', () => loads++);
    await page.getByRole('button', { name: 'ساخت اتاق' }).first().click();
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.keyboard.press('Escape');
    await page.getByRole('link', { name: 'تقویم' }).first().click();
    await expect(page).toHaveURL('/calendar');
    // A page that reloaded itself to get at the new scripts would also show the dialog and the
    // calendar; only the count of loads tells the difference.
    expect(loads).toBe(0);
    rmSync(next, { recursive: true });
  });
});
