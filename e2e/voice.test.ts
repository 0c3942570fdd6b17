/*
 * Runs voice calls between pages that each have a browser context and a student of their own, and
 * judges them by the sound that arrives as well as by what is shown. To this end open plants
 * probes in each page: analysers on the incoming streams and a list of the opened microphone
 * tracks, both kept on window, where countVoices and microphones read them. The usual path is to
 * open the callers, let one make a room that the others join through the API, and enter the call
 * with join. Each page load starts the probes afresh, so what they tell concerns the present page
 * only.
 */
import { type Browser, expect, test } from '@playwright/test';
import type { RoomEditRequest, RoomSummary } from '#contract/rooms';
import { findAccessibilityFaults } from './accessibility';
import { callingBrowser, hangUp } from './calling-browser';
import { control, controls } from './controls';
import { test as ownServer } from './own-server';
import { signUp } from './student';
import { holdTimers, waitForBriefText } from './time';

for (const each of [test, ownServer]) each.use(await callingBrowser());
test.afterEach(hangUp);

/** What several browsers in a call may need on a busy machine, in milliseconds. */
const BUSY = 120_000;
// Ten minutes in all: one slow wait may use up its two, and the test can still go on.
test.describe.configure({ timeout: 5 * BUSY });

type Caller = Awaited<ReturnType<typeof open>>;

/** A new student in a browser of their own. */
async function open(browser: Browser, firstName: string) {
  const context = await browser.newContext({ permissions: ['microphone'] });
  const page = await context.newPage();
  // Runs before the page's own scripts at each load, so the app finds the wrapped functions from
  // the start.
  await page.addInitScript(() => {
    const voices: AnalyserNode[] = [];
    const create = AudioContext.prototype.createMediaStreamSource;
    // The analyser hangs beside the source's normal path and the source is returned as it is, so
    // what the app plays does not change.
    AudioContext.prototype.createMediaStreamSource = function (stream) {
      const source = create.call(this, stream);
      // At 48,000 samples a second this is about 0.68 s, longer than the 0.5 s between two looks
      // in countVoices, so no sound falls into a gap between them.
      const analyser = new AnalyserNode(this, { fftSize: 32_768 }); // most of a second
      source.connect(analyser);
      // The browser's made-up microphone has a label that starts with "Fake". Without this check
      // callers would count their own voice among those they hear. A stream without an audio track
      // gives undefined here and is counted as a voice.
      const isMicrophone = stream.getAudioTracks()[0]?.label.startsWith('Fake');
      if (!isMicrophone) voices.push(analyser);
      return source;
    };
    const microphones: MediaStreamTrack[] = [];
    // Taken off its object, getUserMedia would refuse to run, hence the bind.
    const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async wanted => {
      const stream = await capture(wanted);
      // Tracks stay in the list after they have stopped, so their readyState can later show that
      // each one was ended.
      microphones.push(...stream.getTracks());
      return stream;
    };
    Object.assign(window, { voices, microphones });
  });
  const student = await signUp(page, firstName);
  // Sends a request as this student and unwraps the data of the reply. A refusal throws with the
  // server's own text, so that a failed preparation shows here and not as a timeout much later.
  const post = async <T>(path: string, data: object) => {
    const reply = await page.request.post(`/api/v1${path}`, { data, headers: student.headers });
    if (!reply.ok()) throw new Error(await reply.text());
    return ((await reply.json()) as { data: T }).data;
  };
  return { ...student, context, page, post };
}

const room: RoomEditRequest = {
  title: 'ریاضی',
  capacity: 20,
  isPublic: true,
  voiceEnabled: true,
  pttEnabled: false,
};

/**
 * The host makes the room and needs no join; the members come in one after the other. Callers are
 * then in the room, but not yet in its call.
 */
async function openRoom(host: Caller, ...members: Caller[]) {
  const { id } = await host.post<RoomSummary>('/rooms', room);
  for (const member of members) await member.post(`/rooms/${id}/join`, {});
  return id;
}

/**
 * The default choice allows the microphone; the tests pass another one to come in as a listener.
 * The button to hang up shows only that the caller is in, not that sound flows yet, which is what
 * hears is for. As the page is loaded anew, somebody already in a call can use this to enter it
 * again.
 */
async function join({ page }: Caller, roomId: string, choice = 'اجازه می‌دهم') {
  await page.goto(`/rooms/${roomId}/voice`);
  await page.getByRole('button', { name: choice }).click();
  await expect(page.getByRole('button', { name: 'قطع گفتگو و خروج' })).toBeVisible({ timeout: BUSY });
}

