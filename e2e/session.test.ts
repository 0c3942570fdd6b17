/*
 * Follows a session through sign-out, server faults, lost networks and a change of student. Faults
 * are set up through the test controls, the browser context or a held route, and the tests then
 * look at the address, the student's own link and the statuses of the answers. Listeners and
 * faults come before the step that causes the requests, since earlier answers are not seen
 * afterwards.
 */
import { expect, type Page, test } from '@playwright/test';
import { controls } from './controls';
import { ownLink, signUp, signUpElsewhere } from './student';

/** The statuses of the answers to come. */
function listen(page: Page, path: string): number[] {
  // The caller gets this array while it is still empty, and it fills as answers arrive. Therefore
  // callers poll it.
  const answers: number[] = [];
  page.on('response', reply => {
    if (reply.url().includes(path)) answers.push(reply.status());
  });
  return answers;
}

test('the tabs of a browser sign out and in together', async ({ page, context }) => {
  const { phone, password } = await signUp(page);
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  // A page of the same context shares cookies and storage with the first, as a second tab does.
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
  // The second tab is not touched after the sign-in, so it has to learn of it by itself.
  for (const tab of [page, other]) await expect(ownLink(tab)).toBeVisible();
});

test('a returning student is in while the server is busy, and signed in once it answers', async ({
  page,
}) => {
  await signUp(page);
  const answers = listen(page, '/identity/refresh');
  await controls(page).injectFault('/identity/refresh', { status: 503 });
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  // The link was visible although the first renewal failed with 503. Just the first two answers
  // are compared, as later renewals may follow.
  await expect.poll(() => answers.slice(0, 2)).toEqual([503, 200]);
});

test('a sign-out without a network holds', async ({ page, context }) => {
  await signUp(page);
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  await context.setOffline(true);
  await page.getByRole('button', { name: 'خروج' }).click();
  await expect(ownLink(page)).toBeHidden();

  // The wait starts while the network is still off, because the owed request may go out as soon as
  // it returns. Only a successful answer counts.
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
  const { injectFault, revoke } = controls(page);
  // The question mark limits this to requests for the list with a query, leaving out other
  // addresses below the same path.
  const answers = listen(page, '/notifications?');
  await injectFault('/notifications', { status: 401 });
  await page.goto('/home');
  await expect.poll(() => answers.slice(0, 2)).toEqual([401, 200]);
  await expect(ownLink(page)).toBeVisible();

  await revoke(phone, 'session');
  await page.reload();
  await expect(ownLink(page)).toBeHidden();
  await expect(page).toHaveURL(/\/(auth\/login|welcome)/);
});

test('what one student asked for and waits for the session is not done for the next one', async ({
  page,
}) => {
  const other = await signUpElsewhere(page, 'رضا');
  await signUp(page);
  await page.goto('/planning');
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();

  // The empty function gives the variable a value at once. The promise puts its own `resolve`
  // there, so that the test can let the answer go later.
  let release = () => {};
  const held = new Promise<void>(resolve => (release = resolve));
  await page.route(
    '**/identity/refresh',
    async route => {
      // The server handles the renewal at once, and just its answer is held back. So the first
      // student's request waits for a session that does exist on the server. With `times: 1` later
      // renewals pass freely.
      const response = await route.fetch();
      await held;
      await route.fulfill({ response }).catch(() => undefined); // nobody may be waiting any more
    },
    { times: 1 },
  );
  await page.evaluate(() => {
    // Moves only what `Date.now` tells, by 19 minutes; timers run on as before. The change ends
    // with this document.
    const { now } = Date;
    Date.now = () => now() + 19 * 60_000; // the token has to be renewed before the next request
  });
  const todos: string[] = [];
  page.on('request', request => {
    if (request.method() === 'POST' && request.url().endsWith('/todos')) todos.push(request.url());
  });
  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  await page.getByLabel('عنوان وظیفه').fill('وظیفه‌ی سارا');
  await page.getByRole('button', { name: 'افزودن', exact: true }).click();
  await page.getByRole('button', { name: 'خروج' }).click();
  await page.getByLabel('شماره موبایل').fill(other.phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(other.password);
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  await expect(ownLink(page, 'رضا')).toBeVisible();
  // Let go only now that the second student is in, which is when a leftover request could land in
  // the wrong account.
  release();

  await page.getByRole('link', { name: 'برنامه‌ریزی' }).first().click();
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();
  expect(todos).toEqual([]);
});
