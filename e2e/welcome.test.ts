/*
 * Walks the ways into the app as a visitor would: slides, sign-up, setup, log-in and the reset of
 * a forgotten password. Buttons and fields are found by the labels people read, while controls
 * hands over the codes that were sent and makes chosen requests fail. Where the screen is not
 * proof enough, record asks the server what it has kept. Accounts come from signUp, save where
 * filling in the form is itself what is tested.
 */
import { expect, type Page, test } from '@playwright/test';
import type { UserRecord } from '#contract/identity';
import { controls } from './controls';
import { findFaultsInThemes } from './accessibility';
import { newStudent, ownLink, signUp } from './student';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true });
const code = (page: Page) => page.getByLabel('کد تایید شش‌رقمی');
const onPhone = { viewport: { width: 390, height: 664 }, hasTouch: true, isMobile: true };

/** The record of the student who is signed in on this page, as the server has it. */
async function record(page: Page): Promise<UserRecord> {
  // The refresh reply carries the user along with the renewed session. page.request shares its
  // cookies with the page, so no token has to be passed in.
  const headers = { 'X-Auth-Mode': 'cookie' };
  const reply = await page.request.post('/api/v1/identity/refresh', { headers });
  return ((await reply.json()) as { data: { user: UserRecord } }).data.user;
}

test.describe('on a phone', () => {
  test.use(onPhone);

  test('a student who is new here gets from the first slide into the app, with grade and field', async ({
    page,
  }) => {
    const { phone, password } = newStudent();
    await page.goto('/home');
    await expect(page).toHaveURL('/welcome');
    // The taps land at x 40, 90 and 140. The fourth slide is not in the list, as it has no button
    // to skip and another one to go on.
    for (const [i, title] of [/^تاویک/, /^هر لحظه/, /^یاد بگیر/].entries()) {
      await expect(page.getByRole('heading', { level: 1 })).toHaveText(title);
      await button(page, 'بعدی').tap({ position: { x: 40 + i * 50, y: 20 } }); // at one place it would be a double tap
    }
    await expect(button(page, 'رد کردن')).toBeHidden();
    await button(page, 'بزن بریم').tap();

    await expect(page).toHaveURL('/auth/register');
    await field(page, 'نام').fill('سارا');
    // The extra spaces are meant: the record below must hold the full name with single spaces and
    // none at its ends. The field of study typed later is trimmed likewise.
    await field(page, 'نام‌خانوادگی').fill('  کریمی   راد ');
    await field(page, 'شماره موبایل').fill(phone);
    await field(page, 'رمز عبور').fill(password);
    await button(page, 'ایجاد حساب رایگان').tap();
    await expect(page.getByText('فرستاده شد.')).toBeVisible();
    await code(page).fill(await controls(page).readCode(phone));

    await expect(page).toHaveURL('/setup');
    await button(page, 'پشت‌کنکور').tap();
    await button(page, 'سایر').last().tap();
    // The box must take the focus by itself, as the typing that follows goes wherever the focus
    // is.
    await expect(page.getByRole('textbox', { name: 'رشته خود را بنویسید' })).toBeFocused();
    await page.keyboard.type(' علوم و معارف ');
    await button(page, 'ذخیره و ادامه').tap();
    await expect(ownLink(page)).toBeVisible();
    expect(await record(page)).toMatchObject({
      fullName: 'سارا کریمی راد',
      grade: 'پشت‌کنکور',
      field: 'علوم و معارف',
    });
    await page.goto('/welcome');
    await expect(page).toHaveURL('/home');
  });

  test('the slides lead on, back and out, and are shown once', async ({ page }) => {
    await page.goto('/welcome');
    await button(page, 'صفحه 3').tap();
    await expect(button(page, 'صفحه 3')).toHaveAttribute('aria-current', 'step');
    await button(page, 'صفحه 2').tap();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(/^هر لحظه/);
    await button(page, 'رد کردن').tap();
    await expect(page).toHaveURL('/auth/login');
    // Nobody is signed in here, so it is the earlier visit that now sends this address on to the
    // log-in.
    await page.goto('/welcome');
    await expect(page).toHaveURL('/auth/login');
  });
});

