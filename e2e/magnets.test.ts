/*
 * Checks the announcements on the home screen and the question for a username, with a real sign-up
 * but mostly made-up content. `magnet` builds an announcement and `announce` answers the request
 * for the list with it, so both come before the home page is opened. `holdTimers` is also called
 * before that, so that a test can end the time of a story itself instead of waiting seven seconds.
 * The stories are then moved on by time, mouse, keyboard or finger.
 */
import { expect, type Page, test } from '@playwright/test';
import type { Magnet } from '#contract/content';
import { findAccessibilityFaults } from './accessibility';
import { pressAt } from './mouse';
import { ownLink, signUp } from './student';
import { holdTimers, waitForBriefText } from './time';

/** How long a story is shown, in milliseconds. */
const STORY = 7000;

/**
 * `more` is spread last, so what a test passes replaces the defaults. The title comes from the id,
 * which is why the tests look for dialogs named after 1, 2 and 3.
 */
const magnet = (id: string, more: Partial<Magnet>): Magnet => ({
  id,
  title: `خبر ${id}`,
  kind: 'text',
  mediaUrl: null,
  thumbnailUrl: null,
  bodyText: null,
  gradientKey: 'ocean',
  buttonUrl: null,
  buttonLabel: null,
  isSeen: false,
  isFeatured: false,
  ...more,
});

/**
 * The pattern must match the whole address, so it leaves `/content/magnets/1/seen` alone; a test
 * that cares about that request sets a route of its own.
 */
const announce = (page: Page, data: Magnet[]) =>
  page.route('**/content/magnets', route =>
    route.fulfill({ json: { success: true, data, message: null, errorCode: null, errors: null } }),
  );

test('announcements open like stories, and none of them runs a script', async ({ page }) => {
  const seen: string[] = [];
  const data = [
    magnet('1', { bodyText: '<p>سلام <img src=x onerror="window.hit=1"><script>window.hit=1</script></p>' }),
    magnet('2', { buttonUrl: 'javascript:window.hit=1', buttonLabel: 'بزن', isFeatured: true }),
  ];
  await announce(page, data);
  await page.route('**/content/magnets/*/seen', route => {
    // The id is the last part but one: `/content/magnets/1/seen` gives 1.
    seen.push(route.request().url().split('/').at(-2)!);
    return route.fulfill({ json: { success: true, data: null } });
  });
  const story = await holdTimers(page, STORY);
  await signUp(page);
  await page.goto('/home');
  await page.getByRole('button', { name: 'مگنت: خبر 1' }).click();
  const viewer = page.getByRole('dialog', { name: 'خبر 1' });
  await expect(viewer).toContainText('سلام');
  expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await story.end();
  await expect(page.getByRole('dialog', { name: 'خبر 2' })).toBeVisible();
  // The link stays, but its address now begins with `unsafe:`, a scheme that browsers do not run
  // as a script.
  await expect(page.getByRole('link', { name: 'بزن' })).toHaveAttribute('href', /^unsafe:/);
  await story.end();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect.poll(() => seen).toEqual(['1', '2']);
  // Looked at last, when both stories have been shown. It asks whether the property exists, so any
  // value set by a script would count.
  expect(await page.evaluate(() => 'hit' in window)).toBe(false);
});

test('who holds a story at its side stays there, who taps goes on', async ({ page }) => {
  await announce(page, [magnet('1', {}), magnet('2', {})]);
  await holdTimers(page, STORY);
  await signUp(page);
  await page.goto('/home');
  await page.getByRole('button', { name: 'مگنت: خبر 1' }).click();
  const next = (await page.getByRole('button', { name: 'بعدی', exact: true }).boundingBox())!;
  // The point lies 20 pixels right of and 100 below the corner of the button for the next story.
  // Held there for a second, the first story stays; pressed for a tenth, the second comes.
  const press = (seconds: number) => pressAt(page, { x: next.x + 20, y: next.y + 100 }, [0, seconds]);
  await press(1);
  await expect(page.getByRole('dialog', { name: 'خبر 1' })).toBeVisible();
  await press(0.1);
  await expect(page.getByRole('dialog', { name: 'خبر 2' })).toBeVisible();
  await page.mouse.move(next.x + 20, next.y + 100);
  // The button is not released, so that the time of the story is ended while it is still held.
  // `STORY` makes the name of the function called in the page, `end7000`.
  await page.mouse.down();
  expect(await page.evaluate(`end${STORY}()`)).toBe(0);
});