/** How many voices reach the loudspeaker within the next moment. */
async function countVoices({ page }: Caller): Promise<number> {
  return page.evaluate(async () => {
    const { voices } = window as unknown as { voices: AnalyserNode[] };
    const heard = new Set<AnalyserNode>();
    // Four looks spread over two seconds catch a voice that pauses in between, and the set counts
    // it once however often it is heard.
    for (let look = 0; look < 4; look++) {
      await new Promise(resolve => setTimeout(resolve, 500));
      for (const voice of voices) {
        const samples = new Float32Array(voice.fftSize);
        voice.getFloatTimeDomainData(samples);
        // Samples run from -1 to 1. A buffer that reaches 0.02 somewhere is a voice, one that
        // stays within 0.004 is taken for silence.
        if (samples.some(sample => Math.abs(sample) > 0.01)) heard.add(voice);
      }
    }
    return heard.size;
  });
}

/**
 * Waits for exactly this number, so one voice too many keeps it waiting just as one too few does.
 * It ends at the first match: hears(caller, 0) means that four looks in a row found nothing, not
 * that nothing can follow.
 */
const hears = (caller: Caller, voices: number) =>
  expect.poll(() => countVoices(caller), { timeout: BUSY }).toBe(voices);
/** From here on only the voices of new connections count. */
const forgetVoices = ({ page }: Caller) =>
  page.evaluate(() => void (window as unknown as { voices: AnalyserNode[] }).voices.splice(0));
/** Every microphone that was ever opened. */
const microphones = ({ page }: Caller) =>
  expect.poll(() =>
    page.evaluate(() =>
      (window as unknown as { microphones: MediaStreamTrack[] }).microphones.map(
        ({ readyState }) => readyState,
      ),
    ),
  );
/**
 * Exact, because some names contain others: «خروج» is also part of «خروج از اتاق».
 */
const button = ({ page }: Caller, name: string) => page.getByRole('button', { name, exact: true });

test('whoever comes hears all others and is heard, encrypted, while people come and go', async ({
  browser,
}) => {
  const callers = await Promise.all(['سارا', 'امید', 'مینا'].map(name => open(browser, name)));
  const [sara, omid, mina] = callers as [Caller, Caller, Caller];
  const roomId = await openRoom(sara, omid, mina);
  // After each arrival, everyone in the call so far must hear all the others. With the third
  // caller, index is 2: slice(0, 3) gives all three, and each hears two.
  for (const [index, caller] of callers.entries()) {
    await join(caller, roomId);
    await Promise.all(callers.slice(0, index + 1).map(one => hears(one, index)));
  }
  for (const { page } of callers) await expect(page.getByText('رمزنگاری سرتاسری')).toBeVisible();

  await button(sara, 'قطع گفتگو و خروج').click(); // she made the keys
  await Promise.all([hears(omid, 1), hears(mina, 1)]);
  // She comes back as a listener, so she hears two while the others still hear only each other.
  // Once her microphone is opened, they hear two as well.
  await join(sara, roomId, 'فقط گوش می‌دهم');
  await Promise.all([hears(sara, 2), hears(omid, 1), hears(mina, 1)]);
  await button(sara, 'میکروفون').click();
  await Promise.all([hears(omid, 2), hears(mina, 2)]);
});

