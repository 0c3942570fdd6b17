/*
 * Checks the start of the app from outside, in a real browser: what shows before its scripts are
 * there, which address an opened page ends at, and what the page and build say of themselves. The
 * first tests hold back or abort script files by a route handler whose flag or counter lives in
 * the test, so that the same handler lets a later try through. Where waiting matters, the page's
 * clock is faked and moved by hand. Tables of cases become one test per row, except for the
 * signed-in student, whose cases share one account.
 */
import { expect, test } from '@playwright/test';
import { signUp } from './student';
import { waitForBriefText } from './time';

for (const [line, note] of [
  ['slow', 'اینترنت کند است، کمی صبر کن.'],
  ['gone', 'اینترنت وصل نیست. وقتی وصل شد، دوباره تلاش کن.'],
] as const) {
  test(`the splash speaks up when the line is ${line}, and offers to try again`, async ({
    page,
    context,
  }) => {
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(1000); // time passes only when the test says so
    // Read anew at each request: while it is true the handler neither answers nor aborts, so the
    // script stays pending as on a stalled line.
    let isStuck = true;
    await page.route('**/*.js', route => (isStuck ? undefined : route.continue())); // stuck ones stay so
    // Returns once the document has begun to arrive; waiting for the load event would never end
    // while the scripts hang.
    await page.goto('/auth/login', { waitUntil: 'commit' });
    const splash = page.getByRole('status', { name: 'در حال بارگذاری کتاوو' });
    const retry = splash.getByRole('button', { name: 'دوباره تلاش کن' });
    await expect(splash).toBeVisible();
    // Only now, as the document itself has to come over the network first.
    if (line === 'gone') await context.setOffline(true);

    // Counted from the paused moment, nothing is said at 3 seconds, the note is there at 6 without
    // the button, and the button is there by 14.
    await page.clock.runFor(3000);
    await expect(splash.getByText('اینترنت')).toBeHidden();
    await page.clock.runFor(3000);
    await expect(splash.getByText(note)).toBeVisible();
    await expect(retry).toBeHidden();
    await page.clock.runFor(8000);

    await context.setOffline(false);
    await page.clock.resume();
    // Has to come before the click, or the scripts asked for by the new try would hang as well.
    isStuck = false;
    await retry.click();
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await expect(splash).toBeHidden();
  });
}

for (const [lost, files] of [
  ['a screen', /\/login-.*\.js/],
  ['the app itself', /\/main-.*\.js/],
] as const) {
  test(`the splash stays while ${lost} is lost, and gives way by itself when it comes`, async ({ page }) => {
    let tries = 0;
    // More often than the page is loaded anew at once.
    await page.route(files, route => (++tries <= 2 ? route.abort() : route.continue()));
    await page.goto('/auth/login', { waitUntil: 'commit' });
    const splash = page.getByRole('status', { name: 'در حال بارگذاری کتاوو' });
    // The first two requests are aborted and the third is the first to go through, so the splash
    // must outlast two failures.
    await expect.poll(() => tries).toBe(2);
    await expect(splash).toBeVisible();
    await expect(page.getByRole('heading', { name: 'ورود به حساب' })).toBeVisible();
    await expect(splash).toBeHidden();
  });
}

test('trying again at the splash opens the address that was asked for', async ({ page }) => {
  await page.clock.install();
  // The page doesn't load itself anew before the button is pressed, however long that takes.
  await page.addInitScript(() =>
    sessionStorage.setItem('ketavo_loaded_anew', String(Date.now() + 3_600_000)),
  );
  let isLost = true;
  await page.route(/\/login-.*\.js/, route => (isLost ? route.abort() : route.continue()));
  await page.goto('/auth/login?reason=expired', { waitUntil: 'commit' });
  await expect(page).toHaveURL('/'); // by the router, which has no screen
  await page.clock.runFor(14_000);
  // Only a request for the first address brings the script back. If the button loaded `/`, where
  // the router has ended up, the script would stay lost and the text below would never show.
  await page.route(/reason=expired/, route => {
    isLost = false;
    return route.continue();
  });
  await page.getByRole('button', { name: 'دوباره تلاش کن' }).click();
  await expect(page.getByText('ورود قبلی شما تمام شده است.')).toBeVisible();
});

test('a tap on a screen that cannot be fetched says so', async ({ page, context }) => {
  await signUp(page);
  await page.goto('/home');
  await expect(page.locator('app-root-overlays')).toBeAttached();
  await context.setOffline(true);
  // Not awaited yet: the watching starts before the tap, since the message may be gone soon after
  // it.
  const told = waitForBriefText(page, 'این صفحه باز نشد');
  await page.getByRole('link', { name: 'تقویم' }).first().click();
  await told;
});

