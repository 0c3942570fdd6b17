/*
 * Runs the bridge service with its real network, back button and link code against a scripted
 * phone, and checks what comes out: signals, the router's address and the plugin calls the phone
 * recorded. Each test goes through start, which puts the router on an address first and then
 * initialises the bridge, so that links and presses act on a known screen. The fake call is shared
 * by the whole file, and the back button tests switch it on where they need it.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { environment } from '../environment';
import { LIVE_CALL } from './live-call';
import { NativeBridgeService } from './native-bridge-service';
import { ScriptedPhone } from './testing/scripted-phone';

/**
 * Stands in for the voice rooms. The object outlives each test, so what a test changes here stays
 * until something sets it back.
 */
const call = {
  roomId: signal<string | null>('7'),
  live: false,
  backEndsCall: () => call.live,
  leave: vi.fn(),
};

/**
 * Without a phone the real bridge is used, which finds no phone around the page and so behaves as
 * on the web. The catch-all route lets any address be reached.
 */
async function start(phone?: ScriptedPhone, address = '/home') {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      phone ? [phone.provider] : [],
      { provide: LIVE_CALL, useValue: signal(call) },
    ],
  });
  const router = TestBed.inject(Router);
  await router.navigateByUrl(address);
  const bridge = TestBed.inject(NativeBridgeService);
  await bridge.init();
  return { bridge, router };
}

/**
 * A short real wait, for links that lead nowhere: there the address never changes, so there is no
 * change to wait for.
 */
const settle = () => new Promise(resolve => setTimeout(resolve, 5));

afterEach(() => vi.restoreAllMocks());

describe('the network', () => {
  it('counts as weak after three requests without a reply, until one gets any', async () => {
    const phone = new ScriptedPhone();
    const { bridge } = await start(phone);
    expect(bridge.networkReady()).toBe(true);

    phone.connect(false);
    // Failures while offline must not add up. If these five did, the network would be weak as soon
    // as it is back, and the two below would not leave it at false.
    for (let i = 0; i < 5; i++) bridge.reportRequest(false);
    expect([bridge.online(), bridge.weak()]).toEqual([false, false]);

    phone.connect(true);
    for (let i = 0; i < 2; i++) bridge.reportRequest(false);
    expect(bridge.weak()).toBe(false);
    bridge.reportRequest(false);
    expect(bridge.weak()).toBe(true);
    bridge.reportRequest(true);
    expect(bridge.weak()).toBe(false);
  });

  it('is watched through the browser on the web and where the phone has no plugin for it', async () => {
    // Both cases end in the same fallback: the status call fails, so navigator.onLine is read, and
    // adding the listener fails, so the window's events are used.
    for (const phone of [undefined, new ScriptedPhone('ios', { Network: null })]) {
      TestBed.resetTestingModule();
      const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
      const { bridge } = await start(phone);
      expect(bridge.online()).toBe(false);
      // The event alone switches the signal to true, although navigator.onLine is still mocked as
      // false. The recheck then reads that value and switches it back.
      dispatchEvent(new Event('online'));
      expect(bridge.online()).toBe(true);
      await bridge.recheckNetwork();
      expect(bridge.online()).toBe(false);
      online.mockRestore();
    }
  });
});

