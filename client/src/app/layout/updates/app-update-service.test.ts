/*
 * Checks how updates are found, offered, put off and installed, on the web and on a phone. The
 * service under test is real, while the worker, the page's build, the store and the phone are
 * plain objects that a test changes before it calls `check`. The server's answers are given by
 * hand through the HTTP testing controller, so a test decides when a check ends.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { SwUpdate } from '@angular/service-worker';
import { EMPTY, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import { defaultConfig } from '#app/core/config/default-config';
import { buildInfo } from '#app/core/environment';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { PromptGate } from '#app/features/prompts/prompt-gate';
import { StorePageService } from '#app/features/store/store-page-service';
import { AppUpdateService } from './app-update-service';
import { compareVersions } from './versions';
import { WebUpdate } from './web-update';

// Missing parts count as zero, and a suffix such as `-beta` doesn't disturb the numbers. Just the
// sign of the result matters.
test.each([
  ['1.10', '1.9', 1],
  ['1.2', '1.2.0', 0],
  ['', '0', 0],
  [' 1.69.0-beta', '1.69.1', -1],
])('compares version %s with %s', (first, second, result) => {
  expect(Math.sign(compareVersions(first, second))).toBe(result);
});

/**
 * Addresses of the links that were clicked by code, in order.
 */
const opened: string[] = [];
const phone = { isNative: false, platform: 'android' };
const store = { channel: vi.fn(async () => null as string | null), openAppDetails: vi.fn(async () => null) };
const web = {
  // Reads the variable at the time of the call, so a test can deploy another build halfway
  // through.
  readDeployed: async () => deployed,
  apply: vi.fn(async () => undefined),
  reload: vi.fn(),
  tidyAddress: vi.fn(),
};
/** Tells of a build once. */
const worker = { isEnabled: false, versionUpdates: EMPTY, checkForUpdate: vi.fn(async () => false) };
/**
 * The same build as the running one by default, so the page itself gives no reason for an offer.
 */
let deployed = buildInfo;
let server: HttpTestingController;
let updates: AppUpdateService;

beforeEach(() => {
  // The last known server build is kept in storage and would carry over into the next test.
  localStorage.clear();
  opened.length = 0;
  deployed = buildInfo;
  phone.isNative = false;
  worker.isEnabled = false;
  phone.platform = 'android';
  // Records the address instead of navigating.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    opened.push(this.href);
  });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: SwUpdate, useValue: worker },
      { provide: WebUpdate, useValue: web },
      { provide: StorePageService, useValue: store },
      { provide: NativeBridgeService, useValue: phone },
    ],
  });
  server = TestBed.inject(HttpTestingController);
  updates = TestBed.inject(AppUpdateService);
});
afterEach(() => vi.restoreAllMocks());

/**
 * Answers the one open request to this path, failing if there is none or more than one, then waits
 * until the check has settled.
 */
const answer = async (path: string, data: unknown) => {
  server.expectOne(({ url }) => url.endsWith(path)).flush({ success: true, data });
  await vi.waitFor(() => expect(updates.state()).not.toBe('checking'));
};

it('without a service worker, offers each new build of the server once', async () => {
  const check = async (buildId: string) => {
    updates.check();
    await answer('/app/version', { buildId });
    return updates.available();
  };
  // The first answer has nothing to be compared with; it is remembered and offers nothing.
  expect(await check('one')).toBe(false);
  expect(await check('two')).toBe(true);
  updates.postpone();
  // `two` was already remembered when it was offered, so putting it off holds for the server's
  // build id.
  expect(await check('two')).toBe(false);
  // A different build in the deployed page is a reason of its own, needing no answer from the
  // server.
  deployed = { ...buildInfo, buildId: 'another' };
  updates.check();
  await vi.waitFor(() => expect(updates.available()).toBe(true));
});

