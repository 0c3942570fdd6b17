/*
 * Walks through an exam, two reports, their comparison and the printed and pictured results, on a
 * screen the size of a phone. The steps build on one another: the logged study feeds the exam and
 * the reports, two saved reports are needed for the comparison, and the comparison has to be open
 * before it can be printed. Printing is replaced by a function that writes the sheet's text into
 * the page title, where the test can read it.
 */
import { expect } from '@playwright/test';
import { findFaultsInThemes } from './accessibility';
import { controls } from './controls';
import { test } from './own-server';
import { logElsewhere, signUp } from './student';
import { noon } from './time';

test.use({ viewport: { width: 390, height: 844 } });
test.beforeEach(({ page }) => controls(page).setClock(noon));

test('an exam, reports and their comparison on paper', async ({ page }) => {
  test.slow();
  // What is on the page while it is being printed.
  await page.addInitScript(() => {
    // Installed before the app loads, so its own calls to print end up here. Only direct children
    // of the body count as sheets, and their texts are joined with a bar, so a second sheet would
    // show in the title too.
    window.print = () => {
      const visible = [...document.body.children].filter(each => each.matches('.print-sheet'));
      document.title = visible.map(each => each.textContent.replace(/\s+/g, ' ')).join('|');
    };
  });
  // 95 minutes is the 1 hour and 35 minutes expected later in the summary and on the printed
  // report.
  await logElsewhere(page, await signUp(page), { minutes: 95, subjectName: 'فیزیک' });
  await page.goto('/tavik');
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

  await page.getByRole('tab', { name: 'آزمون' }).click();
  await page.getByLabel('تعداد سؤال').selectOption('۵');
  await button('ساخت آزمون').click();
  // Runs to the five questions chosen above. The last one has no next step and is followed by
  // handing in.
  for (let asked = 1; asked <= 5; asked++) {
    await expect(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', String(asked));
    await page.locator('.choice').first().click();
    if (asked === 1) expect(await findFaultsInThemes(page)).toEqual([]);
    if (asked < 5) await button('بعدی').click();
  }
  await button('ثبت پاسخ‌ها').click();
  await expect(page.getByText('نوبت ۱')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await button('آزمون‌های من').click();
  await expect(button(/آزمون فیزیک/)).toContainText('۱ بار پاسخ داده‌ای');

  await page.getByRole('tab', { name: 'گزارش' }).click();
  await expect(page.getByText('روی‌هم ۱ ساعت و ۳۵ دقیقه')).toBeVisible();
  await button('گزارش جدید').click();
  await expect(page.getByText('گزارش ذخیره‌شده‌ی')).toBeVisible();
  await button('گزارش جدید').click();
  // With one report already saved, asking for another has to be confirmed first.
  await button('بله، بساز').click();
  await button('مقایسه گزارش‌ها').click();
  for (const position of [0, 1]) await page.getByRole('checkbox').nth(position).check();
  await button('مقایسه‌ی ۲ گزارش').click();
  await expect(page.getByRole('img', { name: 'زمان مطالعه در ۲ دوره' })).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);

  await page.getByRole('tab', { name: 'خروجی' }).click();
  await button('چاپ مقایسه‌ی ۲ گزارش').click();
  await expect(page).toHaveTitle(/روند مطالعه‌ی سارا کریمی.*۲ دوره/);
  await button('چاپ یا ذخیره‌ی گزارش').click();
  await expect(page).toHaveTitle(/گزارش مطالعه‌ی سارا کریمی.*۱ ساعت و ۳۵ دقیقه/);
  await button('ساخت تصویر').click();
  await expect(page.getByAltText('پیش‌نمایش تصویر خلاصه')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
});