// Each row names a state and brings the second caller into it. The test then kills that caller's
// page and waits until the first one is alone again, so the way in must be far enough along for
// the arrival to be announced.
for (const [state, reach] of [
  [
    'joins',
    async ({ page }, roomId) => {
      const isJoined = new Promise<void>(resolve => {
        void page.route('**/voice/rooms/*/join', async route => {
          // The request does reach the server, but the route is never fulfilled, so the page goes
          // on waiting for its join while the server has already dealt with it.
          await route.fetch(); // and the answer never comes
          resolve();
        });
      });
      await page.goto(`/rooms/${roomId}/voice`);
      await page.getByRole('button', { name: 'اجازه می‌دهم' }).click();
      await isJoined;
    },
  ],
  ['talks', join],
  [
    'leaves without a line',
    async (caller, roomId) => {
      await join(caller, roomId);
      // Being offline, the page cannot tell the server that it leaves; hanging up changes things
      // only on its own side.
      await caller.context.setOffline(true);
      await button(caller, 'قطع گفتگو و خروج').click();
    },
  ],
] satisfies [string, (caller: Caller, roomId: string) => Promise<void>][]) {
  test(`whoever's browser dies while it ${state} is soon in the call no more`, async ({ browser }) => {
    const [sara, omid] = [await open(browser, 'سارا'), await open(browser, 'امید')];
    const roomId = await openRoom(sara, omid);
    await join(sara, roomId);
    const isAlone = sara.page.getByText('منتظر دیگران هستیم');
    await expect(isAlone).toBeVisible();
    // The watch starts before the arrival and is awaited after it, as the text may be gone again
    // by the time reach returns.
    const hasCome = waitForBriefText(sara.page, 'امید کریمی به گفتگو آمد');
    await reach(omid, roomId);
    await hasCome;
    const tab = await omid.context.newCDPSession(omid.page);
    // The command may get no answer from a page that has just crashed, so it is not awaited and
    // its failure is swallowed.
    void tab.send('Page.crash').catch(() => undefined); // no page says goodbye then
    await expect(isAlone).toBeVisible({ timeout: 2 * BUSY }); // a join may take a minute
  });
}

test('whoever leaves the room has left its call, too, and is not told that it was shut', async ({
  browser,
}) => {
  const [sara, omid] = [await open(browser, 'سارا'), await open(browser, 'امید')];
  const roomId = await openRoom(sara, omid);
  for (const caller of [sara, omid]) await join(caller, roomId, 'فقط گوش می‌دهم');
  await button(omid, 'کوچک کردن؛ گفتگو ادامه دارد').click();
  await button(omid, 'خروج از اتاق').click();
  await button(omid, 'ترک اتاق').click();
  await expect(omid.page).toHaveURL('/rooms');
  // The button to hang up was not used: leaving the room alone must empty the place in the call.
  await expect(sara.page.getByText('منتظر دیگران هستیم')).toBeVisible();
  // This passes at once if the text is absent, so it comes after the wait for the other page, when
  // the leaving has been dealt with.
  await expect(omid.page.getByText('دسترسی شما به این گفتگو بسته شد.')).toBeHidden();
});

test('a moderator silences and removes people, who are told', async ({ browser }) => {
  const [sara, omid] = [await open(browser, 'سارا'), await open(browser, 'امید')];
  const roomId = await openRoom(sara, omid);
  for (const caller of [sara, omid]) await join(caller, roomId);
  await hears(sara, 1);
  expect(await findAccessibilityFaults(sara.page)).toEqual([]);

  // Both are looked up anew at each use, so they still work after join has loaded the page again.
  // The pattern leaves the middle of the name open, because the state of the member is told there.
  const member = sara.page.getByRole('button', { name: /^امید کریمی — .*مدیریت این عضو/ });
  const sheet = sara.page.getByRole('dialog', { name: 'امید کریمی' });
  const openSheet = async () => {
    // Whoever speaks stands above, where nobody can be chosen.
    await button(sara, 'مدیریت کاربران').click();
    await sara.page
      .getByRole('dialog')
      .getByRole('button', { name: /امید کریمی/ })
      .click();
    await expect(sheet).toBeVisible();
  };
  await openSheet();
  expect(await findAccessibilityFaults(sara.page)).toEqual([]);
  await sheet.getByRole('button', { name: 'بی‌صدا کن' }).click();
  await expect(sheet).toBeHidden();
  await expect(omid.page.getByText('حالت شنونده؛ میکروفن غیرفعال است.')).toBeVisible();
  await hears(sara, 0);
  await expect(member).toHaveAccessibleName(/بی‌صدا شده/);
  await join(sara, roomId); // anew, as after a reload
  await expect(member).toHaveAccessibleName(/بی‌صدا شده/);
  await button(omid, 'کوچک کردن؛ گفتگو ادامه دارد').click();
  await expect(omid.page.getByText('حالت شنونده؛ میکروفن غیرفعال است.', { exact: true })).toBeVisible();
  // Whoever was silenced cannot undo it from the small controls either.
  await expect(button(omid, 'باز کردن میکروفون')).toBeDisabled();

  await openSheet();
  await sheet.getByRole('button', { name: 'اجازه صحبت بده' }).click();
  // Being allowed to talk again does not open the microphone; the member does that, and is heard
  // only then.
  await button(omid, 'باز کردن میکروفون').click();
  await hears(sara, 1);

  await openSheet();
  await sheet.getByRole('button', { name: 'خارج کردن از گفتگو' }).click();
  // Unlike silencing, removing asks for a second yes before it is carried out.
  await sara.page.getByRole('button', { name: 'تأیید و اعمال' }).click();
  await expect(omid.page.getByText('مدیر اتاق شما را از این گفتگو خارج کرد.').first()).toBeVisible();
  await expect(sara.page.getByText('منتظر دیگران هستیم')).toBeVisible();
  await hears(sara, 0);
});

