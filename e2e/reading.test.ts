/*
 * Measures rendered pages to see that text lines up, fits and is not covered, and checks what the
 * student sees while something is still loading. Content is first stored through the API, then the
 * page is opened and the boxes of its words are compared. Measuring does not wait by itself, so a
 * visibility check or a retried block comes before it. Two tests leave a request unanswered to
 * hold the page in its waiting state.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import type { RoomEditRequest } from '#contract/rooms';
import { MAX_SUBJECT_LENGTH } from '#contract/rules/activity';
import { test } from './own-server';
import { logElsewhere, signUp } from './student';
import { noon, setTime } from './time';

// The narrow phone is the starting size, and tests that need another set it themselves. Less
// motion is asked for because a box measured in mid-movement would say little.
test.use({ viewport: { width: 320, height: 640 }, contextOptions: { reducedMotion: 'reduce' } });

/** Where the words stand, however wide their element is. */
const wordsOf = (place: Locator) =>
  place.evaluate(element => {
    // A range over the contents gives the box of the text, where a block element would report its
    // full width. toJSON is needed since a DOMRect's values are getters that would not survive the
    // way out of the page.
    const range = document.createRange();
    range.selectNodeContents(element);
    return range.getBoundingClientRect().toJSON() as DOMRect;
  });

/**
 * Edges that only touch do not count: a box ending at 100 and one beginning at 100 do not meet.
 */
const doMeet = (a: DOMRect, b: DOMRect) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

/**
 * Unwraps the data of the reply. Only the room's test uses the id, the other callers just need the
 * thing to exist.
 */
async function post(page: Page, path: string, data: object, headers: Record<string, string>) {
  const reply = await page.request.post(`/api/v1/${path}`, { data, headers });
  expect(reply.ok()).toBe(true);
  return ((await reply.json()) as { data: { id: string } }).data;
}

test('English and Persian names begin on one line', async ({ page }) => {
  const { headers } = await signUp(page);
  const names = ['Unit 3', 'درس سوم'];
  for (const name of names) {
    // The full stop keeps the description from matching the exact search for the name below.
    await post(page, 'knowledge/decks', { name, description: `${name}.` }, headers);
    await post(page, 'planning/todos', { title: name, priority: 'Low' }, headers);
  }
  for (const screen of ['planning', 'knowledge']) {
    await page.goto(`/${screen}`);
    if (screen === 'knowledge') await page.getByRole('tab', { name: 'فلش‌کارت' }).click();
    const [english, persian] = names.map(name => page.getByText(name, { exact: true }));
    await expect(english!).toBeVisible();
    const [start, expected] = [await wordsOf(english!), await wordsOf(persian!)];
    // Lines begin at the right in Persian, so the right edges are compared, with a little room for
    // differences between glyphs. The screen's name appears in a failure.
    expect(Math.abs(start.right - expected.right), screen).toBeLessThan(3);
  }

  // Beside the sidebar there is less room than on a wide phone.
  await page.setViewportSize({ width: 768, height: 640 });
  // The loop ended on the flashcards tab of the knowledge page, so the decks are still on screen.
  const deck = page.getByRole('listitem').filter({ hasText: 'Unit 3' });
  const card = (await deck.boundingBox())!;
  const last = (await deck.getByRole('button').last().boundingBox())!;
  // Buttons run towards the left here, so the last one is the first to stick out. Its left edge
  // has to stay inside the card's.
  expect(last.x).toBeGreaterThan(card.x);
});

test('a report has room for the longest name of a subject', async ({ page }) => {
  // Twelve letters nine times make 108, cut to the limit, so this is the longest name as long as
  // the limit is at most 108. Without a blank it offers no easy place to break.
  const subjectName = 'Biochemistry'.repeat(9).slice(0, MAX_SUBJECT_LENGTH);
  await logElsewhere(page, await signUp(page), { minutes: 30, subjectName });
  await page.goto('/tavik');
  await page.getByRole('tab', { name: 'گزارش' }).click();
  await expect(page.getByText('سهم درس‌ها', { exact: true }).first()).toBeVisible();
  // evaluateAll takes what is there at once, hence the wait above. Both widths are rounded to
  // whole pixels, so one pixel of difference is let through. The HTML of each offender shows up in
  // a failure.
  const outside = await page
    .locator('main :is(section, figure, h2, p)')
    .evaluateAll(all =>
      all.filter(each => each.scrollWidth > each.clientWidth + 1).map(each => each.outerHTML),
    );
  expect(outside).toEqual([]);
});