test('an announcement without its picture still has its words', async ({ page }) => {
  await announce(page, [magnet('1', { kind: 'image', mediaUrl: '/lost.webp', bodyText: '<p>سلام</p>' })]);
  await page.route('**/lost.webp', route => route.abort());
  await signUp(page);
  await page.goto('/home');
  const story = page.getByRole('button', { name: 'مگنت: خبر 1' });
  await expect(story.getByRole('img')).toHaveCount(0);
  await story.click();
  await expect(page.getByRole('dialog', { name: 'خبر 1' })).toContainText('سلام');
});

test('a story waits while somebody reads it by keyboard', async ({ page }) => {
  await announce(page, [magnet('1', {}), magnet('2', {})]);
  await holdTimers(page, STORY);
  await signUp(page);
  await page.goto('/home');
  await page.getByRole('button', { name: 'مگنت: خبر 1' }).press('Enter');
  await expect(page.getByRole('dialog', { name: 'خبر 1' })).toBeFocused();
  expect(await page.evaluate(`end${STORY}()`)).toBe(0);
  await page.getByRole('button', { name: 'بعدی', exact: true }).press('Enter');
  await expect(page.getByRole('dialog', { name: 'خبر 2' })).toBeVisible();
  expect(await page.evaluate(`end${STORY}()`)).toBe(0);
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true });

  test('a swipe up goes to the next announcement, and one down leaves them', async ({ page }) => {
    await announce(page, [magnet('1', {}), magnet('2', {}), magnet('3', {})]);
    await holdTimers(page, STORY);
    await signUp(page);
    await page.goto('/home');
    const touch = await page.context().newCDPSession(page);
    const swipe = async (by: number) => {
      // Each touch is at x 100, with y counted from 400. As y grows downwards, `swipe(-200)` goes
      // up through 350, 300, 250 and 200.
      const at = (y: number) => [{ x: 100, y: 400 + y }];
      await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) });
      for (const part of [0.25, 0.5, 0.75, 1]) {
        await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(part * by) });
      }
      // The protocol wants an empty list of points when the finger is lifted.
      await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    };
    await page.getByRole('button', { name: 'مگنت: خبر 1' }).click();
    await expect(page.getByRole('dialog', { name: 'خبر 1' })).toBeVisible();
    await swipe(-200);
    await expect(page.getByRole('dialog', { name: 'خبر 2' })).toBeVisible();
    await swipe(200);
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });
});

test('asks for a username after a while, in one tab at a time, until it has got what can be one', async ({
  page,
  context,
}) => {
  await signUp(page);
  // Storage belongs to an origin, so this can only be written once the sign-up has opened the app,
  // and it has to be there before the home page loads.
  await page.evaluate(() => localStorage.setItem('ketavo_username_prompt_at', '1'));
  await page.goto('/home');
  const question = (tab: Page) => tab.getByRole('heading', { name: 'نام کاربری بسازید' });
  await expect(question(page)).toBeVisible();
  const otherTab = await context.newPage();
  // The clock is replaced before the page loads, so that the timers of this tab use it and a
  // minute can pass at once. Being in the same context, the tab shares storage and cookies with
  // the first.
  await otherTab.clock.install();
  await otherTab.goto('/home');
  await expect(ownLink(otherTab)).toBeVisible();
  await otherTab.clock.runFor(60_000);
  await expect(question(otherTab)).toBeHidden();
  const field = page.getByRole('textbox', { name: 'نام کاربری' });
  await field.pressSequentially('Sa');
  await page.getByRole('button', { name: 'ذخیره' }).click();
  await expect(page.getByRole('alert')).toContainText('۳ تا ۳۰ کاراکتر');
  // The field already holds the first two letters. Capitals become small, the dot and the space
  // are dropped and the Persian digit becomes a Latin one, which gives `sara1` and the time. The
  // time keeps the name from being taken by an earlier run.
  await field.pressSequentially(`. Ra۱${Date.now()}`);
  await expect(field).toHaveValue(/^sara1\d+$/);
  // Waiting begins before the click, because the text is shown only briefly.
  const thanked = waitForBriefText(page, 'ثبت شد!');
  await page.getByRole('button', { name: 'ذخیره' }).click();
  await thanked;
  await page.reload();
  // Waits for the page to be built; before that, finding no dialog would prove nothing.
  await expect(page.getByRole('heading', { name: 'خانه' })).toBeAttached();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
