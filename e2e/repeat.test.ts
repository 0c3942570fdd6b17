/*
 * Checks that nothing is lost or stored twice when the server has done what was asked but its
 * answer does not reach the page. The request is really carried out with route.fetch and then
 * aborted, so the page sees a failed connection. One table describes forms that make something:
 * each is sent again and must leave a single record per thing. The other describes changes to what
 * exists: the page must end up showing what the server holds. The last tests cover a slow line,
 * study entered by hand and the start of a session.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { disturb } from './disturb';
import { signUp, signUpElsewhere } from './student';

/** The server does what the next POST to this path asks, and its answer is lost. Gives that answer. */
async function loseAnswer(page: Page, path: string) {
  // Registered before the route, so the failure cannot slip by. Call loseAnswer before the step
  // that sends the request.
  const lost = page.waitForEvent('requestfailed', request => request.url().endsWith(path));
  let isDone = false;
  let answer: unknown;
  await page.route(`**${path}`, async route => {
    // Only the first POST is lost; reads and later tries go on to the next handler or the network.
    // Routes added by an earlier call stay in place, and this lets them pass requests on once they
    // are done.
    if (isDone || route.request().method() !== 'POST') return route.fallback();
    // Set before the first await, so a second POST that comes during the fetch is not caught as
    // well.
    isDone = true;
    // This is where the server does the work. The answer has to be read before the abort, as the
    // page will not get it.
    answer = await (await route.fetch()).json();
    await route.abort();
  });
  // Gives a function and not the promise itself: an async function would wait for a returned
  // promise, and the caller would be stuck before it could send anything.
  return () => lost.then(() => answer);
}

/**
 * One row of the table below: how to reach the form, what to fill in and where its POST goes. In
 * addresses, DECK and ME are replaced during the test by the ids of a new deck and of the student.
 */
interface NewThing {
  at: string;
  open: string | RegExp;
  tab?: string;
  fields: string[];
  /** Its button; without one Enter does it. */
  save?: string;
  path: string;
  /** Where the server lists them. */
  list?: string;
}

/**
 * Worked out once, when the file is loaded. The calendar's list reaches two days to either side,
 * so an event that the form puts near today is found.
 */
const dayFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

/** Every form that makes something. */
const forms: Record<string, NewThing> = {
  task: {
    at: '/planning',
    open: 'افزودن وظیفه',
    fields: ['عنوان وظیفه'],
    save: 'افزودن',
    path: '/planning/todos',
  },
  note: {
    at: '/knowledge',
    open: 'یادداشت جدید',
    fields: ['عنوان یادداشت'],
    save: 'ذخیره',
    path: '/knowledge/notes',
  },
  deck: {
    at: '/knowledge',
    tab: 'فلش‌کارت',
    open: '+ دسته جدید',
    fields: ['نام دسته‌بندی'],
    save: 'ایجاد',
    path: '/knowledge/decks',
  },
  card: {
    at: '/knowledge',
    tab: 'فلش‌کارت',
    open: '+ کارت لغت',
    fields: ['سوال', 'پاسخ'],
    save: 'افزودن کارت',
    path: '/knowledge/decks/DECK/cards',
    list: '/knowledge/decks/DECK/review',
  },
  'quick note': {
    at: '/tools',
    open: /یادداشت سریع/,
    fields: ['عنوان یادداشت', 'متن یادداشت'],
    save: 'ذخیره یادداشت',
    path: '/knowledge/notes',
  },
  'to-do': {
    at: '/tools',
    open: /کارهای امروز/,
    fields: ['کار جدید'],
    save: 'افزودن',
    path: '/planning/todos',
  },
  mistake: {
    at: '/tools',
    open: /اشتباهات/,
    fields: ['درس', 'موضوع'],
    save: 'ثبت اشتباه',
    path: '/knowledge/mistakes',
  },
  event: {
    at: '/calendar',
    open: 'رویداد جدید',
    fields: ['عنوان'],
    save: 'ثبت رویداد',
    path: '/calendar/events',
    list: `/calendar/events?from=${dayFromNow(-2)}&to=${dayFromNow(2)}`,
  },
  milestone: {
    at: '/profile',
    open: 'افزودن',
    fields: ['عنوان'],
    path: '/identity/profile/milestones',
    list: '/identity/users/ME/milestones',
  },
  room: {
    at: '/rooms',
    open: 'ساخت اتاق',
    fields: ['نام اتاق'],
    path: '/rooms',
    list: '/rooms/v2?mine=true',
  },
};

