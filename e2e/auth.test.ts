/*
 * Takes students through signing up and signing in, by password and by SMS code, including lost
 * answers, refusals and a missing network. Most tests open an account by a direct request, go
 * through the page's forms, and read the code that was sent through controls. Success shows in the
 * student's own link or in an address that has left the auth pages. Faults are set up just before
 * the step they are meant for, so that earlier requests still go through.
 */
import { expect, type Page, type Route, test } from '@playwright/test';
import { controls } from './controls';
import { findAccessibilityFaults } from './accessibility';
import { disturb } from './disturb';
import { newStudent, ownLink } from './student';

/**
 * Without hasTouch, Playwright's tap() throws.
 */
const onPhone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

const number = (page: Page) => page.getByLabel('شماره موبایل');
const password = (page: Page) => page.getByLabel('رمز عبور', { exact: true });
const code = (page: Page) => page.getByLabel('کد تایید شش‌رقمی');
const boxes = (page: Page) => page.locator('app-otp-input .boxes');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * In JavaScript \d matches Latin digits alone, so spaces and Persian digits stay as they are:
 * '0912' becomes '۰۹۱۲'.
 */
const persian = (digits: string) => digits.replace(/\d/g, digit => '۰۱۲۳۴۵۶۷۸۹'[Number(digit)]!);
/**
 * Always six digits and never the right ones, even if the code happens to be 111111.
 */
const wrongCode = (right: string) => (right === '111111' ? '222222' : '111111');

/** An account that was opened elsewhere; its number is verified with the first code. */
async function account(page: Page) {
  const student = newStudent();
  const reply = await page.request.post('/api/v1/identity/register', { data: student });
  // Stops here if the registration fails, rather than later with a puzzling error on the sign-in
  // page.
  expect(reply.ok()).toBe(true);
  return student;
}

/** Each tab has a field for the number: typed too soon, it goes into the one that is about to leave. */
async function sendBySms(page: Page, phone: string) {
  await expect(button(page, 'ارسال کد')).toBeVisible();
  await number(page).fill(phone);
  await button(page, 'ارسال کد').click();
}

async function askForCode(page: Page, phone: string) {
  await page.getByRole('tab', { name: 'ورود با پیامک' }).click();
  await sendBySms(page, phone);
  // Callers read the code right after this, so it has to have been sent by then.
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
}

