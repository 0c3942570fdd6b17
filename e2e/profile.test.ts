/*
 * Edits a student's profile in the browser and compares the result with the record that the server
 * gives out. `recordOf` reads that record over the API before and after, so a test can demand that
 * everything it did not edit is unchanged. Around this stand tests of drafts kept over a reload,
 * of the Back button with open dialogs, of pictures and colours that are saved at once, and of the
 * roadmap, badges and yearly heatmap. Where order matters, listening starts before the click that
 * causes the answer.
 */
import { expect, type Page } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { disturb, fail } from './disturb';
import { test } from './own-server';
import { logElsewhere, signUp } from './student';
import { noon, waitForBriefText, setTime } from './time';

/**
 * Taken from `signUp` itself, so the type follows whatever that function returns.
 */
type Student = Awaited<ReturnType<typeof signUp>>;

/**
 * Asks with the student's own headers and past the screen, so what the page merely displays cannot
 * pass for what is stored.
 */
async function recordOf(page: Page, { headers }: Student) {
  const reply = await page.request.get('/api/v1/identity/me', { headers });
  return ((await reply.json()) as { data: Record<string, unknown> }).data;
}

/**
 * The dialog is returned as a locator, which is looked up at each use. It therefore still fits
 * after the editor was closed and opened again.
 */
async function openEditor(page: Page) {
  await page.getByRole('button', { name: 'ویرایش پروفایل' }).click();
  return page.getByRole('dialog', { name: 'ویرایش پروفایل' });
}

test('keeps all that is edited as it was typed, and changes nothing else', async ({ page }) => {
  const student = await signUp(page);
  const before = await recordOf(page, student);
  // Part of the phone number keeps the username apart from those of students with other numbers.
  const name = `sara_${student.phone.slice(2)}`;
  await page.goto('/profile');

  const editor = await openEditor(page);
  // The keys are the names in the server's record and the labels those on the screen. One table
  // thus fills the form and later gives the expected record.
  const fields: Record<string, [label: string, text: string]> = {
    lastName: ['نام خانوادگی', 'رستمی'],
    username: ['نام کاربری', name],
    headline: ['عنوان کوتاه', 'کنکوری ۱۴۰۶'],
    bio: ['درباره من', 'صبح‌ها زیست،\nعصرها تست 🌱'],
    grade: ['پایه یا مقطع', 'دوازدهم'],
    field: ['رشته', 'تجربی'],
    school: ['محل تحصیل', 'دبیرستان پروین'],
    targetGoal: ['هدف اصلی', 'پزشکی شیراز'],
  };
  for (const [label, text] of Object.values(fields)) await editor.getByLabel(label).fill(text);
  await editor.getByRole('combobox', { name: 'شهر' }).fill('شیراز');
  // The suggestions must have come before the arrow key is pressed, or there would be nothing to
  // move to.
  await expect(editor.getByRole('option', { name: 'شیراز' })).toBeVisible();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(editor.getByText('از فهرست شهرها انتخاب شده')).toBeVisible();
  await editor.getByRole('button', { name: 'انتخاب تاریخ تولد' }).click();
  await page.getByRole('button', { name: '۱', exact: true }).click();
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await editor.getByRole('tab', { name: 'شبکه‌ها' }).click();
  await editor.getByLabel('اینستاگرام').fill('@sara');
  // A wrong link is left on one tab while another is open, so saving has to lead back to the field
  // as well as refuse.
  await editor.getByLabel('وب‌سایت').fill('not a link');
  await editor.getByRole('tab', { name: 'حریم خصوصی' }).click();
  await editor.getByRole('switch', { name: 'نمایش آمار' }).click();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  const save = editor.getByRole('button', { name: 'ذخیره تغییرها' });
  await save.click();
  await expect(editor.getByLabel('وب‌سایت')).toBeFocused();
  await expect(editor.getByText('این لینک درست نیست.')).toBeVisible();
  await editor.getByLabel('وب‌سایت').fill('example.com');
  // The message is brief, so the wait for it starts before the click.
  const told = waitForBriefText(page, 'پروفایلت به‌روز شد.');
  await save.click();
  await told;
  await expect(editor).toBeHidden();

  await page.reload();
  await expect(page.getByRole('heading', { name: 'سارا رستمی' })).toBeVisible();
  const after = await recordOf(page, student);
  // Later entries replace those of `before`, and all others must be equal to it. From `fields` the
  // label is dropped: `grade: [label, text]` becomes `grade: text`. Ids and the birth date depend
  // on the server's data and the current month, so their form is checked, not their value.
  expect(after).toEqual({
    ...before,
    ...Object.fromEntries(Object.entries(fields).map(([field, [, text]]) => [field, text])),
    fullName: 'سارا رستمی',
    handle: name,
    city: 'شیراز',
    cityId: expect.any(String),
    provinceId: expect.any(String),
    birthDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
    instagramUrl: '@sara',
    websiteUrl: 'example.com',
    showStats: false,
  });

  // Saving it once more with one other word changes that word alone.
  await openEditor(page);
  await editor.getByLabel('عنوان کوتاه').fill('عاشق زیست');
  await save.click();
  await expect(editor).toBeHidden();
  // Compared with the record after the first saving, so a second saving that emptied or rewrote
  // another field would fail here.
  expect(await recordOf(page, student)).toEqual({ ...after, headline: 'عاشق زیست' });
});

