/*
 * Tests the choice of an install route on bare user agent strings, then the service on top of it
 * by real window events. `start` makes the service in a browser that passes for Chrome on Android,
 * and `offer` plays the browser that offers to install. The offer lives in a signal of its module,
 * not in the injector, so it outlasts a service and a test. Whoever leaves one untaken here
 * changes what the next test sees.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { afterEach, expect, it, vi } from 'vitest';
import { NotificationCenterService } from '../notifications/notification-center-service';
import { ScriptedPhone } from '../phone/testing/scripted-phone';
import { installEnv, installPlatform } from './install-platform';
import { InstallService } from './install-service';

const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko)';
const SAFARI = 'Version/17.0 Mobile/15E148 Safari/604.1';
const ANDROID = 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko)';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)';

// The two Mac rows differ only in touch points: 5 makes it an iPad, so `ios`, and 0 a desktop. The
// CriOS row has `Safari/` in it too, and is told apart by the list of other browsers on iOS.
// Firefox counts as `chromium` on Android alone.
it.each([
  ['ios', 'ios-safari', { userAgent: `${IPHONE} ${SAFARI}` }],
  ['ios', 'ios-other', { userAgent: `${IPHONE} CriOS/120.0 Mobile/15E148 Safari/604.1` }],
  ['ios', 'ios-other', { userAgent: `${IPHONE} Mobile/15E148 Instagram 300.0` }],
  ['ios', 'ios-safari', { userAgent: `${MAC} ${SAFARI}`, platform: 'MacIntel', maxTouchPoints: 5 }],
  ['desktop', 'unsupported', { userAgent: `${MAC} ${SAFARI}`, platform: 'MacIntel', maxTouchPoints: 0 }],
  ['android', 'chromium', { userAgent: `${ANDROID} Chrome/120.0 Mobile Safari/537.36` }],
  [
    'android',
    'chromium',
    { userAgent: 'Mozilla/5.0 (Android 14; Mobile; rv:120.0) Gecko/120.0 Firefox/120.0' },
  ],
  [
    'desktop',
    'unsupported',
    { userAgent: 'Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0' },
  ],
])('%s, %s: %o', (platform, env, device) => {
  // Fields a row leaves out are undefined, which is simply not `MacIntel`.
  const detected = installPlatform(device as Navigator);
  expect([detected, installEnv(detected, device.userAgent)]).toEqual([platform, env]);
});

const toast = vi.fn();

function start(...providers: object[]): InstallService {
  // Has to come before the service is made, as that reads the platform once, in a field.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`${ANDROID} Chrome/120.0 Mobile Safari/537.36`);
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: NotificationCenterService, useValue: { toast } }, ...providers],
  });
  return TestBed.inject(InstallService);
}

/** The browser offers to install the app, and the user will answer so. */
function offer(outcome: 'accepted' | 'dismissed') {
  // Without `cancelable`, `preventDefault` would do nothing and the check of `defaultPrevented`
  // would fail.
  const event = new Event('beforeinstallprompt', { cancelable: true });
  const prompt = vi.fn(async () => undefined);
  dispatchEvent(Object.assign(event, { prompt, userChoice: Promise.resolve({ outcome }) }));
  expect(event.defaultPrevented).toBe(true);
  return prompt;
}

afterEach(() => vi.restoreAllMocks());

it('shows the browser’s prompt once for each offer, and the guide where there is none', async () => {
  const install = start();
  // The second round shows that only the same offer is refused twice: a new event prompts again,
  // and the count of refusals goes from 1 to 2.
  for (const times of [1, 2]) {
    const prompt = offer('dismissed');
    // Both calls find the offer still there, but the first has marked it as asked before it waits,
    // so the second ends without a prompt or a guide.
    await Promise.all([install.install('settings'), install.install('settings')]);
    expect(prompt).toHaveBeenCalledTimes(1);
    expect([install.dialogDeclined(), install.guideOpen()]).toEqual([times, false]);
    expect(await install.promptInstall()).toBe(false);
  }
  // The offer is used up by now, so the same call falls back to the guide.
  await install.install('settings');
  expect([install.guideOpen(), install.guideSource()]).toEqual([true, 'settings']);
});

it('is done once the app is installed', async () => {
  offer('accepted'); // before the app has started
  const install = start();
  expect(install.canPrompt()).toBe(true);
  install.openGuide('landing');
  dispatchEvent(new Event('appinstalled'));
  expect([install.env(), install.guideOpen(), install.canPrompt()]).toEqual(['hidden', false, false]);
  // The toast follows a dynamic import, so it comes later than the state checked above, which is
  // set while the event is dispatched.
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('نصب شد!', expect.anything(), 'success'));
  install.openGuide('landing');
  expect(install.guideOpen()).toBe(false);
});

it('hides inside the phone app', async () => {
  const install = start(new ScriptedPhone().provider);
  install.openGuide('landing');
  expect([install.env(), install.guideOpen()]).toEqual(['hidden', false]);
});
