import type { Page } from '@playwright/test';
import { DAY_MS, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import type { Activity } from '#contract/study';
import { signUp } from './student';

/** Last midnight but one in Tehran, as the server takes nothing that is still to come. */
export const midnight = tehranDayStart(tehranDayKeyPlus(new Date(), -1)).getTime();

/** A new student on the activity page, at this time of the device. */
export async function openTimer(page: Page, time: number, address = '/activity') {
  await page.context().clock.install({ time });
  await page.context().addInitScript(() => {
    // By the server's time this one would count as wrong, and be set right.
    const { getAllResponseHeaders: readHeaders } = XMLHttpRequest.prototype;
    XMLHttpRequest.prototype.getAllResponseHeaders = function () {
      return readHeaders.call(this).replace(/^date:.*$/im, '');
    };
  });
  await signUp(page);
  await page.goto(address);
}

/** What the server has of the days before and after that midnight. */
export async function storedActivities(page: Page): Promise<Activity[]> {
  const headers = { Authorization: `Bearer ${await accessToken(page)}` };
  const days = [midnight - DAY_MS, midnight].map(async time => {
    const date = tehranDayKeyPlus(new Date(time), 0);
    const reply = await page.request.get(`/api/v1/study/activities?date=${date}`, { headers });
    return ((await reply.json()) as { data: Activity[] }).data;
  });
  return (await Promise.all(days)).flat();
}

async function accessToken(page: Page) {
  const headers = { 'X-Auth-Mode': 'cookie' };
  const reply = await page.request.post('/api/v1/identity/refresh', { data: {}, headers });
  return ((await reply.json()) as { data: { accessToken: string } }).data.accessToken;
}
