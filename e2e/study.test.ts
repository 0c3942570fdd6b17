import { expect, test } from '@playwright/test';
import { signUp } from './student';

test('a session that the server times goes on after a reload, and counts without its pauses', async ({
  page,
}) => {
  await page.clock.install();
  await signUp(page);
  await page.goto('/study');
  await page.getByRole('button', { name: 'ریاضی', exact: true }).first().click();
  await page.getByRole('button', { name: 'شروع مطالعه' }).click();

  const session = page.getByRole('dialog', { name: 'در حال مطالعه' });
  await expect(session).toContainText('ریاضی');
  await page.reload();
  await expect(session).toContainText('ریاضی');

  await page.clock.runFor(125_000);
  await expect(session.locator('time')).toHaveText(/^02:/); // a busy machine takes some seconds
  await session.getByRole('button', { name: 'توقف' }).click();
  const paused = await session.locator('time').textContent();
  await page.clock.runFor(600_000);
  await expect(session.locator('time')).toHaveText(paused!);
  await expect(session).toContainText('متوقف شده');

  const ended = page.waitForRequest(/\/sessions\/.*\/end$/);
  await session.getByRole('button', { name: 'پایان جلسه' }).click();
  const [minutes = 0, seconds = 0] = paused!.split(':').map(Number);
  expect((await ended).postDataJSON()).toEqual({ activeSeconds: minutes * 60 + seconds });
  await expect(session).toHaveCount(0);
  await expect(page.getByRole('listitem').filter({ hasText: 'ریاضی' })).toBeVisible();
});
