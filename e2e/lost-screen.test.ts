import { expect, test } from '@playwright/test';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { disturb } from './disturb';
import { ownLink, signUp } from './student';

test('opens a screen at the second tap whose files were lost at the first', async ({ page, context }) => {
  await signUp(page);
  await page.goto('/home');
  const link = page.locator('a[href="/activity"]').filter({ visible: true }).first();
  await expect(link).toBeVisible();
  await expect(page.locator('app-root-overlays')).toBeAttached(); // what tells of it comes after the first screen
  await disturb(context, /activity-.*\.js/, { times: 1 });
  let loads = 0;
  page.on('load', () => loads++);
  await link.click();
  await expect(page.getByText('این صفحه باز نشد')).toBeVisible();
  await link.click();
  await expect(page).toHaveURL('/activity');
  await expect(page.getByRole('heading', { name: 'ثبت فعالیت' })).toBeVisible();
  expect(loads).toBe(0); // what was typed is still there, and a browser without a network would show its own page
});

test('a file that several parts share comes at the next try when it was lost', async ({ page }) => {
  // The sheet and the page of the legal documents both need their texts.
  const texts = readdirSync('dist/client').find(
    name => /^chunk-.*\.js$/.test(name) && readFileSync(`dist/client/${name}`).includes('profile-rules'),
  )!;
  await disturb(page, `**/${texts}`, { times: 1 });
  await page.goto('/auth/login');
  const link = page.getByRole('link', { name: 'قوانین', exact: true });
  const failure = page.waitForEvent('requestfailed', request => request.url().endsWith(texts));
  await link.click();
  await failure;
  await link.click();
  await expect(page.getByRole('dialog', { name: 'قوانین و مقررات' })).toBeVisible();
});

test('a file lost for a screen that never opened does not keep the rest from starting', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  await page.reload();
  await expect(page.locator('app-root-overlays')).toBeAttached();
  const services = readdirSync('dist/client').find(name => /^background-services-.*\.js$/.test(name))!;
  const preloaded = await page
    .locator('link[rel=modulepreload][href^=chunk-]')
    .evaluateAll(links => links.map(link => link.getAttribute('href')!));
  const shared = preloaded.filter(name => readFileSync(`dist/client/${services}`).includes(name));
  const largest = shared.sort((one, other) => sizeOf(other) - sizeOf(one))[0]!;

  // The start page expects home, but the session is over.
  await page.goto('about:blank'); // or a late reply would sign in again
  await page.context().clearCookies();
  await disturb(page, `**/${largest}`, { times: 1 });
  await Promise.all([page.waitForRequest(`**/${largest}`), page.goto('/home', { waitUntil: 'commit' })]);
  await expect(page).not.toHaveURL('/home');
  await expect(page.locator('app-root-overlays')).toBeAttached();
});

const sizeOf = (name: string) => statSync(`dist/client/${name}`).size;