test('on a small phone with the largest text nothing lies on what matters', async ({ page }) => {
  await setTime(page, noon); // there was time for so many minutes today
  // Stored before the page's own scripts run, on each load, so the first drawing already has the
  // large text.
  await page.addInitScript(() => localStorage.setItem('ketavo_font_scale', '130'));
  const student = await signUp(page);
  await logElsewhere(page, student, { minutes: 333 });
  await page.goto('/home');
  const minutes = page.locator('app-study-summary-card').getByText('۳۳۳', { exact: true });
  await expect(minutes).toBeVisible();
  const ring = page.locator('app-study-summary-card app-ring');
  expect(doMeet(await wordsOf(minutes), await wordsOf(ring))).toBe(false);

  const room: RoomEditRequest = {
    title: 'Night owls',
    capacity: 10,
    isPublic: true,
    voiceEnabled: true,
    pttEnabled: false,
  };
  await page.goto(`/rooms/${(await post(page, 'rooms', room, student.headers)).id}`);
  const [settings, chat] = ['تنظیمات اتاق', /گفتگو/].map(name => page.getByRole('button', { name }).first());
  await expect(settings!).toBeVisible();
  await expect(chat!).toBeVisible();
  expect(doMeet(await wordsOf(settings!), await wordsOf(chat!))).toBe(false);

  // Twice the usual 16 px, and !important lets it win over a size the page sets itself.
  await page.addStyleTag({ content: 'html { font-size: 32px !important }' }); // the browser's own 200 %
  const label = page.getByRole('navigation').getByText('جستجو');
  // The layout may still be settling after the new size, so the measurement is repeated until the
  // label ends above the 640 px bottom edge.
  await expect(async () => expect((await wordsOf(label)).bottom).toBeLessThan(640)).toPass();
});

test('the list of subjects says that it is on its way, and takes a name meanwhile', async ({ page }) => {
  await signUp(page);
  await page.route('**/content/subjects*', () => {}); // a line on which nothing comes
  await page.goto('/activity');
  await page.getByRole('button', { name: 'انتخاب درس' }).click();
  const sheet = page.getByRole('dialog', { name: 'انتخاب درس' });
  await expect(sheet.getByRole('status')).toContainText('در حال بارگذاری درس‌ها');
  await sheet.getByLabel('جستجوی درس').fill('Biology');
  await sheet.getByRole('button', { name: 'افزودن درس جدید' }).click();
  await expect(page.getByRole('button', { name: 'Biology' })).toBeVisible();
});

test('the timer stays until its full-screen view has come, and gets the focus back from it', async ({
  page,
}) => {
  await signUp(page);
  await page.route('**/lazy-parts-*.js', () => {}); // a line on which it never comes
  await page.goto('/activity');
  const open = page.getByRole('button', { name: 'نمایش تمام‌صفحه' });
  await open.press('Enter');
  // The first callback runs before a frame is painted and the second after it, so by then the page
  // has drawn its response to the key.
  await page.evaluate(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
  // Looks once, without the retries of toBeVisible, which would overlook a button that had gone
  // for a moment and come back.
  expect(await open.isVisible()).toBe(true);

  // Lifting the route does not revive the request already left hanging, so the page has to be
  // loaded afresh.
  await page.unrouteAll();
  await page.reload();
  await open.press('Enter');
  await expect(page.getByRole('dialog', { name: 'نمایش تمام‌صفحه تایمر' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(open).toBeFocused();
});

test('the button that leads to the top lies beside the last words', async ({ page }) => {
  for (const address of ['/', '/schools', '/landing-parents', '/terms']) {
    for (const width of [320, 768]) {
      await page.setViewportSize({ width, height: 640 });
      await page.goto(address);
      const up = page.getByRole('button', { name: /به بالای صفحه/ });
      const lastWords = page.locator('footer p').last();
      // Scrolls again on each try, as the page may grow while it loads. The short inner timeouts
      // leave time for several tries, and the instant jump avoids measuring during a smooth
      // scroll.
      await expect(async () => {
        await page.evaluate(() => scrollTo({ top: document.body.scrollHeight, behavior: 'instant' }));
        await expect(up).toBeInViewport({ ratio: 1, timeout: 500 });
        await expect(lastWords).toBeInViewport({ ratio: 1, timeout: 500 });
      }).toPass();
      const button = (await up.boundingBox())!;
      const end = await wordsOf(lastWords);
      // The words pass if they end above the button or lie wholly to one side of it. With a button
      // from x = 16 to 64, words on the same height must start at 64 or later, or end by 16.
      expect(
        end.bottom <= button.y || end.left >= button.x + button.width || end.right <= button.x,
        `${address} ${width}`,
      ).toBe(true);
    }
  }
});
