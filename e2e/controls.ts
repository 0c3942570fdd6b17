import type { Page } from '@playwright/test';
import type {
  ClockChange,
  Fault,
  Feature,
  NewNotification,
  Maintenance,
  Revocation,
  SeasonChoice,
} from '#contract/controls';

/** Reaches a control that a subsystem brings along; see `controls` in server/subsystem.ts. */
export async function control(page: Page, path: string, data: object) {
  const reply = await page.request.post(`/api/controls/${path}`, { data });
  if (!reply.ok()) throw new Error(`${path}: ${await reply.text()}`);
}

/**
 * Makes the server do what life does. `injectFault` meets only the requests of this page's browser; the others
 * change the server for everybody, so tests use them on a server of their own; see own-server.ts.
 */
export function controls(page: Page) {
  return {
    maintenance: (enabled: boolean, message?: string) =>
      control(page, 'maintenance', { enabled, message } satisfies Maintenance),
    feature: (name: string, enabled: boolean) =>
      control(page, 'feature', { name, enabled } satisfies Feature),
    season: (theme: SeasonChoice['theme'], after = 0) =>
      control(page, 'season', { theme, after } satisfies SeasonChoice),
    revoke: (phone: string, what: Revocation['what']) =>
      control(page, 'revoke', { phone, what } satisfies Revocation),
    notify: (phone: string, notification: Omit<NewNotification, 'phone'>) =>
      control(page, 'notify', { phone, ...notification } satisfies NewNotification),
    /** The server's time runs on from here. What is due by then happens at once. */
    setClock: (at: Date) => control(page, 'clock', { at: at.toISOString() } satisfies ClockChange),
    moveClock: (ms: number) => control(page, 'clock', { by: ms } satisfies ClockChange),
    readClock: async () => new Date(await read<string>(page, 'clock')),
    /** The latest code sent to this number. */
    readCode: async (phone: string) =>
      (await read<{ text: string }[]>(page, `sms/${phone}`)).at(-1)!.text.slice(-6),
    /** Delays or refuses the next requests of a path below /api/v1. */
    injectFault: async (path: string, how: Omit<Fault, 'path'>) => {
      await nameBrowser(page);
      await control(page, 'fault', { path, ...how } satisfies Fault);
    },
  };
}

async function read<T>(page: Page, path: string): Promise<T> {
  const reply = await page.request.get(`/api/controls/${path}`);
  if (!reply.ok()) throw new Error('Start the server with CONTROLS=on.');
  return ((await reply.json()) as { data: T }).data;
}

async function nameBrowser(page: Page) {
  const { origin } = new URL((await page.request.get('/version.json')).url());
  const named = (await page.context().cookies(origin)).some(({ name }) => name === 'test');
  if (!named) await page.context().addCookies([{ name: 'test', value: crypto.randomUUID(), url: origin }]);
}
