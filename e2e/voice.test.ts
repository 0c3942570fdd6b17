import { type Browser, expect, test } from '@playwright/test';
import type { RoomEditRequest, RoomSummary } from '#contract/rooms';
import { findBrowser } from './browser';
import { signUp } from './student';

test.use({
  permissions: ['microphone'],
  launchOptions: {
    executablePath: await findBrowser(),
    args: [
      '--use-fake-device-for-media-stream', // it beeps
      '--use-fake-ui-for-media-stream',
      '--allow-loopback-in-peer-connection', // for a machine without any other network
    ],
  },
});

type Caller = Awaited<ReturnType<typeof open>>;

/** A new student in a browser of their own. */
async function open(browser: Browser, firstName: string) {
  const context = await browser.newContext({ permissions: ['microphone'] });
  const page = await context.newPage();
  await page.addInitScript(() => {
    const voices: AnalyserNode[] = [];
    const create = AudioContext.prototype.createMediaStreamSource;
    AudioContext.prototype.createMediaStreamSource = function (stream) {
      const source = create.call(this, stream);
      const analyser = new AnalyserNode(this, { fftSize: 32_768 }); // most of a second
      source.connect(analyser);
      const isMicrophone = stream.getAudioTracks()[0]?.label.startsWith('Fake');
      if (!isMicrophone) voices.push(analyser);
      return source;
    };
    Object.assign(window, { voices });
  });
  const student = await signUp(page, firstName);
  const post = async <T>(path: string, data: object) => {
    const reply = await page.request.post(`/api/v1${path}`, { data, headers: student.headers });
    if (!reply.ok()) throw new Error(await reply.text());
    return ((await reply.json()) as { data: T }).data;
  };
  return { ...student, context, page, post };
}

async function openRoom(host: Caller, ...members: Caller[]) {
  const room: RoomEditRequest = {
    title: 'ریاضی',
    capacity: 20,
    isPublic: true,
    voiceEnabled: true,
    pttEnabled: false,
  };
  const { id } = await host.post<RoomSummary>('/rooms', room);
  for (const member of members) await member.post(`/rooms/${id}/join`, {});
  return id;
}

async function join({ page }: Caller, roomId: string, choice = 'اجازه می‌دهم') {
  await page.goto(`/rooms/${roomId}/voice`);
  await page.getByRole('button', { name: choice }).click();
  await expect(page.getByRole('button', { name: 'قطع گفتگو و خروج' })).toBeVisible({ timeout: 40_000 });
}

/** How many voices reach the loudspeaker within the next moment. */
async function countVoices({ page }: Caller): Promise<number> {
  return page.evaluate(async () => {
    const { voices } = window as unknown as { voices: AnalyserNode[] };
    const heard = new Set<AnalyserNode>();
    for (let look = 0; look < 4; look++) {
      await new Promise(resolve => setTimeout(resolve, 500));
      for (const voice of voices) {
        const samples = new Float32Array(voice.fftSize);
        voice.getFloatTimeDomainData(samples);
        if (samples.some(sample => Math.abs(sample) > 0.01)) heard.add(voice);
      }
    }
    return heard.size;
  });
}

const hears = (caller: Caller, voices: number) =>
  expect.poll(() => countVoices(caller), { timeout: 40_000 }).toBe(voices);
const control = ({ page }: Caller, name: string) => page.getByRole('button', { name, exact: true });

test('whoever comes hears all others and is heard, encrypted, while people come and go', async ({
  browser,
}) => {
  test.setTimeout(240_000);
  const callers = await Promise.all(['سارا', 'امید', 'مینا'].map(name => open(browser, name)));
  const [sara, omid, mina] = callers as [Caller, Caller, Caller];
  const roomId = await openRoom(sara, omid, mina);
  for (const [index, caller] of callers.entries()) {
    await join(caller, roomId);
    await Promise.all(callers.slice(0, index + 1).map(one => hears(one, index)));
  }
  for (const { page } of callers) await expect(page.getByText('رمزنگاری سرتاسری')).toBeVisible();

  await control(sara, 'قطع گفتگو و خروج').click(); // she made the keys
  await Promise.all([hears(omid, 1), hears(mina, 1)]);
  await join(sara, roomId, 'فقط گوش می‌دهم');
  await Promise.all([hears(sara, 2), hears(omid, 1), hears(mina, 1)]);
  await control(sara, 'میکروفون').click();
  await Promise.all([hears(omid, 2), hears(mina, 2)]);
});
