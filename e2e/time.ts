import { expect, type Page } from '@playwright/test';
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
export async function waitForBriefText(page: Page, text: string) {
  const watch = await page.evaluateHandle(text => {
    const watch = { hasSeen: false };
    const look = () => (watch.hasSeen ||= document.body.textContent.includes(text));
    new MutationObserver(look).observe(document.body, {
      childList: true,
      characterData: true,
      subtree: true,
    });
    look();
    return watch;
  }, text);
  await page.waitForFunction(({ hasSeen }) => hasSeen, watch);
}

/** Both clocks go ahead at once, and what is due by then happens. */
export async function passMinutes(page: Page, minutes: number) {
  await controls(page).moveClock(minutes * MINUTE);
  await page.clock.fastForward(minutes * MINUTE);
}

/** So much time passes between two steps, and not a second more, however long a busy machine takes for them. */
export async function passExactly(page: Page, minutes: number, begin: () => unknown, end: () => unknown) {
  const { moveClock, readClock } = controls(page);
  const start = (await readClock()).getTime();
  await page.clock.setFixedTime(start);
  await begin();
  await moveClock(minutes * MINUTE);
  await page.clock.setFixedTime(start + minutes * MINUTE);
  await end();
  await page.clock.setSystemTime(await readClock());
}

/**
 * What this page would do after so many milliseconds waits until `end` is called, so that something which goes away
 * by itself stays for as long as a busy machine needs to look at it. Holds from the next page load on.
 */
export async function holdTimers(page: Page, length: number) {
  await page.addInitScript(length => {
    const { setTimeout: start, clearTimeout: stop } = window;
    const held = new Map<number, () => void>();
    const hold = (act: () => void) => {
      const id = start(() => undefined, 2 ** 31 - 1);
      held.set(id, act);
      return id;
    };
    const end = () => {
      const acts = [...held.values()];
      held.clear();
      for (const act of acts) act();
      return acts.length;
    };
    Object.assign(window, {
      setTimeout: (act: () => void, ms?: number, ...given: []) =>
        ms === length ? hold(act) : start(act, ms, ...given),
      clearTimeout: (id?: number) => {
        held.delete(id!);
        stop(id);
      },
      [`end${length}`]: end,
    });
  }, length);
  const end = () =>
    page.evaluate(name => (window as never as Record<string, () => number>)[name]!(), `end${length}`);
  return { end: () => expect.poll(end).toBeGreaterThan(0) };
}