describe('the back button', () => {
  let phone: ScriptedPhone;
  const exits = () => phone.calls.filter(([name]) => name === 'App.exitApp').length;

  beforeEach(() => {
    phone = new ScriptedPhone();
    call.live = false;
  });

  it('asks the newest handler first and no other once one has dealt with the press', async () => {
    const { bridge } = await start(phone);
    const asked: string[] = [];
    // push gives the new length, which is at least 1, so each handler says that it has dealt with
    // the press.
    bridge.onBack(() => !!asked.push('older'));
    const remove = bridge.onBack(() => !!asked.push('newer'));
    // With no way back under way, the handlers are asked before pressBack returns. That is why the
    // newer one can be removed on the next line and still have been asked.
    phone.pressBack();
    remove();
    phone.pressBack();
    expect(asked).toEqual(['newer', 'older']);
    expect(exits()).toBe(0);
  });

  it('leaves the app from its first screens and leads home from anywhere else', async () => {
    const { router } = await start(phone, '/rooms/4');
    phone.pressBack();
    await vi.waitFor(() => expect(router.url).toBe('/home'));
    // The query shows that only the path decides whether the app is left.
    await router.navigateByUrl('/home?from=widget');
    phone.pressBack();
    expect(exits()).toBe(1);
  });

  it('leaves the app at the second of two quick presses when the first one leads home', async () => {
    const { router } = await start(phone, '/rooms');
    // No app is bootstrapped here, so the router has to be told to listen to the browser's
    // history, or going back would not change its address.
    router.setUpLocationChangeListener();
    for (const url of ['/rooms/4', '/home', '/calendar']) await router.navigateByUrl(url);
    // The first press starts on the way from /calendar to /home. The second waits until that is
    // done and then finds /home, where it leaves; judged at once, it would still have seen
    // /calendar.
    phone.pressBack();
    phone.pressBack();
    await vi.waitFor(() => expect(exits()).toBe(1));
    expect(router.url).toBe('/home');
  });

  it('ends the call on screen once, however often it is pressed, and returns to its room', async () => {
    const { router } = await start(phone, '/rooms/7/voice');
    call.live = true;
    let left = () => {};
    // The promise stays open until left is called, so that the second press falls into the time in
    // which the call is being left.
    call.leave.mockReturnValue(new Promise<void>(resolve => (left = resolve)));
    // With canGoBack false the room's page is navigated to by address, which shows that the room
    // was remembered.
    phone.pressBack(false);
    phone.pressBack(false);
    expect(call.leave.mock.calls).toEqual([['back']]);
    call.roomId.set(null); // the call forgets its room as it ends
    left();
    await vi.waitFor(() => expect(router.url).toBe('/rooms/7'));
  });
});

describe('links that open the app', () => {
  const host = new URL(environment.webUrl).host;
  // The links that are not followed expect /start, the address each case begins at. They fail on
  // an unknown widget, an empty route, plain http, a host that merely begins like ours, a foreign
  // host and text that is no link.
  it.each([
    [`${environment.appId}://widget/focus`, '/activity?tab=focus'],
    [`${environment.appId}://widget/stats`, '/start'],
    [`${environment.appId}://open/rooms/4?tab=chat`, '/rooms/4?tab=chat'],
    [`https://${host}/u/sara`, '/u/sara'],
    [`https://www.${host}/u/sara`, '/u/sara'],
    [`https://${host}/`, '/start'],
    [`http://${host}/u/sara`, '/start'],
    [`https://${host}.example.com/u/sara`, '/start'],
    ['https://example.com/u/sara', '/start'],
    ['not a link', '/start'],
  ])('%s leads to %s', async (link, route) => {
    const phone = new ScriptedPhone();
    const { router } = await start(phone, '/start');
    phone.openLink(link);
    await settle();
    expect(router.url).toBe(route);
  });

  it('are followed when they launched the app', async () => {
    const phone = new ScriptedPhone();
    // Has to be set before start, because the launch link is read once, during init.
    phone.launchUrl = `${environment.appId}://widget/live`;
    const { router } = await start(phone, '/home');
    await vi.waitFor(() => expect(router.url).toBe('/activity?tab=live'));
  });
});

it('sets the phone up as far as its plugins go', async () => {
  // Without the status bar plugin its setup fails, and the splash screen, haptics and keyboard
  // must work all the same.
  const phone = new ScriptedPhone('android', { StatusBar: null });
  const { bridge } = await start(phone);
  await bridge.tap();
  expect(phone.calls).toContainEqual(['SplashScreen.hide']);
  expect(phone.calls).toContainEqual(['Haptics.impact', { style: 'LIGHT' }]);

  const field = document.body.appendChild(document.createElement('input'));
  // The keyboard listener scrolls whatever element has the focus, so the spy sits on the field and
  // the field is focused before the events are raised.
  field.scrollIntoView = vi.fn();
  field.focus();
  phone.raise('Keyboard.keyboardWillShow');
  phone.raise('Keyboard.keyboardDidShow');
  expect(document.body.classList).toContain('keyboard-open');
  expect(field.scrollIntoView).toHaveBeenCalled();
  phone.raise('Keyboard.keyboardWillHide');
  expect(document.body.classList).not.toContain('keyboard-open');
  field.remove();
});