// Without a list of its own, a thing is read back from the path it was posted to.
for (const [name, { at, tab, open, fields, save, path, list = path }] of Object.entries(forms)) {
  test(`a new ${name} whose answer was lost is in its form again, there once, and beside the next one`, async ({
    page,
  }) => {
    const { headers } = await signUp(page);
    // Sends a POST if there is data and a GET otherwise. It goes through page.request, which
    // page.route does not catch, so these calls are not among the lost ones.
    const ask = async (address: string, data?: object) => {
      const reply = await page.request.fetch(`/api/v1${address}`, {
        headers,
        data,
        method: data ? 'POST' : 'GET',
      });
      return ((await reply.json()) as { data: unknown }).data;
    };
    // Cards need a deck to lie in. For the other forms this is false, and fill then finds no DECK
    // to replace.
    const deck = path.includes('DECK') && (await ask('/knowledge/decks', { name: 'لغت' }));
    const me = (await ask('/identity/me')) as { id: string };
    const fill = (address: string) =>
      address.replace('DECK', (deck as { id: string }).id).replace('ME', me.id);
    const field = (label: string) => page.getByRole('textbox', { name: label }).last();
    /** The form shows what was there before. Without a new text it is saved as it is. */
    const write = async (before: string, text = before) => {
      // A full load drops everything the page had in memory, so text found in the form afterwards
      // must have been kept somewhere that outlasts the page.
      await page.goto(at);
      if (tab) await page.getByRole('tab', { name: tab }).click();
      const isOpen = name === 'task' && before; // by itself
      if (!isOpen) await page.getByRole('button', { name: open, exact: true }).click();
      for (const label of fields) {
        // Checks the restored text before overwriting it. On the first round the fields have to be
        // empty.
        await expect(field(label)).toHaveValue(before);
        await field(label).fill(text);
      }
      if (save) await page.getByRole('button', { name: save, exact: true }).last().click();
      else {
        await expect(page.locator('button[form]').last()).toBeEnabled(); // until then Enter does nothing
        await field(fields[0]!).press('Enter');
      }
    };

    // Round one finds an empty form and sends an apple, round two finds the apple and sends a
    // pear, and both answers are lost. The write after the loop finds the pear and sends it
    // unchanged. So the server gets three POSTs for two things.
    for (const [before, text] of [
      ['', 'سیب '], // with a blank, as phones put it there
      ['سیب ', 'گلابی'],
    ] as const) {
      // Each call loses one answer only, so every round needs its own.
      const lost = await loseAnswer(page, fill(path));
      await write(before, text);
      await lost();
    }
    // An aborted request gives the page no response, so this can only be the answer to the last
    // save.
    const answered = page.waitForResponse(reply => reply.url().endsWith(fill(path)) && reply.ok());
    await write('گلابی');
    await answered;
    // Some lists come as a bare array and others wrapped in items.
    const data = (await ask(fill(list))) as object[] | { items: object[] };
    const things = ('items' in data ? data.items : data).map(thing => JSON.stringify(thing));
    // Searches the whole JSON, so it does not matter which field holds the text, nor whether the
    // blank after the apple was kept. A repeated POST stored as a new thing would give 2 in place
    // of 1.
    const stored = ['سیب', 'گلابی'].map(text => things.filter(thing => thing.includes(text)).length);
    expect(stored).toEqual([1, 1]);
  });
}

/**
 * One row of the table below. The request that path matches is the one whose answer is lost, and
 * make has to cause it, going to another page first if need be.
 */
