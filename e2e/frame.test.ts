/*
 * Tests what surrounds the screens: the timer bar, the dock and the sidebar, the notifications
 * panel and the one area that scrolls. Positions are compared through bounding boxes, mostly
 * inside `toPass`, because bars slide and content arrives late. The locators at the top are shared
 * by the phone tests, which have a touch viewport of their own, and by those below, which set a
 * size where they need one.
 */
import { expect, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { logElsewhere, ownLink, signUp } from './student';
import { waitForBriefText } from './time';

const phone = { width: 390, height: 844 };
const desktop = { width: 1280, height: 800 };
const bell = (page: Page) => page.getByRole('button', { name: /^اعلان‌ها/ });
const panel = (page: Page) => page.getByRole('dialog', { name: 'اعلان‌ها' });
const timerBar = (page: Page) => page.getByRole('region', { name: 'زمان‌سنج' });

/**
 * Needs a student who is signed in, and leaves the page on the live tab. The bar is hidden there,
 * so callers go to another screen to see it.
 */
async function startTimer(page: Page) {
  await page.goto('/activity?tab=live');
  await page.getByRole('main').getByRole('button', { name: 'شروع' }).click();
}

test.describe('on a phone', () => {
  test.use({ viewport: phone, hasTouch: true });

  test('a running timer goes along above the dock, and can be paused and ended from anywhere', async ({
    page,
  }) => {
    // Installed before the first page is opened, so the app's timers run on this clock from the
    // start and five minutes can be skipped.
    await page.clock.install();
    await signUp(page);
    await startTimer(page);
    await page.clock.fastForward('05:00');
    await expect(timerBar(page)).toBeHidden();

    const dock = page.getByRole('navigation', { name: 'ناوبری اصلی' });
    await dock.getByRole('link', { name: 'خانه' }).tap();
    // Accepts 5 to 9 minutes, as time goes on between the steps. The `s` flag lets the dot cross
    // line breaks between the label and the time.
    await expect(timerBar(page)).toContainText(/در حال مطالعه.*00:0[5-9]:/s);
    await expect(async () => {
      const [bar, nav] = [await timerBar(page).boundingBox(), await dock.boundingBox()];
      expect(bar!.y + bar!.height).toBeLessThan(nav!.y);
    }).toPass();

    await timerBar(page).getByRole('button', { name: 'توقف زمان‌سنج' }).tap();
    await expect(timerBar(page)).toContainText('مکث');
    // Ending from the bar does not finish the session by itself: it leads back to the timer's
    // screen, where the student still chooses whether to record it.
    await timerBar(page).getByRole('button', { name: 'پایان و ثبت' }).tap();
    await expect(page).toHaveURL('/activity?tab=live');
    await page.getByRole('button', { name: 'ثبت نکن' }).tap();
    await dock.getByRole('link', { name: 'خانه' }).tap();
    // Waits for the home screen first; the bar is hidden on the timer's screen anyway, so checking
    // it too early would prove nothing.
    await expect(ownLink(page)).toBeVisible();
    await expect(timerBar(page)).toBeHidden();
  });

  test('what rests behind the sheet of sections moves again when the phone is turned', async ({ page }) => {
    // An animation at rest has a playback rate of 0, which is what the negation finds.
    const resting = () => page.evaluate(() => document.getAnimations().some(loop => !loop.playbackRate));
    await page.emulateMedia({ reducedMotion: 'no-preference' });
    await signUp(page);
    await page.goto('/home');
    await page.getByRole('button', { name: 'بیشتر', exact: true }).tap();
    await expect.poll(resting).toBe(true);
    // Turned, the phone is 844 px wide, beyond the 768 px at which the dock gives way to the
    // sidebar. The sheet closes without a tap, and the animations must still go on.
    await page.setViewportSize({ width: phone.height, height: phone.width });
    await expect(page.getByRole('dialog')).toBeHidden();
    await expect.poll(resting).toBe(false);
  });

  test('a running timer hides nothing at the end of a screen', async ({ page }) => {
    test.slow(); // five screens
    await signUp(page);
    await startTimer(page);
    // Names a button near the end of each screen; `/./` takes any button that has a name, and
    // `last()` then picks the lowest in the document.
    for (const [path, name] of Object.entries({
      '/invite': /./,
      '/tavik': 'ارسال پیام',
      '/profile': 'خروج از حساب',
      '/settings?tab=about': 'خروج از حساب',
    })) {
      await page.goto(path);
      const last = page.getByRole('main').getByRole('button', { name }).last();
      await expect(last).toBeVisible();
      await expect(timerBar(page)).toBeVisible();
      await expect(async () => {
        // Scrolls anew in each attempt, since content that arrives later moves the end further
        // down.
        await page.locator('.main-content').evaluate(element => (element.scrollTop = element.scrollHeight));
        const [button, bar] = [await last.boundingBox(), await timerBar(page).boundingBox()];
        expect(button!.y + button!.height, path).toBeLessThan(bar!.y);
      }).toPass();
    }
  });

  test('only the screen scrolls, clear of the dock, and starts at the top', async ({ page }) => {
    await signUp(page);
    await page.goto('/home');
    const scroller = page.locator('.main-content');
    // 3000 px are more than the phone's 844, so the screen has to scroll however little it shows
    // by itself.
    await scroller.evaluate(element => {
      element.insertAdjacentHTML('beforeend', '<p style="height: 3000px"></p><p>پایان</p>');
    });
    // What stands above it may still be growing.
    await expect(async () => {
      await scroller.evaluate(element => (element.scrollTop = element.scrollHeight));
      const end = await page.getByText('پایان', { exact: true }).boundingBox();
      // The last line must end at 844 - 66 = 778 px or higher.
      expect(end!.y + end!.height).toBeLessThanOrEqual(phone.height - 66);
    }).toPass();
    // The document itself must not have moved; otherwise the frame would have scrolled away with
    // the content.
    expect(await page.evaluate(() => document.scrollingElement!.scrollTop)).toBe(0);
    await expect(ownLink(page)).toBeInViewport();

    await page.getByRole('link', { name: 'شروع مطالعه' }).last().tap();
    await expect(page).toHaveURL('/activity');
    await expect.poll(() => scroller.evaluate(({ scrollTop }) => scrollTop)).toBe(0);
  });
});

test('tells how many people are there', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  // Starts waiting before the click and is awaited after it. The text shows only briefly, so a
  // wait that began later could miss it, and one awaited here would keep the click from happening.
  const told = waitForBriefText(page, 'نفر در حال مطالعه');
  // The first digit runs from ۱ to ۹, so a count of zero does not match: the student counts as
  // online too.
  await page.getByRole('button', { name: /^[۱-۹][۰-۹]* نفر آنلاین/ }).click();
  await told;
  await expect(page.getByRole('tooltip')).toBeHidden();
});

