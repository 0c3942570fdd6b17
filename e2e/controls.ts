import type { Page } from '@playwright/test';
import type {
  Disturbance,
  Feature,
  Happening,
  Maintenance,
  Revocation,
  SeasonChoice,
} from '#contract/controls';

/**
 * Makes the server do what life does. `disturb` meets only the requests of this page's browser; the others
 * change the server for everybody, so tests use them on a server of their own; see own-server.ts.
 */
export function controls(page: Page) {
  const post = async (path: string, data: object) => {
    const reply = await page.request.post(`/api/controls/${path}`, { data });
    if (!reply.ok()) throw new Error(`${path}: ${await reply.text()}`);
  };
  return {
    maintenance: (enabled: boolean, message?: string) =>
      post('maintenance', { enabled, message } satisfies Maintenance),
    feature: (name: string, enabled: boolean) => post('feature', { name, enabled } satisfies Feature),
    season: (theme: SeasonChoice['theme'], after = 0) =>
      post('season', { theme, after } satisfies SeasonChoice),
    revoke: (phone: string, what: Revocation['what']) => post('revoke', { phone, what } satisfies Revocation),
    notify: (phone: string, news: Omit<Happening, 'phone'>) =>
      post('notify', { phone, ...news } satisfies Happening),
    /** The latest code sent to this number. */
    readCode: async (phone: string): Promise<string> => {
      const reply = await page.request.get(`/api/controls/sms/${phone}`);
      if (!reply.ok()) throw new Error('Start the server with CONTROLS=on.');
      const { data } = (await reply.json()) as { data: { text: string }[] };
      return data.at(-1)!.text.slice(-6);
    },
    /** Delays or refuses the next requests of a path below /api/v1. */
    disturb: async (path: string, how: Omit<Disturbance, 'path'>) => {
      await nameBrowser(page);
      await post('disturb', { path, ...how } satisfies Disturbance);
    },
  };
}

async function nameBrowser(page: Page) {
  const { origin } = new URL((await page.request.get('/version.json')).url());
  const named = (await page.context().cookies(origin)).some(({ name }) => name === 'test');
  if (!named) await page.context().addCookies([{ name: 'test', value: crypto.randomUUID(), url: origin }]);
}