test('a room may want its people to push to talk, until the finger slides off the button', async ({
  browser,
}) => {
  const sara = await open(browser, 'سارا');
  const { page, context } = sara;
  await page.setViewportSize({ width: 390, height: 844 });
  await holdTimers(page, 5200); // a message stays until it is closed
  const { id: roomId } = await sara.post<RoomSummary>('/rooms', { ...room, pttEnabled: true });
  await page.goto(`/rooms/${roomId}`);
  await button(sara, 'ورود به ویس چت').click();
  await button(sara, 'اجازه می‌دهم').click();
  const talk = page.locator('voice-ptt-toggle .hold');
  await expect(talk).toHaveText('برای صحبت نگه دارید', { timeout: BUSY });
  // The list is empty, not just free of live tracks: where people push to talk, entering the call
  // opens no microphone at all.
  await microphones(sara).toEqual([]);

  // Measured once, while nothing is pressed; all later touches are reckoned from this box, so the
  // button has to stay where it is.
  const { x, y, width, height } = (await talk.boundingBox())!;
  const finger = await context.newCDPSession(page);
  // Touches start at the middle of the button, and above lifts the finger from there. For a button
  // 50 px high, 2 * height is 100 px, which puts the finger 75 px over the upper edge.
  const touch = (type: 'touchStart' | 'touchMove', above = 0) => {
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 - above }];
    return finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  await touch('touchStart');
  await expect(talk).toHaveText('در حال صحبت — رها کنید');
  await touch('touchMove', 2 * height);
  // The finger is still down at this point: sliding off has to end the talking by itself, before
  // any touchEnd.
  await expect(talk).toHaveText('برای صحبت نگه دارید');
  // The protocol wants an empty list of points when the last finger is lifted.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  const choice = page.getByRole('switch', { name: 'فشردن برای صحبت' });
  await choice.click();
  await expect(talk).toBeHidden();
  await choice.click();
  await expect(talk).toBeVisible();

  const news = page.locator('app-notification-toast');
  await controls(page).notify(sara.phone, { type: 'level.up', title: 'به سطح ۲ رسیدی' });
  await expect(news).toContainText('به سطح ۲ رسیدی');
  // A click waits until nothing covers its target, so this also proves that the open message does
  // not lie over the microphone. The same is tried below with the small controls.
  await button(sara, 'میکروفون').locator('voice-icon').click();
  await news.getByRole('button', { name: 'بستن' }).click();
  await button(sara, 'کوچک کردن؛ گفتگو ادامه دارد').click();
  await controls(page).notify(sara.phone, { type: 'level.up', title: 'به سطح ۳ رسیدی' });
  await expect(news).toContainText('به سطح ۳ رسیدی');
  await button(sara, 'بی‌صدا کردن میکروفون').click();
  await expect(button(sara, 'باز کردن میکروفون')).toBeVisible();
  await page.getByRole('button', { name: /^بازگشت به گفتگوی صوتی/ }).click();

  // Hanging up has to lead back to the room even when the server cannot be told.
  await context.setOffline(true);
  await button(sara, 'قطع گفتگو و خروج').click();
  await expect(page).toHaveURL(`/rooms/${roomId}`);
  await context.setOffline(false);
  await button(sara, 'بازگشت').click();
  await expect(page).toHaveURL('/rooms'); // and not the call again
});