interface Change {
  /** What is there before. */
  given?: [path: string, data: object];
  at: string;
  path: RegExp;
  make: (page: Page, student: Awaited<ReturnType<typeof signUp>>) => Promise<void>;
  /** Is there once the page has asked the server what holds. */
  shown: (page: Page) => Locator;
}

/** Screens that change something. */
const changes: Record<string, Change> = {
  'a switch in the settings': {
    at: '/settings?tab=privacy',
    path: /profile\/privacy$/,
    make: page => page.getByRole('switch', { name: 'نمایش نشان‌ها' }).click(),
    shown: page => page.getByRole('switch', { name: 'نمایش نشان‌ها', checked: false }),
  },
  'the privacy of a profile': {
    at: '/profile',
    path: /profile\/privacy$/,
    make: async page => {
      await page.getByRole('button', { name: 'ویرایش پروفایل' }).click();
      await page.getByRole('tab', { name: 'حریم خصوصی' }).click();
      await page.getByRole('switch', { name: 'پروفایل عمومی' }).click();
      await page.getByRole('button', { name: 'ذخیره' }).click();
    },
    shown: page => page.locator('[aria-label="پروفایل خصوصی"]'),
  },
  'a milestone': {
    given: [
      '/identity/profile/milestones',
      {
        ...{ title: 'تراز ۶۸۰۰', description: null, linkUrl: null, occurredOn: '2026-01-01' },
        ...{ category: 7, isPinned: false, isPublic: true },
      },
    ],
    at: '/profile',
    path: /milestones\/[^/]+$/,
    // Both titles share the word used to find the row, while shown looks for the new number, so
    // the old title cannot satisfy it.
    make: async page => {
      await page
        .getByRole('listitem')
        .filter({ hasText: 'تراز' })
        .getByRole('button', { name: 'ویرایش' })
        .click();
      await page.getByRole('textbox', { name: 'عنوان' }).fill('تراز ۶۹۰۰');
      await page.keyboard.press('Enter');
    },
    shown: page => page.locator('li', { hasText: 'تراز ۶۹۰۰' }),
  },
  'a student who is followed': {
    at: '/search',
    path: /follow$/,
    make: async page => {
      // The second student exists only through the API. Her headers are used to learn her id, and
      // the page stays signed in as the first.
      const { headers } = await signUpElsewhere(page, 'مینا');
      const me = await page.request.get('/api/v1/identity/me', { headers });
      await page.goto(`/users/${((await me.json()) as { data: { id: string } }).data.id}`);
      await page.getByRole('button', { name: 'دنبال کن', exact: true }).click();
    },
    shown: page => page.getByRole('button', { name: 'دنبال می‌کنی' }),
  },
  'a request to follow that is accepted': {
    at: '/search',
    path: /accept$/,
    make: async (page, { headers }) => {
      const mine = await page.request.get('/api/v1/identity/me', { headers });
      // Takes the id out and sends the rest of the profile back with one value changed, so the
      // other settings keep what they had.
      const { id, ...me } = ((await mine.json()) as { data: { id: string } }).data;
      await page.request.put('/api/v1/identity/profile/privacy', {
        headers,
        data: { ...me, isPublic: false },
      });
      // Two students ask, so that one request is left after the first is accepted. That is the
      // count of ۱ which shown looks for, anchored so that a longer number does not match.
      for (const name of ['مینا', 'رضا']) {
        // These headers hide the outer ones: the follow is sent by the new student, not by the one
        // who is asked.
        const { headers } = await signUpElsewhere(page, name);
        await page.request.post(`/api/v1/identity/users/${id}/follow`, { headers, data: {} });
      }
      await page.goto('/search?requests');
      await page.getByRole('button', { name: 'تأیید درخواست مینا کریمی' }).click();
    },
    shown: page => page.locator('.count', { hasText: /^۱$/ }),
  },
  'the colour of a profile': {
    at: '/profile',
    path: /profile\/appearance$/,
    make: async page => {
      await page.getByRole('button', { name: 'ویرایش پروفایل' }).click();
      await page.getByRole('tab', { name: 'ظاهر' }).click();
      await page.getByRole('button', { name: /شب/ }).first().click();
    },
    shown: page => page.locator('[aria-pressed="true"]', { hasText: /شب/ }),
  },
  'a task that is done': {
    given: ['/planning/todos', { title: 'فیزیک', priority: 'Low' }],
    at: '/planning',
    path: /complete$/,
    make: page => page.getByRole('button', { name: 'انجام نشده: فیزیک' }).click(),
    shown: page => page.getByRole('button', { name: 'انجام‌شده: فیزیک' }),
  },
};