test('setup changes nothing else, keeps the choices when saving fails, and leads on for good', async ({
  page,
}) => {
  const { headers } = await signUp(page);
  // The present record is the base, so that the request carries a whole profile. The field is set
  // to see what becomes of it when another grade is chosen.
  const about = { ...(await record(page)), bio: 'عاشق ریاضی', city: 'شیراز', field: 'هنر' };
  const saved = await page.request.put('/api/v1/identity/profile', { headers, data: about });
  // If the server refused this, the test should stop here and not at the comparison further down.
  expect(await saved.text()).toContain('شیراز');

  await page.goto('/setup?returnUrl=%2Factivity');
  await button(page, 'دهم').click();
  // The fault is spent on the first save: the same button, pressed again, gets through.
  await controls(page).injectFault('/identity/profile', { status: 500 });
  await button(page, 'ذخیره و ادامه').click();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(button(page, 'دهم')).toHaveAttribute('aria-pressed', 'true');
  await button(page, 'ذخیره و ادامه').click();
  await expect(page).toHaveURL('/activity');
  // Choosing a grade without a field clears the old field, while bio and city, which setup does
  // not ask for, stay.
  expect(await record(page)).toMatchObject({ bio: 'عاشق ریاضی', city: 'شیراز', grade: 'دهم', field: null });

  await page.goBack();
  await expect(page).not.toHaveURL(/setup/);
  // Decoded, the value begins with two slashes, which a browser reads as another host and not as a
  // path. Such a target must be dropped in favour of the home page.
  await page.goto('/setup?returnUrl=%2F%2Fevil.example');
  await button(page, 'فعلاً رد کنید').click();
  await expect(page).toHaveURL('/home');
});