ownServer(
  'a call goes on elsewhere in the app, and comes back after losses as it was',
  async ({ browser }) => {
    const [sara, omid] = [await open(browser, 'سارا'), await open(browser, 'امید')];
    const roomId = await openRoom(sara, omid);
    for (const caller of [sara, omid]) await join(caller, roomId);
    await hears(sara, 1);

    await button(omid, 'کوچک کردن؛ گفتگو ادامه دارد').click();
    const back = omid.page.getByRole('button', { name: /^بازگشت به گفتگوی صوتی/ });
    await expect(back).toBeVisible();
    await hears(omid, 1);
    await button(omid, 'بی‌صدا کردن میکروفون').click();
    await hears(sara, 0);

    // The list is emptied in place, because the probe in open goes on adding to that same array.
    // What is heard next must come from a stream set up after the loss.
    await forgetVoices(omid);
    await control(sara.page, 'media-loss', {});
    // The microphone was muted before the loss and has to stay so: the new connection brings the
    // one voice back, but must not open the other.
    await Promise.all([hears(omid, 1), hears(sara, 0)]);
    await expect(button(omid, 'باز کردن میکروفون')).toBeVisible();

    await omid.context.setOffline(true);
    // Without this wait, the network could be back before the page has noticed that it was gone.
    await omid.page.waitForFunction(() => !navigator.onLine);
    await omid.context.setOffline(false);
    await hears(omid, 1);
    await button(omid, 'باز کردن میکروفون').click();
    await hears(sara, 1);

    // Full screen is refused, as a browser may do, and the call must open all the same. The
    // attribute records whether the element was in the document when it asked, since one that is
    // not attached could not be shown full screen.
    await omid.page.evaluate(() => {
      Element.prototype.requestFullscreen = async function () {
        this.setAttribute('data-full-screen', String(this.isConnected));
        throw new Error('refused');
      };
    });
    await back.click();
    await expect(omid.page.locator('voice-room-page')).toHaveAttribute('data-full-screen', 'true');
    await expect(button(omid, 'قطع گفتگو و خروج')).toBeVisible();
    await button(omid, 'قطع گفتگو و خروج').click();
    await expect(sara.page.getByText('منتظر دیگران هستیم')).toBeVisible();
    await expect(omid.page).toHaveURL(`/rooms/${roomId}`);
    await expect(back).toBeHidden();
    // microphones returns a poll without its matcher, so each use says which states it waits for.
    // Here every track ever opened must have ended.
    await microphones(omid).not.toContain('live');

    // Seen live first, so that the check after signing out has something to tell.
    await microphones(sara).toContain('live');
    await button(sara, 'کوچک کردن؛ گفتگو ادامه دارد').click();
    await button(sara, 'خروج').click();
    await expect(sara.page).toHaveURL('/auth/login');
    await microphones(sara).not.toContain('live');
  },
);

// Each row has the trouble, the sentence that must be shown and the act that sets it up. The act
// comes after the room is made and before the call's page is loaded, since an init script only
// reaches later loads.
for (const [what, sentence, act] of [
  [
    'a refused microphone',
    'بدون اجازه میکروفون نمی‌توانید صحبت کنید.',
    ({ page }: Caller) =>
      page.addInitScript(() => {
        navigator.mediaDevices.getUserMedia = () =>
          Promise.reject(new DOMException('Permission denied', 'NotAllowedError'));
      }),
  ],
  [
    'a missing microphone',
    'میکروفونی به این دستگاه وصل نیست',
    ({ page }: Caller) =>
      page.addInitScript(() => {
        navigator.mediaDevices.getUserMedia = () =>
          Promise.reject(new DOMException('Requested device not found', 'NotFoundError'));
      }),
  ],
  ['a full call', 'ویس چت این اتاق پر است. کمی بعد دوباره تلاش کنید.', refuse('VoiceSession.Full')],
  [
    'a dead media server',
    'سرویس صدا در دسترس نیست. کمی بعد دوباره تلاش کنید.',
    refuse('Voice.Sfu.Unavailable'),
  ],
] as const) {
  test(`${what} is told in a sentence`, async ({ browser }) => {
    const sara = await open(browser, 'سارا');
    const roomId = await openRoom(sara);
    await act(sara);
    await sara.page.goto(`/rooms/${roomId}/voice`);
    await button(sara, 'اجازه می‌دهم').click();
    await expect(sara.page.getByRole('alert')).toContainText(sentence);
    expect(await findAccessibilityFaults(sara.page)).toEqual([]);
  });
}

/**
 * Makes an act that answers the join in the server's place. Both uses get the same status and an
 * empty message, so only errorCode can lead to the different sentences. The table above calls this
 * while the file loads, which works because function declarations are hoisted; a const would not
 * be ready there.
 */
function refuse(errorCode: string) {
  return ({ page }: Caller) =>
    page.route('**/voice/rooms/*/join', route =>
      route.fulfill({
        status: 409,
        json: { success: false, data: null, message: null, errorCode, errors: null },
      }),
    );
}