test('an open form changes only what was edited in it, whatever was changed elsewhere meanwhile', async ({
  page,
}) => {
  const student = await signUp(page);
  await page.goto('/profile');
  // Opened before the changes below, so the form still holds the former username and privacy
  // settings.
  const editor = await openEditor(page);
  const { headers } = student;
  const put = (path: string, data: object) => page.request.put(`/api/v1/identity/${path}`, { headers, data });
  await page.request.post('/api/v1/identity/username', { headers, data: { username: `s${student.phone}` } });
  const flags = {
    isPublic: false,
    showActivity: false,
    showStats: true,
    showTimeline: true,
    showBadges: true,
  };
  await put('profile/privacy', flags);
  // Taken after the changes from elsewhere and before saving. If the form sent all it holds, it
  // would put the old values back and differ from this record.
  const elsewhere = await recordOf(page, student);

  await editor.getByLabel('درباره من').fill('عاشق زیست');
  await editor.getByRole('button', { name: 'ذخیره تغییرها' }).click();
  await expect(editor).toBeHidden();
  expect(await recordOf(page, student)).toEqual({ ...elsewhere, bio: 'عاشق زیست' });
});

test('what was typed into the editors is still there after a reload, until they are closed', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/profile');
  // Searches the whole storage as one text, so the key of the draft need not be known. This works
  // for words without quotation marks or line breaks, which JSON would write differently.
  const reload = async (typed: string) => {
    await page.waitForFunction(text => JSON.stringify(localStorage).includes(text), typed);
    await page.reload();
  };
  const bio = page.getByLabel('درباره من');
  await openEditor(page);
  await bio.fill('عاشق زیست');
  await reload('عاشق زیست');
  await openEditor(page);
  // This editor opens with the stored text, which is empty, and offers the draft by a button
  // instead of filling it in.
  await expect(bio).toHaveValue('');
  await page.getByRole('button', { name: 'بازگرداندن' }).click();
  await expect(bio).toHaveValue('عاشق زیست');
  await page.keyboard.press('Escape');
  // Closing without saving throws the draft away too, so the next opening has nothing to offer.
  await page.getByRole('button', { name: 'بستن بدون ذخیره' }).click();
  await openEditor(page);
  await expect(page.getByRole('button', { name: 'بازگرداندن' })).toBeHidden();
  await expect(bio).toHaveValue('');
  // Nothing was edited this time, so Escape closes the editor without a question.
  await page.keyboard.press('Escape');

  const add = page.getByRole('button', { name: 'افزودن', exact: true });
  const title = page.getByRole('dialog', { name: 'لحظه‌ی مهم تازه' }).getByLabel('عنوان');
  await add.click();
  await title.fill('تراز ۶۸۰۰');
  await reload('تراز ۶۸۰۰');
  await add.click();
  // Unlike the profile editor, this one puts the draft back by itself.
  await expect(title).toHaveValue('تراز ۶۸۰۰');
});

test('Back asks about unsaved changes too', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  // Reached by a link within the app, so that Back has the home screen to return to without a new
  // page load.
  await page.getByRole('link', { name: 'پروفایل سارا' }).click();
  const bio = (await openEditor(page)).getByLabel('درباره من');
  await bio.fill('عاشق زیست');
  const question = page.getByRole('dialog', { name: 'تغییرها ذخیره نشده‌اند' });
  // The first Back brings the question, the second takes the question away and keeps the text, and
  // the third asks again.
  await page.goBack();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  await expect(bio).toHaveValue('عاشق زیست');
  await page.goBack();
  await question.getByRole('button', { name: 'بستن بدون ذخیره' }).click();
  await expect(bio).toBeHidden();
  await expect(page).toHaveURL(/profile$/);
  // One step must be enough: the questions and the editor may leave no extra entries in the
  // history.
  await page.goBack();
  await expect(page).toHaveURL(/home$/);
});