test('sign-up tells each fault at its place and keeps what was typed', async ({ page, browser }) => {
  // browser.newPage has a context of its own, so the account made there leaves this page signed
  // out.
  const elsewhere = await browser.newPage();
  const { phone } = await signUp(elsewhere);
  await page.goto('/auth/register?returnUrl=%2Factivity');
  await expect(field(page, 'نام')).toBeFocused();
  await button(page, 'ایجاد حساب رایگان').click();
  await expect(page.getByText('نام را وارد کنید.', { exact: true })).toBeVisible();
  await field(page, 'نام').fill('سارا');
  await field(page, 'نام‌خانوادگی').fill('R2D2');
  await field(page, 'شماره موبایل').fill(phone);
  // Enter moves on from the phone number to the password, and so the next text is typed there
  // without a click.
  await page.keyboard.press('Enter');
  await page.keyboard.type('alllettersonly');
  await page.keyboard.press('Enter');
  // Surname and password are both wrong now, and the focus goes to the first of them. Once the
  // surname is mended, the next try stops at the password.
  await expect(field(page, 'نام‌خانوادگی')).toBeFocused();
  await field(page, 'نام‌خانوادگی').fill('کریمی');
  await button(page, 'ایجاد حساب رایگان').click();
  await expect(field(page, 'رمز عبور')).toBeFocused();
  // Lands behind what is already there and makes it alllettersonly1, which now has a digit.
  await page.keyboard.type('1');

  await page.getByRole('link', { name: 'قوانین', exact: true }).click();
  await expect(page.getByRole('dialog', { name: 'قوانین و مقررات' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(field(page, 'نام‌خانوادگی')).toHaveValue('کریمی');
  await expect(field(page, 'رمز عبور')).toHaveValue('alllettersonly1');

  await button(page, 'ایجاد حساب رایگان').click();
  // The count guards against telling the same fault twice, say at the field and again over the
  // form.
  await expect(page.getByText('این شماره قبلاً ثبت شده است')).toHaveCount(1);
  await page.getByRole('link', { name: 'با همین شماره وارد شوید' }).click();
  await expect(page).toHaveURL('/auth/login?returnUrl=%2Factivity');
  // The number came along although the address, compared in full above, does not carry it.
  await expect(field(page, 'شماره موبایل')).not.toHaveValue('');
});

test('sign-up shows who invited, and is closed while the server takes nobody', async ({ page }) => {
  // The route reads this at each request, so changing it later changes the next answer. All else
  // in the config is the server's own.
  let registrationOpen = false;
  await page.route('**/app/config', async route => {
    const reply = await route.fetch();
    const { data, ...rest } = (await reply.json()) as { data: object };
    await route.fulfill({ json: { ...rest, data: { ...data, registrationOpen } } });
  });
  const invite = { code: 'SARA42', inviterFirstName: 'رضا' };
  // Runs at each load, so the invitation is in storage again after the reload below.
  await page.addInitScript(
    kept => localStorage.setItem('ketavo.pendingInvite', kept),
    JSON.stringify(invite),
  );
  await page.goto('/auth/register');
  await expect(page.getByText('ثبت‌نام فعلاً بسته است')).toBeVisible();
  await expect(field(page, 'نام')).toBeDisabled();
  await expect(button(page, 'ایجاد حساب رایگان')).toBeDisabled();

  registrationOpen = true;
  await page.getByRole('link', { name: 'وارد حسابتان شوید' }).click();
  await expect(page).toHaveURL('/auth/login');
  // Starts the app anew, so that it cannot go by a config it got while sign-up was closed.
  await page.reload();
  await page.getByRole('link', { name: 'ثبت‌نام کنید' }).click();
  await expect(field(page, 'نام')).toBeFocused();
  await expect(page.getByText('رضا شما را دعوت کرده')).toBeVisible();
  await expect(page.getByText('SARA42')).toBeVisible();
});

test('a forgotten password is set anew, also when the code expires on the way', async ({ page, browser }) => {
  const elsewhere = await browser.newPage();
  const { phone } = await signUp(elsewhere);
  await elsewhere.close();
  await page.goto('/auth/login');
  await field(page, 'شماره موبایل').fill(phone);
  await button(page, 'فراموشی رمز؟').click();
  await expect(page.getByText('مرحله ۱ از ۳')).toBeVisible();

  // Goes from the first step to the third. The phone number must already be there, brought from
  // the log-in the first time and kept the second. No button follows the code: filling in the last
  // digit sends it.
  const enterCode = async () => {
    await expect(field(page, 'شماره موبایل')).not.toHaveValue('');
    await button(page, 'ارسال کد').click();
    await expect(page.getByText('فرستاده شد.')).toBeVisible();
    await code(page).fill(await controls(page).readCode(phone));
    await expect(page.getByText('مرحله ۳ از ۳')).toBeVisible();
  };
  await enterCode();
  await button(page, 'بازگشت').click({ delay: 150 }); // as long as a hand presses: nothing may move meanwhile
  // Back from the third step leads to the second, not out of the reset.
  await expect(page.getByText('ارسال دوباره')).toBeVisible();
  await code(page).fill(await controls(page).readCode(phone));

  await expect(field(page, 'رمز عبور جدید')).toBeFocused();
  await page.keyboard.type('another horse 2');
  await page.keyboard.press('Enter');
  // The repetition is so far the beginning of the password, «another horse» against «another horse
  // 2». While it is being typed this is no fault; it becomes one when the form is sent.
  await page.keyboard.type('another horse');
  await expect(page.getByText('این رمز با رمز بالا یکی نیست.')).toBeHidden();
  await button(page, 'تغییر رمز عبور').click();
  await expect(page.getByText('این رمز با رمز بالا یکی نیست.')).toBeVisible();
  await expect(field(page, 'تکرار رمز عبور')).toBeFocused();
  await page.keyboard.type(' 2');
  // Takes out the zero-width non-joiner in the first word. Spelled this way, too, the refusal has
  // to lead back to the first step and be shown as it came.
  const message = 'تلاش‌های ناموفق زیاد بود. کد تازه بگیرید.'.replace('\u200c', ''); // as some write it
  await controls(page).injectFault('/identity/forgot-password', { status: 400, message });
  await page.keyboard.press('Enter');
  await expect(page.getByText('مرحله ۱ از ۳')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveText(message);

  await enterCode();
  // Nothing is typed between the new code and this click, so both password fields must have kept
  // their text on the way back.
  await button(page, 'تغییر رمز عبور').click();
  await expect(page).toHaveTitle('رمز عبور عوض شد | کتاوو');
  await button(page, 'ورود به حساب').click();
  await field(page, 'رمز عبور').fill('another horse 2');
  await page.keyboard.press('Enter');
  await expect(ownLink(page)).toBeVisible();
});

test('nothing on the way in shuts anybody out', async ({ page }) => {
  // Triples the time allowed, for the seven checks that follow.
  test.slow();
  await page.goto('/welcome');
  for (const slide of [1, 2, 3, 4]) {
    await button(page, `صفحه ${slide}`).click();
    // The second argument is put into the failure message, which would otherwise not say which
    // slide was at fault.
    expect(await findFaultsInThemes(page), `slide ${slide}`).toEqual([]);
  }
  await button(page, 'بزن بریم').click();
  await button(page, 'ایجاد حساب رایگان').click();
  await field(page, 'رمز عبور').fill('k');
  expect(await findFaultsInThemes(page), 'sign-up').toEqual([]);
  await page.getByRole('link', { name: 'وارد حسابتان شوید' }).click();
  await button(page, 'فراموشی رمز؟').click();
  await expect(page.getByText('مرحله ۱ از ۳')).toBeVisible();
  expect(await findFaultsInThemes(page), 'reset').toEqual([]);

  await signUp(page);
  await page.goto('/setup');
  await button(page, 'دهم').click();
  // Brings up the text box for a field of one's own, so that it is part of the check.
  await button(page, 'سایر').last().click();
  expect(await findFaultsInThemes(page), 'setup').toEqual([]);
});
