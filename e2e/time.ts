import type { Page } from '@playwright/test';
import { tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { controls } from './controls';

const MINUTE = 60_000;

/** Noon in Tehran today: far from midnight, however late it really is. */
export const noon = new Date(tehranDayStart(tehranDayKeyPlus(new Date(), 0)).getTime() + 12 * 60 * MINUTE);

/** Sets the clocks of the server and of this browser, which run on from there. Needs a server of its own. */
export async function setTime(page: Page, time: Date) {
  await controls(page).setClock(time);
  await page.clock.install({ time });
}

/**
 * Gives once this text has been on the page, for however short a time. Call it before what brings the text up: a busy
 * machine may look again only when it is gone.
 */
export const seenInPassing = (page: Page, text: string) =>
  page.waitForFunction(text => document.body.textContent.includes(text), text);

/** Both clocks go ahead at once, and what is due by then happens. */
export async function passMinutes(page: Page, minutes: number) {
  await controls(page).moveClock(minutes * MINUTE);
  await page.clock.fastForward(minutes * MINUTE);
}