test.describe('on a phone', () => {
  // Holds for this group alone; the tests after it run with the default screen.
  test.use(onPhone);

  test('a new student signs up and is inside the app with one code', async ({ page }) => {
    const { phone, password: secret } = newStudent();
    await page.goto('/auth/login?returnUrl=%2Fhome&reason=expired');
    await page.getByRole('link', { name: 'ثبت‌نام کنید' }).click();
    await expect(page).toHaveURL('/auth/register?returnUrl=%2Fhome&reason=expired');
    await page.getByLabel('نام', { exact: true }).fill('سارا');
    await page.getByLabel('نام‌خانوادگی').fill('کریمی');
    await number(page).fill(phone);
    await password(page).fill(secret);
    await button(page, 'ایجاد حساب رایگان').click();

    // The code is on its way without another tap, and back leads to the form that was left.
    await expect(page).toHaveURL('/auth/otp?returnUrl=%2Fhome&step=code');
    await expect(page).toHaveTitle('کد تأیید | کتاوو');
    await expect(page.getByText('فرستاده شد.')).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL('/auth/register?returnUrl=%2Fhome&reason=expired');
    await expect(page.getByLabel('نام', { exact: true })).toBeVisible(); // the address is there before the form
    await page.goForward();
    // The step is gone from the address: on the way forward the page asks for the number again,
    // already filled in, instead of showing the boxes for a code.
    await expect(page).toHaveURL('/auth/otp?returnUrl=%2Fhome');
    // Groups the eleven digits by 4, 3 and 4, as the field does: 09123456789 becomes '۰۹۱۲ ۳۴۵
    // ۶۷۸۹'.
    await expect(number(page)).toHaveValue(persian(phone).replace(/(.{4})(.{3})/, '$1 $2 '));

    await button(page, 'ارسال کد').click();
    await expect(page.getByText('فرستاده شد.')).toBeVisible();
    // No button is pressed afterwards: the sixth digit sends the code.
    await code(page).pressSequentially(persian(await controls(page).readCode(phone)));
    await expect(page).not.toHaveURL(/auth/);
  });

  test('a code whose answer was lost is taken at the second try', async ({ page }) => {
    const { phone } = await account(page);
    await page.goto('/auth/login');
    await askForCode(page, phone);
    const lose = async (route: Route) => {
      // The server gets the request and accepts the code, but the page sees a network failure. The
      // second try therefore brings a code that has been used already, and must still get in.
      await route.fetch();
      await route.abort();
    };
    await page.route('**/identity/otp/verify', lose, { times: 1 });
    await code(page).pressSequentially(await controls(page).readCode(phone));
    await button(page, 'تلاش دوباره').click();
    await expect(page).not.toHaveURL(/auth/);
  });

  test('a number keeps its caret, whatever its digits and however it comes', async ({ page }) => {
    await page.goto('/auth/login');
    const field = number(page);
    const caret = () => field.evaluate((input: HTMLInputElement) => input.selectionStart);
    for (const typed of ['09123456789', '۰۹۱۲۳۴۵۶۷۸۹', '٠٩١٢٣٤٥٦٧٨٩', '+98 912-345-6789', '9123456789']) {
      await field.fill(typed);
      await expect(field, typed).toHaveValue('۰۹۱۲ ۳۴۵ ۶۷۸۹');
    }
    // Position 5 is just after the first space. Backspace there takes away the 2 before the space,
    // the rest moves up, and the caret stands at 3, after '۰۹۱'. Typing 2 restores the number and
    // puts the caret at 4, before the space. A field that merely formatted its value anew would
    // throw the caret to the end.
    await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(5, 5));
    await field.press('Backspace'); // the space: the digit before it is meant
    await expect(field).toHaveValue('۰۹۱۳ ۴۵۶ ۷۸۹');
    await expect.poll(caret).toBe(3);
    await field.press('2');
    await expect(field).toHaveValue('۰۹۱۲ ۳۴۵ ۶۷۸۹');
    await expect.poll(caret).toBe(4);

    // In the number field Enter leads on to the password instead of sending a form that is half
    // empty.
    await field.press('Enter');
    await expect(password(page)).toBeFocused();
    await page.getByRole('tab', { name: 'ورود با پیامک' }).click();
    await expect(field).toHaveValue('۰۹۱۲ ۳۴۵ ۶۷۸۹');

    await field.fill('0912');
    await expect(page.getByText('شماره باید ۱۱ رقم باشد.')).toBeHidden(); // while it is being typed
    // Tapping elsewhere takes the focus from the field, and with that the number counts as
    // finished.
    await page.getByRole('heading', { level: 1 }).tap();
    await expect(page.getByText('شماره باید ۱۱ رقم باشد.')).toBeVisible();
  });

  test('signs in with a code, after a wrong one and a pasted message', async ({ page }) => {
    const { phone } = await account(page);
    await page.goto('/auth/login');
    await askForCode(page, phone);
    const right = await controls(page).readCode(phone);

    await code(page).pressSequentially(wrongCode(right));
    await expect(page.getByRole('alert')).toHaveText('کد درست نیست. دوباره بنویسید.');
    // The boxes are emptied and keep the focus, so that the next code can be entered straight
    // away.
    await expect(boxes(page)).toHaveText('');
    await expect(code(page)).toBeFocused();
    // An event made by script inserts no text by itself, so the page has to read the clipboard
    // data. The message also holds the 2 of "2 minutes" and Persian digits, so the code must be
    // picked out and converted.
    await code(page).evaluate(
      (input, text) => {
        const clipboardData = new DataTransfer();
        clipboardData.setData('text/plain', text);
        input.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
      },
      `کد ورود شما به کتاوو: ${persian(right)}\nتا ۲ دقیقه`,
    );
    await expect(ownLink(page)).toBeVisible();
  });

  test('a code entered while another is being sent is checked afterwards', async ({ page }) => {
    const { phone } = await account(page);
    // Has to come before the page is opened, so that its timers are made on this clock.
    await page.clock.install();
    await page.goto('/auth/login');
    await askForCode(page, phone);
    await page.clock.runFor(61_000);

    // The promise sets this at once, before the route can use it. The empty function is there for
    // the type checker.
    let refuse = () => {};
    const entered = new Promise<void>(resolve => (refuse = resolve));
    await page.route('**/otp/send', async route => {
      await entered;
      await route.fulfill({ status: 429, json: { success: false, message: 'کمی صبر کنید.' } });
    });
    await button(page, 'ارسال دوباره').click();
    // This is the code of the first message, as the second request is still held back. It must not
    // be thrown away when that request is refused.
    await code(page).fill(await controls(page).readCode(phone));
    await expect(page.getByText('در حال بررسی کد')).toBeVisible();
    refuse();
    await expect(ownLink(page)).toBeVisible();
  });

  test('without a network a code stays, and is checked when the network is back', async ({ page }) => {
    const { phone } = await account(page);
    await page.goto('/auth/login');
    await askForCode(page, phone);
    const right = await controls(page).readCode(phone);

    await page.route('**/otp/verify', route => route.abort(), { times: 1 });
    await code(page).fill(right);
    await expect(page.getByRole('alert')).toContainText('اینترنت وصل نیست.');
    await page.context().setOffline(true);
    // The page has to know that it is offline before the button is pressed, or the try would test
    // something else.
    await page.waitForFunction(() => !navigator.onLine);
    await button(page, 'تلاش دوباره').click();
    await expect(boxes(page)).toHaveText(persian(right));
    await page.context().setOffline(false);
    await page.waitForFunction(() => navigator.onLine);
    await button(page, 'تلاش دوباره').click();
    await expect(ownLink(page)).toBeVisible();
  });

  test('what a bad line held back comes by itself when it is needed', async ({ page }) => {
    await page.clock.install();
    await disturb(page, /sms-login-.*js/, { times: 4 });
    await page.goto('/auth/login');
    await page.getByRole('tab', { name: 'ورود با پیامک' }).click();
    // Nothing is clicked any more, so the page must fetch its script again by itself. Each round
    // passes 20 seconds of its clock, which skips the pauses between the tries.
    await expect(async () => {
      await page.clock.runFor(20_000);
      await expect(button(page, 'ارسال کد')).toBeVisible({ timeout: 1000 });
    }).toPass();
  });

  test('takes the code from the message itself, where the phone hands it over', async ({ page }) => {
    await page.addInitScript(() => {
      // Stands in for the WebOTP call of the browser: it answers a request for an SMS code once
      // the test posts a message, and fails when the page aborts it. Other requests for
      // credentials stay unanswered.
      const get = ({ otp, signal }: { otp?: { transport: string[] }; signal?: AbortSignal }) =>
        new Promise((resolve, reject) => {
          signal?.addEventListener('abort', reject);
          addEventListener('message', ({ data: code }: MessageEvent<string>) => {
            if (otp?.transport[0] === 'sms') resolve({ code });
          });
        });
      Object.assign(globalThis, { OTPCredential: class {} });
      // navigator.credentials has no setter, so a plain assignment would not replace it.
      Object.defineProperty(navigator, 'credentials', { value: { get } });
    });
    const { phone } = await account(page);
    await page.goto('/auth/login');
    await askForCode(page, phone);
    const right = await controls(page).readCode(phone);

    // It takes the place of one that stands there still, as the network was gone.
    await page.route('**/otp/verify', route => route.abort(), { times: 1 });
    await code(page).fill(wrongCode(right));
    await expect(page.getByRole('alert')).toContainText('اینترنت وصل نیست.');
    await page.evaluate(message => postMessage(message), right);
    await expect(ownLink(page)).toBeVisible();
  });

  test('the button of the form comes into view above the keyboard', async ({ page }) => {
    await page.setViewportSize({ width: 390, height: 440 }); // as when a keyboard has taken its room
    await page.goto('/auth/login');
    await expect(page.getByText('با شماره موبایل و رمز عبور')).toBeHidden();
    await password(page).tap();
    // A ratio of 1 asks for the whole button, not just an edge of it.
    await expect(button(page, 'ورود به حساب')).toBeInViewport({ ratio: 1 });
    await expect(password(page)).toBeInViewport({ ratio: 1 });
  });
});

