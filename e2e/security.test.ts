/*
 * Checks the content security policy from two sides: what the browser refuses while the app is
 * used, and which header the server sends.
 */
import { expect, test } from '@playwright/test';
import { signUp } from './student';

test('the pages run their own scripts and nobody else’s', async ({ page }) => {
  const refused: string[] = [];
  // Listens before the first navigation, so that refusals during the first load count too.
  page.on('console', message => {
    if (message.text().includes('Content Security Policy')) refused.push(message.text());
  });
  await page.goto('/');
  await page.mouse.wheel(0, 400);
  await expect(page.locator('footer')).toBeAttached();
  await signUp(page);
  await page.goto('/activity');
  await expect(page.getByRole('tablist').first()).toBeVisible();
  expect(refused).toEqual([]);

  // Tries an inline script and an inline event handler, which the policy has to refuse separately.
  // The list was empty until here, so two messages mean one for each.
  await page.evaluate(() => {
    const script = document.createElement('script');
    script.textContent = 'document.title = "taken over"';
    document.body.append(script);
    document.body.insertAdjacentHTML('beforeend', '<img src="x:" onerror="document.title = \'taken over\'">');
  });
  await expect.poll(() => refused).toHaveLength(2);
  await expect(page).not.toHaveTitle('taken over');
});

test('pages and workers come with a policy', async ({ request }) => {
  for (const path of ['/', '/home', '/terms', '/index.html', '/ngsw-worker.js']) {
    const { 'content-security-policy': policy } = (await request.get(path)).headers();
    // The path goes along as the message, so that a failure names the address that lacks the
    // policy.
    expect(policy, path).toContain("script-src 'self'");
  }
});