test('the colours stay as they are when the app starts on a first visit', async ({ page, request }) => {
  await page.goto('/terms');
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
  // Compares the colours with the inline style of the root element, as the running app leaves it,
  // and without it, as the style sheets alone give them.
  const [before, after] = await page.locator('html').evaluate(root => {
    const palette = [...root.style].filter(property => property.startsWith('--color-'));
    const read = () => {
      const styles = getComputedStyle(root);
      return Object.fromEntries(palette.map(name => [name, styles.getPropertyValue(name).toLowerCase()]));
    };
    // Read first, because the next line removes the inline values for good.
    const after = read();
    root.removeAttribute('style');
    return [read(), after];
  });
  // Without a fixed count, an empty palette would make both sides equal and prove nothing.
  expect(Object.keys(after)).toHaveLength(24);
  expect(before).toEqual(after);

  // The splash is there before any file with styles.
  const html = await (await request.get('/')).text();
  // Takes name and fallback from each `var(--color-…, #…)` in the served HTML; those fallbacks
  // have to match what the app sets later.
  const ofSplash = [...html.matchAll(/var\((--color-[\w-]+), *(#\w+)\)/g)];
  expect(ofSplash.length).toBeGreaterThan(0);
  for (const [, name = '', color] of ofSplash) expect(after, name).toHaveProperty([name], color);
});

/** Who opens what, and where it leads. */
const visitors = [
  { opens: '/home', arrives: '/welcome' },
  { opens: '/home', slidesSeen: true, arrives: '/auth/login?returnUrl=%2Fhome' },
  { opens: '/nowhere', slidesSeen: true, arrives: '/auth/login?returnUrl=%2Fhome' },
  { opens: '/welcome', slidesSeen: true, arrives: '/auth/login' },
  { opens: '/maintenance', arrives: '/' },
  { opens: '/r/ab-12', arrives: '/auth/login?returnUrl=%2Fr%2Fab-12' },
];
// One test for each row; a row without `slidesSeen` counts as not having seen them. The query is
// compared too, so `/nowhere` has to return to `/home` and not to itself.
for (const { opens, slidesSeen = false, arrives } of visitors) {
  test(`a visitor who has${slidesSeen ? '' : ' not'} seen the slides gets from ${opens} to ${arrives}`, async ({
    page,
  }) => {
    // Runs before the scripts of the page, so the app finds the mark on its very first load.
    if (slidesSeen) await page.addInitScript(() => localStorage.setItem('ketavo_onboarding_seen', '1'));
    await page.goto(opens);
    await expect(page).toHaveURL(arrives);
  });
}

test('a signed-in student is led past everything that is for visitors', async ({ page }) => {
  await signUp(page);
  // A `returnUrl` within the site is followed, but `%2F%2F` decodes to a leading `//`, which a
  // browser takes for another host, so that one ends at `/home`.
  for (const [opens, arrives] of [
    ['/', '/home'],
    ['/welcome', '/home'],
    ['/auth/login', '/home'],
    ['/auth/login?returnUrl=%2Fterms', '/terms'],
    ['/auth/login?returnUrl=%2F%2Fevil.example', '/home'],
  ] as const) {
    await page.goto(opens);
    await expect(page).toHaveURL(arrives);
  }
});

test('tells search engines which address a page has and whether to list it', async ({ page, baseURL }) => {
  // Query and fragment are there to be dropped: the canonical address ends at `/terms`.
  await page.goto('/terms?from=mail#top');
  await expect(page.locator('link[rel=canonical]')).toHaveAttribute('href', `${baseURL}/terms`);
  await expect(page.locator('meta[name=robots]')).toHaveAttribute('content', 'noindex, nofollow');
  await expect(page).toHaveTitle('قوانین و مقررات | کتاوو');
});

test('the build is known to the app, beside it and to the server', async ({ request }) => {
  const version = (await (await request.get('/version.json')).json()) as Record<string, string>;
  // Three numbers, a plus, word characters, a dot and 14 digits, such as
  // 1.4.0+a1b2c3.12345678901234.
  expect(version['buildId']).toMatch(/^\d+\.\d+\.\d+\+\w+\.\d{14}$/);
  const { data } = (await (await request.get('/api/v1/app/version')).json()) as { data: object };
  expect(data).toMatchObject({ buildId: version['buildId'], version: version['version'] });
});
