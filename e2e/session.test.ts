import { expect, type Page, test } from '@playwright/test';
import { controls } from './controls';
import { ownLink, signUp } from './student';

/** The statuses of the answers to come. */
function listen(page: Page, path: string): number[] {
  const answers: number[] = [];
  page.on('response', reply => {
    if (reply.url().includes(path)) answers.push(reply.status());
  });
  return answers;
}

test('the tabs of a browser sign out and in together', async ({ page, context }) => {
  const { phone, password } = await signUp(page);
  await expect(ownLink(page)).toBeVisible();
  const other = await context.newPage();
  await other.goto('/home');
  await expect(ownLink(other)).toBeVisible();

  await other.getByRole('button', { name: 'خروج' }).click();
  for (const tab of [other, page]) await expect(tab).toHaveURL('/auth/login');
  await page.reload();
  await expect(page).toHaveURL(/\/(auth\/login|welcome)/);

  await page.goto('/auth/login');
  await page.getByLabel('شماره موبایل').fill(phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  for (const tab of [page, other]) await expect(ownLink(tab)).toBeVisible();
});

test('a returning student is in while the server is busy, and signed in once it answers', async ({
  page,
}) => {
  await signUp(page);
  await expect(ownLink(page)).toBeVisible();
  await page.goto('about:blank'); // or what this page still asks would meet the trouble
  const answers = listen(page, '/identity/refresh');
  await controls(page).disturb('/identity/refresh', { status: 503 });
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  await expect.poll(() => answers.slice(0, 2)).toEqual([503, 200]);
});

test('a sign-out without a network holds', async ({ page, context }) => {
  await signUp(page);
  await expect(ownLink(page)).toBeVisible();
  await context.setOffline(true);
  await page.getByRole('button', { name: 'خروج' }).click();
  await expect(ownLink(page)).toBeHidden();

  const signedOut = page.waitForResponse(reply => reply.url().includes('logout') && reply.ok());
  await context.setOffline(false);
  await signedOut;
  await page.goto('/home');
  await expect(page).not.toHaveURL('/home');
});

test('a refused access token is renewed unseen; a revoked session ends at the sign-in page', async ({
  page,
}) => {
  const { phone } = await signUp(page);
  await page.goto('about:blank');
  const { disturb, revoke } = controls(page);
  const answers = listen(page, '/notifications?');
  await disturb('/notifications', { status: 401 });
  await page.goto('/home');
  await expect.poll(() => answers.slice(0, 2)).toEqual([401, 200]);
  await expect(ownLink(page)).toBeVisible();

  await revoke(phone, 'session');
  await page.reload();
  await expect(ownLink(page)).toBeHidden();
  await expect(page).toHaveURL(/\/(auth\/login|welcome)/);
});