test('Back closes a dialog first, also where one was open before the page was loaded anew', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/home');
  await page.getByRole('link', { name: 'پروفایل سارا' }).click();
  const signOut = page.getByRole('button', { name: 'خروج از حساب' });
  // Either role is accepted, so the test does not depend on which kind of dialog asks.
  const question = page.getByRole('dialog').or(page.getByRole('alertdialog'));
  // Opened and closed before the reload, so that the history has already carried a dialog when the
  // page starts anew.
  await signOut.click();
  await page.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  await page.reload();
  await signOut.click();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toHaveCount(0);
  await expect(page).toHaveURL(/profile$/);
  // Leads home at once, which shows that neither the dialog before the reload nor the one after it
  // left a step behind.
  await page.goBack();
  await expect(page).toHaveURL(/home$/);
});

test('a taken username is told at its field, and what was typed stays', async ({ page, browser }) => {
  // A page made by the browser itself has its own context, so the second student's session does
  // not mix with that of `page`.
  const other = await browser.newPage();
  const { phone, headers } = await signUp(other, 'رضا');
  const taken = `reza_${phone.slice(2)}`;
  await other.request.post('/api/v1/identity/username', { headers, data: { username: taken } });
  await other.close();
  await signUp(page);
  await page.goto('/profile');
  await page.getByRole('button', { name: /یک نام کاربری بساز/ }).click();
  const username = page.getByLabel('نام کاربری');
  await expect(username).toBeFocused();
  // Typed in capitals, the name still counts as taken, and the field has to keep the capitals as
  // they were typed.
  await username.fill(taken.toUpperCase());
  await page.getByRole('button', { name: 'ذخیره تغییرها' }).click();
  await expect(username).toHaveAttribute('aria-invalid', 'true');
  await expect(username).toHaveValue(taken.toUpperCase());
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'بستن بدون ذخیره' }).click();
  await expect(username).toBeHidden();
});