for (const [name, { given, at, path, make, shown }] of Object.entries(changes)) {
  test(`${name} whose answer was lost is shown as it is stored`, async ({ page }) => {
    const student = await signUp(page);
    const { headers } = student;
    if (given) await page.request.post(`/api/v1${given[0]}`, { headers, data: given[1] });
    await page.goto(at);
    // Unlike loseAnswer, this loses the answer to every change, a repeated one included. Only
    // reads get through, so the page can learn the outcome in no other way than by asking.
    await page.route(path, async route => {
      if (route.request().method() === 'GET') return route.fallback();
      await route.fetch();
      await route.abort();
    });
    const lost = page.waitForEvent('requestfailed', request => path.test(request.url()));
    await make(page, student);
    await lost;
    // Asks only that the element is in the document, not that it can be seen.
    await expect(shown(page)).toBeAttached();
  });
}

test('a task that was ticked by mistake is unticked on a slow line', async ({ page }) => {
  const { headers } = await signUp(page);
  await page.request.post('/api/v1/planning/todos', { headers, data: { title: 'فیزیک', priority: 'Low' } });
  await page.goto('/planning');
  // The promise runs its callback at once, so answer is already the real resolve when it is called
  // further down.
  let answer = () => {};
  const held = new Promise<void>(resolve => (answer = resolve));
  // Holds each request to this path until answer() is called, so the second press comes while the
  // first is still unanswered.
  await page.route(/complete$/, route => held.then(() => route.continue()));
  await page.getByRole('button', { name: 'انجام نشده: فیزیک' }).click();
  await page.getByRole('button', { name: 'انجام‌شده: فیزیک' }).press('Enter');
  await expect(page.getByRole('button', { name: 'انجام نشده: فیزیک' })).toBeVisible();
  // Waits for the request that carries false, the unticking. It is set up before answer() lets
  // anything go, or the reply could be missed.
  const last = page.waitForResponse(reply => reply.request().postData()?.includes('false') ?? false);
  answer();
  await last;
  // The page showed the task as open before the server had answered. After a reload it can only
  // show what was stored.
  await page.reload();
  await expect(page.getByRole('button', { name: 'انجام نشده: فیزیک' })).toBeVisible();
});

test('study by hand whose answer was lost is there once', async ({ page }) => {
  await signUp(page);
  await page.goto('/activity?tab=manual');
  const lost = await loseAnswer(page, '/study/activities');
  await page.getByRole('button', { name: 'دیروز' }).click();
  const save = page.getByRole('button', { name: 'ثبت فعالیت' });
  await page.getByRole('button', { name: '۴۵ دقیقه' }).click();
  await save.click();
  await lost();
  // Saves the same form again with nothing changed. Stored twice, the total below would be 90
  // minutes and not 45.
  await save.click();
  await expect(page.getByText('دستی (بدون امتیاز): ۴۵ دقیقه')).toBeVisible();
});

test('a session whose start was not answered is started once', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  const start = page.getByRole('button', { name: 'شروع مطالعه' });
  await expect(start).toBeVisible();
  await disturb(page, /stats\/today/); // which would show the session by itself
  const lost = await loseAnswer(page, '/study/sessions/start');
  await start.click();
  const first = await lost();
  const second = page.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
  await start.click();
  // The first answer is the one the page did not receive. An equal second one means that the
  // server gave back the running session and did not start another.
  expect(await (await second).json()).toEqual(first);
  await expect(page.getByRole('dialog', { name: 'در حال مطالعه' })).toBeVisible();
});
