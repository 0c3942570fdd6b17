/*
 * Drives the seasonal header of the activity page in a real browser. Each test first fixes what
 * the server will say, through the test controls or through faked answers, then opens the page and
 * judges it from outside: by the season attribute, by how often canvases are cleared, or by which
 * elements exist. Clocks, faked answers and the paint counter have to be in place before the page
 * loads, as they act on what happens from then on.
 */
import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { test } from './own-server';
import { signUp } from './student';
import { noon, passMinutes } from './time';

const MINUTE = 60_000;

const header = (page: Page) => page.locator('header[data-season]');

test('the season changes on time without a reload, also where the clock is an hour slow', async ({
  page,
}) => {
  await controls(page).setClock(noon);
  // The browser starts at 11:00 while the server has 12:00. Autumn is due 30 minutes later, at
  // 12:30 for the server, but after 31 minutes the page's own clock shows only 11:31. A page that
  // compared the due time with its own clock would still show summer.
  await page.clock.install({ time: noon.getTime() - 60 * MINUTE });
  await signUp(page);
  await controls(page).season('summer');
  await controls(page).season('autumn', 30 * MINUTE);
  // The wait begins before the navigation, or a quick answer could pass unnoticed.
  const told = page.waitForResponse(/app\/theme$/);
  await page.goto('/activity');
  await told;
  await expect(header(page)).toHaveAttribute('data-season', 'summer');
  await passMinutes(page, 31);
  await expect(header(page)).toHaveAttribute('data-season', 'autumn');
});

test('snow falls only where somebody can and wants to see it', async ({ page }) => {
  // An init script runs before the page's own scripts in every new document, so no painter can get
  // hold of the unwrapped method. The count lies in an attribute of the root element, where the
  // test can read it, and begins anew with each load.
  await page.addInitScript(() => {
    const paint = CanvasRenderingContext2D.prototype.clearRect;
    CanvasRenderingContext2D.prototype.clearRect = function (...area) {
      document.documentElement.dataset['paints'] =
        `${Number(document.documentElement.dataset['paints'] ?? 0) + 1}`;
      paint.apply(this, area);
    };
  });
  const paints = async () => Number(await page.locator('html').getAttribute('data-paints'));
  /** Whether anything is painted within a moment. */
  const moves = async () => {
    const before = await paints();
    await page.waitForTimeout(300);
    return (await paints()) > before;
  };
  // Each poll compares two counts 300 ms apart and repeats until the answer fits, so the page may
  // take a moment to start or stop.
  const expectMoving = (isMoving: boolean) => expect.poll(moves).toBe(isMoving);
  const hide = (hidden: boolean) =>
    page.evaluate(hidden => {
      // The own property hides the getter that the document inherits. Without `configurable` the
      // second call, which makes the page visible again, would throw.
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, hidden);

  await page.emulateMedia({ reducedMotion: 'no-preference' });
  // The window is so low that scrolling to the timer moves the header out of sight.
  await page.setViewportSize({ width: 390, height: 320 });
  await signUp(page);
  await controls(page).season('winter');
  await page.goto('/activity');
  await expectMoving(true);

  await page.getByRole('button', { name: 'شروع', exact: true }).scrollIntoViewIfNeeded();
  await page.locator('app-focus-player').scrollIntoViewIfNeeded();
  await expectMoving(false);
  await header(page).scrollIntoViewIfNeeded();
  await expectMoving(true);

  await hide(true);
  await expectMoving(false);
  await hide(false);
  await expectMoving(true);

  await page.setViewportSize({ width: 390, height: 900 }); // room for header and timer
  await page.getByRole('button', { name: 'شروع تایمر' }).click();
  await page.getByRole('button', { name: 'نمایش تمام‌صفحه' }).click();
  await expectMoving(false);
  await page.getByRole('button', { name: 'خروج از نمایش تمام‌صفحه' }).click();
  await expectMoving(true);

  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.reload();
  await expect(page.locator('app-season-layer.still')).toBeAttached();
  // A single look instead of a poll, which would also pass if the snow fell at first and stopped
  // later.
  expect(await moves()).toBe(false);
});

test('pictures of the server take the place of our drawings, and stand still for those who want that', async ({
  page,
}) => {
  const asset = (format: string) => ({ url: `/artwork.${format}`, format, width: 720, height: 32 });
  const assets = {
    'Header-Activity-Background-720x120': asset('lottie'),
    'Header-Activity-Edge-Bottom-720x32': asset('gif'),
    'Header-Activity-Particle-48x48': asset('png'), // doesn't exist
  };
  const gif = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  // An animation of one second, 30 frames at 30 a second, without a layer. Its `svg` element is
  // enough to show that the player took it.
  const animation = { v: '5.5.0', fr: 30, ip: 0, op: 30, w: 720, h: 120, assets: [], layers: [] };
  await page.route('**/app/theme', route =>
    route.fulfill({ json: { success: true, data: { theme: 'winter', assets } } }),
  );
  await page.route('**/artwork.gif', route =>
    route.fulfill({ contentType: 'image/gif', body: Buffer.from(gif, 'base64') }),
  );
  await page.route('**/artwork.lottie', route => route.fulfill({ json: animation }));

  await signUp(page);
  const layer = page.locator('app-season-layer');
  for (const reducedMotion of ['no-preference', 'reduce'] as const) {
    await page.emulateMedia({ reducedMotion });
    await page.goto('/activity');
    await expect(layer.locator('[data-format=lottie] svg')).toBeAttached();
    const edge = layer.locator('[data-format=gif]');
    await expect(edge.locator(reducedMotion === 'reduce' ? 'canvas' : 'img')).toBeVisible();
    // Picture and canvas may both be in the page, but just one of them may be seen.
    await expect(edge.locator(':visible')).toHaveCount(1);
    await expect(layer.locator('app-season-edge')).toHaveCount(0);
  }
});