it('offers again at the next check what was put off, also when a service worker has brought it', async () => {
  worker.isEnabled = true;
  deployed = { ...buildInfo, buildId: 'another' };
  // The worker reports the build in the first round alone; the second offer must come from the
  // service's own memory.
  worker.checkForUpdate.mockResolvedValueOnce(true);
  for (let time = 0; time < 2; time++) {
    updates.check();
    await vi.waitFor(() => expect(updates.available()).toBe(true));
    // The server's answer by itself would end in `current`, but must not cover up the offer.
    await answer('/app/version', { buildId: 'one' });
    expect(updates.state()).toBe('available');
    updates.postpone();
  }
});

it('offers a build once, though a service worker tells of it twice', async () => {
  const told = new Subject();
  Object.assign(worker, { isEnabled: true, versionUpdates: told });
  worker.checkForUpdate.mockResolvedValueOnce(true);
  deployed = { ...buildInfo, buildId: 'another' };
  updates.watch();
  await vi.waitFor(() => expect(updates.available()).toBe(true));
  // Starts a second look at the deployed build, which is asynchronous, so `postpone` runs before
  // it is done.
  told.next({ type: 'VERSION_READY' });
  updates.postpone(); // while it is still being looked at
  // Lets the pending promises finish first; otherwise the check below would pass too early.
  await new Promise(done => setTimeout(done));
  expect(updates.available()).toBe(false);
});

it.each([false, true])(
  'offers no build that came with the last update (service worker: %s)',
  async isEnabled => {
    const check = async (buildId: string) => {
      updates.check();
      await answer('/app/version', { buildId });
    };
    await check('one');
    await check('two');
    // Installing forgets the remembered server build, so `three` meets an empty memory. The
    // deployed page also equals the running build, which silences the worker's report.
    await updates.install(); // brings the third, which has come meanwhile
    worker.isEnabled = isEnabled;
    worker.checkForUpdate.mockResolvedValueOnce(true);
    await check('three');
    expect([updates.state(), updates.available()]).toEqual(['current', false]);
  },
);

// The rows give the server's update settings, the store channel and the expected offer, where null
// means none. The very high versions are newer than whatever runs the test.
it.each([
  ['nothing while the server is silent', {}, null, null],
  ['nothing where no store is known', { latestVersion: '999' }, null, null],
  ['a newer version', { latestVersion: '999' }, 'myket', { required: false }],
  [
    'a version that is required',
    { latestVersion: '999', minimumSupportedVersion: '998' },
    'direct',
    { required: true },
  ],
])('offers a phone %s', async (_, update, channel, offered) => {
  phone.isNative = true;
  store.channel.mockResolvedValue(channel);
  updates.check();
  await answer('/app/config', { ...defaultConfig, update: { ...defaultConfig.update, ...update } });
  expect(updates.available()).toBe(offered !== null);
  // The rest concerns rows with an offer.
  if (!offered) return;
  expect(updates.storeUpdate()).toMatchObject(offered);
  updates.postpone();
  // Putting off works for an optional update, while a required one stays.
  expect(updates.available()).toBe(offered.required);
  await updates.install();
  // The store's own page yields nothing here, so the address is opened as a link.
  expect(opened).toHaveLength(1);
  expect(updates.available()).toBe(false);
});

it('interrupts nobody for a new build', async () => {
  // The blocker reads this variable at each question, so clearing it later frees the gate.
  let isTaken = true;
  TestBed.inject(PromptGate).addBlocker(() => isTaken);
  // Switched on before the check, so that timers started during it obey the test.
  vi.useFakeTimers();
  deployed = { ...buildInfo, buildId: 'another' };
  updates.check();
  await vi.advanceTimersByTimeAsync(60_000);
  // The build is known, but not yet shown: `state` tells of the first and `available` of the
  // second.
  expect([updates.state(), updates.available()]).toEqual(['available', false]);
  isTaken = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(updates.available()).toBe(true);
  vi.useRealTimers();
});