test('tells beside the form how many learn here, with one question to the server', async ({ page }) => {
  let questions = 0;
  await page.route('**/app/landing-stats', route => {
    questions++;
    return route.fulfill({ json: { success: true, data: { learners: 12_500 } } });
  });
  await page.goto('/auth/login');
  const side = page.getByRole('complementary', { name: 'درباره کتاوو' });
  await expect(side.locator('.learner-count span').first()).toHaveText('+۱۲٬۵۰۰');
  await expect(side).toContainText('همیشه کنار شما');
  await page.getByRole('link', { name: 'ثبت‌نام کنید' }).click();
  await expect(side).toContainText('شروع سفر');
  // The link changes the page without loading the app anew, so the number fetched first is used
  // again.
  expect(questions).toBe(1);
});

test('signs in with the password, to the page that was asked for', async ({ page }) => {
  const { phone, password: secret } = await account(page);
  await page.goto('/auth/login?returnUrl=%2Fanalytics');
  await expect(number(page)).toBeFocused();
  // The first Enter moves to the password and the second sends the form, which reports both fields
  // and puts the focus on the first of them.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(page.getByText('شماره موبایل را وارد کنید.')).toBeVisible();
  await expect(page.getByText('رمز عبور را وارد کنید.')).toBeVisible();
  await expect(number(page)).toBeFocused();

  // From here on keys go to whatever has the focus, so a step that misplaced it would make the
  // next one fail.
  await page.keyboard.type(phone);
  await page.keyboard.press('Enter');
  await page.keyboard.type('رمز');
  await expect(page.getByText('صفحه‌کلید شما فارسی است.')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('شماره موبایل یا رمز عبور درست نیست.');

  // The number was never verified: a code is sent, and the way on is kept.
  await password(page).fill(secret);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/auth/otp?returnUrl=%2Fanalytics&step=code');
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  expect(await findAccessibilityFaults(page, 'body')).toEqual([]);
});

test('a code that the server refuses to send is offered again when its time has come', async ({ page }) => {
  const { phone, password: secret } = await account(page);
  await page.clock.install();
  await page.goto('/auth/login');
  await number(page).fill(phone);
  await password(page).fill(secret);
  const refusal = { status: 429, message: 'کمی صبر کنید.', headers: { 'retry-after': '120' } };
  await controls(page).injectFault('/identity/otp/send', refusal);
  await button(page, 'ورود به حساب').click();
  await expect(page.getByText('فرستاده نشد.')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveText('کمی صبر کنید.');
  // Counts down from the 120 seconds of the header, so it reads 2:00 or less, in Persian digits.
  await expect(page.getByText('ارسال دوباره تا')).toContainText(/[۰-۲]:[۰-۵][۰-۹]/);

  await page.clock.runFor(120_000);
  await button(page, 'ارسال دوباره').click();
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  const tip = page.getByText('پیامک نرسیده؟');
  await expect(tip).toBeHidden();
  // The tip about a missing message is held back until the student has waited a while.
  await page.clock.runFor(20_000);
  await expect(tip).toBeVisible();
});

test('the browser’s buttons lead between the number and its code', async ({ page }) => {
  const { phone } = await account(page);
  // No number was given yet, so there is no code to wait for and the page drops the step from its
  // address.
  await page.goto('/auth/otp?step=code');
  await expect(page).toHaveURL('/auth/otp');
  await number(page).fill(phone);
  await button(page, 'ارسال کد').click();
  await expect(page).toHaveURL('/auth/otp?step=code');
  await page.goBack();
  await expect(number(page)).toBeVisible();
  await page.goForward();
  await expect(code(page)).toBeVisible();
  await page.goBack();

  // The code went to another number than this one.
  await number(page).fill('09121112233');
  // Going forward must not open the boxes for a number to which no code was sent.
  await page.goForward();
  await expect(page).toHaveURL('/auth/otp');
  await expect(number(page)).toBeVisible();
});

test('a number without an account is told so, and how to get one', async ({ page }) => {
  await page.goto('/auth/login?reason=expired');
  await expect(page.getByText('ورود قبلی شما تمام شده است.')).toBeVisible();
  expect(await findAccessibilityFaults(page, 'body')).toEqual([]);
  await page.getByRole('tab', { name: 'ورود با رمز عبور' }).press('ArrowLeft');
  await expect(page.getByRole('tab', { name: 'ورود با پیامک' })).toBeFocused();
  await sendBySms(page, newStudent().phone);
  await expect(page.getByText('این شماره هنوز ثبت‌نام نکرده است')).toBeVisible();
  await expect(button(page, 'ارسال کد')).toBeHidden();
  // Puts the caret behind the last digit, so that Backspace changes the number. The refusal was
  // about the old one, and the button to send comes back.
  await number(page).press('End');
  await page.keyboard.press('Backspace');
  await expect(button(page, 'ارسال کد')).toBeVisible();
});