test('the dock gives way to the sidebar at 768 px', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  const dock = page.getByRole('navigation', { name: 'ناوبری اصلی' });
  const sidebar = page.getByRole('navigation', { name: 'بخش‌های برنامه' });
  // Both sides of the boundary are tried, one pixel apart. The loop ends at 768 px, so the sidebar
  // is there for the click below.
  for (const [width, shown, hidden] of [
    [767, dock, sidebar],
    [768, sidebar, dock],
  ] as const) {
    await page.setViewportSize({ width, height: 900 });
    await expect(shown).toBeVisible();
    await expect(hidden).toBeHidden();
  }
  await sidebar.getByRole('link', { name: 'ثبت فعالیت' }).click();
  await expect(sidebar.locator('[aria-current=page]')).toHaveText('ثبت فعالیت');
});

test('on a phone held sideways the clock and its button are in sight', async ({ page }) => {
  await page.setViewportSize({ width: phone.height, height: phone.width });
  await signUp(page);
  for (const tab of ['focus', 'live']) {
    await page.goto(`/activity?tab=${tab}`);
    // A ratio of 1 asks for the whole element; by default a visible edge would be enough.
    await expect(page.locator('clock-time').first()).toBeInViewport({ ratio: 1 });
    await expect(page.getByRole('main').getByRole('button', { name: 'شروع', exact: true })).toBeInViewport({
      ratio: 1,
    });
  }
});

for (const viewport of [phone, desktop]) {
  test(`all screens begin on one line and scroll alone at ${viewport.width} px`, async ({ page }) => {
    test.slow(); // six screens
    await page.setViewportSize(viewport);
    await logElsewhere(page, await signUp(page), {});
    const places = new Set<string>();
    for (const path of ['analytics', 'calendar', 'invite', 'planning', 'settings', 'study']) {
      await page.goto(`/${path}`);
      const box = await page.getByRole('main').getByRole('button', { name: 'بازگشت' }).boundingBox();
      // A set keeps equal positions once, so one entry at the end means that the back button stood
      // at the same x on all six screens. The positions are joined as the message for a failure.
      places.add(`${box!.x}`);
      if (path === 'analytics') await expect(page.getByText('تفکیک درسی')).toBeVisible();
      const { height } = viewport;
      // A document exactly as high as the viewport has nothing of its own to scroll. On the
      // analytics screen the late part is awaited first, as it could still add height.
      expect(await page.evaluate(() => document.scrollingElement!.scrollHeight), path).toBe(height);
    }
    expect(places.size, [...places].join()).toBe(1);
  });

  test(`nothing in the frame shuts anybody out at ${viewport.width} px`, async ({ page }) => {
    const faults = () => findAccessibilityFaults(page, 'html', '.main-content');
    await page.setViewportSize(viewport);
    const student = await signUp(page);
    // The notification and the running timer are there so that the scans meet a filled panel and a
    // visible bar.
    await controls(page).notify(student.phone, { type: 'level.up', title: 'به سطح ۲ رسیدی' });
    await startTimer(page);
    await page.goto('/home');
    await expect(timerBar(page)).toBeVisible();
    expect(await faults()).toEqual([]);

    await bell(page).focus();
    await page.keyboard.press('Enter');
    await expect(panel(page).getByText('به سطح ۲ رسیدی')).toBeVisible();
    expect(await faults()).toEqual([]);
    // After each of six Tabs exactly one element in the panel has the focus, so it has not slipped
    // out to the page behind.
    for (const key of Array<string>(6).fill('Tab')) {
      await page.keyboard.press(key);
      await expect(panel(page).locator(':focus')).toHaveCount(1);
    }
    await page.keyboard.press('Escape');
    await expect(panel(page)).toBeHidden();
    // Whoever uses the keyboard goes on from where the panel was opened.
    await expect(bell(page)).toBeFocused();
  });
}