test('changes the look at once, with ready-made pictures and photos', async ({ page }) => {
  const student = await signUp(page);
  const before = await recordOf(page, student);
  await page.goto('/profile');
  await page.getByRole('button', { name: 'تغییر عکس پروفایل' }).click();
  const editor = page.getByRole('dialog', { name: 'ویرایش پروفایل' });
  // Makes a new wait for each change. A single shared one would already be fulfilled by the first
  // answer.
  const saved = () => page.waitForResponse(/identity\/profile\/appearance$/);
  const coverSaved = saved();
  // The cover and the colour are sent at the click itself, without the button that saves the form.
  await editor.getByRole('button', { name: 'اقیانوس' }).click();
  await coverSaved;
  const color = editor.getByRole('button', { name: /^رنگ #/ }).nth(3);
  const colorSaved = saved();
  await color.click();
  await expect(color).toHaveAttribute('aria-pressed', 'true');
  await colorSaved;

  // The second file field is the one for the profile picture, as the message and `avatarUrl` below
  // show.
  const chooser = editor.locator('input[type=file]').nth(1);
  const send = editor.getByRole('button', { name: 'بارگذاری' });
  // Name and type claim a picture but the content is plain text, so it has to be refused for what
  // it contains.
  await chooser.setInputFiles({ name: 'note.png', mimeType: 'image/png', buffer: Buffer.from('no picture') });
  await send.click();
  await expect(editor.getByRole('alert')).toBeVisible();
  // The path is relative to the folder in which the tests are started.
  await chooser.setInputFiles('client/public/icons/icon-96.png');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  const told = waitForBriefText(page, 'عکس پروفایلت عوض شد.');
  await send.click();
  await told;
  await page.keyboard.press('Escape');

  await page.reload();
  // Checked after a reload, so the picture comes from the saved profile and not from the preview
  // in the editor.
  await expect(page.getByRole('img', { name: 'سارا کریمی' }).first()).toBeVisible();
  expect(await recordOf(page, student)).toEqual({
    ...before,
    coverPreset: 'ocean',
    accentColor: expect.stringMatching(/^#/),
    avatarUrl: expect.stringContaining('/'),
  });
});

test("the editor can be read in the dark, where it keeps the owner's colour", async ({ page }) => {
  await signUp(page);
  // Written before the visit, so that the profile is loaded with the dark look from the start.
  await page.evaluate(() => localStorage.setItem('ketavo_theme_mode', 'dark'));
  await page.goto('/profile');
  await expect(await openEditor(page)).toBeVisible();
  // The dark look must be in place before the scan, or the contrast of the light one would be
  // judged.
  await expect(page.locator('html')).toHaveAttribute('data-mode', 'dark');
  expect(await findAccessibilityFaults(page)).toEqual([]);
});

test('writes the roadmap, and shows study by year, hour and badge', async ({ page }) => {
  // Noon is far from a change of date, on which the word for today and the count of active days
  // rest.
  await setTime(page, noon);
  const student = await signUp(page);
  await logElsewhere(page, student, { minutes: 90, ago: 10 });
  await page.goto('/profile');
  const heatmap = page.locator('app-contribution-heatmap');
  // The 90 minutes logged above, written as one hour and 30 minutes.
  await expect(heatmap).toContainText('۱ ساعت و ۳۰ دقیقه');
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'افزودن', exact: true }).click();
  const editor = page.getByRole('dialog', { name: 'لحظه‌ی مهم تازه' });
  await editor.getByRole('button', { name: 'ذخیره' }).click();
  // Saving without a title keeps the editor open and leads to the field that is missing.
  await expect(editor.getByLabel('عنوان')).toBeFocused();
  await editor.getByLabel('عنوان').fill('تراز ۶۸۰۰');
  await editor.getByRole('button', { name: 'آزمون' }).click();
  await editor.getByLabel('لینک').fill('example.com/exam');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await editor.getByRole('button', { name: 'ذخیره' }).click();
  // Found by its title, which the later edit leaves alone, so the locator fits until the deletion.
  const moment = page.getByRole('listitem').filter({ hasText: 'تراز ۶۸۰۰' });
  await expect(moment).toContainText('امروز');
  // The address was typed without a scheme; the link has one, as the browser would otherwise take
  // it for a path within the app.
  await expect(moment.getByRole('link')).toHaveAttribute('href', 'https://example.com/exam');

  await moment.getByRole('button', { name: 'ویرایش' }).click();
  await page.getByRole('switch', { name: 'نمایش عمومی' }).click();
  await page.getByRole('button', { name: 'ذخیره', exact: true }).click();
  await expect(moment).toContainText('خصوصی');
  // After the reload the mark for private can come from the server alone.
  await page.reload();
  await expect(moment).toContainText('خصوصی');
  await page.getByRole('tab', { name: 'نقشه راه' }).click();
  await moment.getByRole('button', { name: 'حذف' }).click();
  await page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog'))
    .getByRole('button', { name: 'حذف' })
    .click();
  await expect(moment).toBeHidden();

  await page.getByRole('tab', { name: 'نشان‌ها' }).click();
  await page.getByRole('button', { name: 'ده ساعته، قفل است' }).click();
  // The badge asks for ten hours, which is 600 minutes; 90 of them are 15 percent.
  await expect(page.getByText('۱۵٪ انجام شده')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await page.getByRole('tab', { name: 'فعالیت' }).click();
  await expect(page.locator('app-activity-radar')).toContainText('درس می‌خوانی');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  const years = heatmap.getByRole('group', { name: 'انتخاب سال' }).getByRole('button');
  // The year that was chosen last shows, whatever comes first.
  let answer = () => {};
  const held = new Promise<void>(resolve => (answer = resolve));
  // Holds the first request for a year until `answer` is called and then lets it through. Later
  // requests are not caught, so the second choice can be answered before the first.
  await page.route(/analytics\/heatmap/, route => held.then(() => route.continue()), { times: 1 });
  await years.nth(1).click();
  await expect(years.nth(1)).toHaveAttribute('aria-pressed', 'true');
  await years.first().click();
  // Released after the other year was chosen, so the older answer comes last and must not replace
  // the newer choice.
  answer();
  await expect(years.first()).toHaveAttribute('aria-pressed', 'true');
  // Tells the years apart: the logged day lies in the first one, while the second has no activity,
  // as the end of this test shows.
  await expect(heatmap).toContainText('۱ روز فعال');

  // A year that does not come leaves the one that is here under its own name.
  const mend = await disturb(page, /analytics\/heatmap/, { meet: fail });
  await years.nth(1).click();
  await expect(page.getByText('آخرین اطلاعات نشان داده می‌شود')).toBeVisible();
  await expect(heatmap).toContainText('۱ روز فعال');
  // The mark goes back to the year whose figures are still shown, so that figures and name belong
  // together.
  await expect(years.first()).toHaveAttribute('aria-pressed', 'true');
  mend();
  await page.getByRole('button', { name: 'دوباره بزن' }).click();
  // Trying again asks for the year that failed, not for the one that stayed on the screen.
  await expect(years.nth(1)).toHaveAttribute('aria-pressed', 'true');
  await expect(heatmap).toContainText('بدون فعالیت');
});
