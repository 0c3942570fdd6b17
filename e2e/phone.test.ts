import { expect, test } from '@playwright/test';

declare global {
  interface Window {
    /** What the phone was asked, and what it can tell. */
    asked: string[];
    /**
     * The event is named by plugin and event together, as in `App.backButton`.
     */
    tell: (event: string, data?: object) => void;
  }
}

/** Stands for the phone around the page, as the bridge's own script finds it. Runs inside the page. */
function bePhone() {
  const listeners: [name: string, listener: (data: object) => void][] = [];
  // The return type decides the way of a call: `promise` goes through `nativePromise`, `callback`
  // through `nativeCallback`.
  const plugin = (name: string, ...methods: string[]) => ({
    name,
    methods: [
      ...methods.map(method => ({ name: method, rtype: 'promise' })),
      { name: 'addListener', rtype: 'callback' },
    ],
  });
  window.asked = [];
  window.tell = (event, data = {}) =>
    listeners.forEach(([name, listener]) => name === event && listener(data));
  Object.assign(window, {
    androidBridge: {},
    Capacitor: {
      PluginHeaders: [
        plugin('App', 'exitApp', 'getLaunchUrl'),
        plugin('Network', 'getStatus'),
        plugin('SplashScreen', 'hide'),
      ],
      // Other calls than `getStatus` get an empty object, so `getLaunchUrl` reports no link and
      // the app starts at the page it was given.
      nativePromise: async (name: string, method: string) => {
        window.asked.push(`${name}.${method}`);
        return method === 'getStatus' ? { connected: true } : {};
      },
      // `push` returns the new length, which makes a distinct callback id: "1" for the first
      // listener, "2" for the second.
      nativeCallback: async (
        name: string,
        _method: string,
        { eventName }: { eventName: string },
        listener: (data: object) => void,
      ) => `${listeners.push([`${name}.${eventName}`, listener])}`,
    },
  });
}

test('the phone opens links in the app, and its back button goes back and then leaves', async ({ page }) => {
  // The function is sent to the page as text, so it can use nothing that is defined outside it.
  await page.addInitScript(bePhone);
  await page.goto('/auth/login');
  await expect.poll(() => page.evaluate(() => window.asked)).toContain('App.getLaunchUrl');
  expect(await page.evaluate(() => window.asked)).toContain('SplashScreen.hide');
  await expect(page.getByRole('heading', { name: 'ورود به حساب' })).toBeVisible(); // something to go back to

  // Host and port stay the same while scheme and path change. The page must then be at the path on
  // its own origin, still over http.
  const link = page.url().replace('http:', 'https:').replace('/auth/login', '/privacy');
  await page.evaluate(url => window.tell('App.appUrlOpen', { url }), link);
  await expect(page).toHaveURL('/privacy');

  await page.evaluate(() => window.tell('App.backButton', { canGoBack: true }));
  await expect(page).toHaveURL('/auth/login');
  await page.evaluate(() => window.tell('App.backButton', { canGoBack: false }));
  await expect.poll(() => page.evaluate(() => window.asked)).toContain('App.exitApp');
});
