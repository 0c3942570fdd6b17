/*
 * Runs the scheduler against a faked clock, user agent and browser event. `start` builds a fresh
 * run over the same local storage, which is how a later visit is played; `startOnSecondDay` does
 * so twice, a day apart, so that the second run begins with a return as its win. Tests then let
 * time pass and look at what is open or stored.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installOffer } from '#app/core/install/install-offer';
import { phoneFrom, startRun } from '../prompts/testing/prompt-fixture';
import { InstallPromptScheduler } from './install-prompt-scheduler';

const DAY = 24 * 3_600_000;
const CHROME =
  'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Safari/537.36';
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Mobile/15E148 Safari/604.1';

const shell = document.createElement('app-shell');
beforeEach(() => {
  localStorage.clear();
  document.body.append(shell);
  // Noon leaves room to let time pass without crossing midnight, which the first-day rule depends
  // on.
  vi.useFakeTimers({ now: new Date(2026, 2, 7, 12) });
});
afterEach(() => {
  shell.remove();
  // Lives outside the injector, so an event caught in one test would otherwise reach the next.
  installOffer.set(null);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function offer(outcome: 'accepted' | 'dismissed') {
  const prompt = async () => undefined;
  // A plain event with `prompt` and `userChoice` put on it plays the browser's own; `outcome` is
  // the answer to the browser's question.
  const event = new Event('beforeinstallprompt', { cancelable: true });
  dispatchEvent(Object.assign(event, { prompt, userChoice: Promise.resolve({ outcome }) }));
}

function start(agent = CHROME, phone?: ReturnType<typeof phoneFrom>) {
  // Set before anything is built, so that a service reading the agent in its constructor already
  // gets this one.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  const run = startRun(phone && { phone });
  const install = TestBed.inject(InstallPromptScheduler);
  install.watch();
  void run.goTo('/home');
  return { ...run, install };
}

/**
 * Takes a function for the phone, so that each of the two runs gets one of its own.
 */
async function startOnSecondDay(agent?: string, newPhone?: () => ReturnType<typeof phoneFrom>) {
  // This run is needed for the first-seen time it leaves in storage.
  await start(agent, newPhone?.()).pass(1);
  vi.setSystemTime(Date.now() + DAY);
  return start(agent, newPhone?.());
}

it('offers nothing on the first day, and then less and less often until it is declined for good', async () => {
  const first = start();
  offer('dismissed');
  await first.pass(5);
  first.endSession();
  await first.pass(60);
  // The header button isn't bound by the first-day rule, so it shows while the offer does not.
  expect([first.install.open(), first.install.headerButton()]).toEqual([false, true]);

  const seen: boolean[] = [];
  // Dismissed on the first of these visits, the offer rests 7 days: after 6 it is still closed, a
  // day later open. The second dismissal rests it 30 days, checked at 29 and 30. After the third,
  // even 300 days bring nothing.
  for (const days of [1, 6, 1, 29, 1, 300]) {
    vi.setSystemTime(Date.now() + days * DAY);
    const { install, pass } = start();
    await pass(10);
    seen.push(install.open());
    if (install.open()) install.dismiss();
  }
  expect(seen).toEqual([true, false, true, false, true, false]);
  expect(TestBed.inject(InstallPromptScheduler).headerButton()).toBe(false);
});

it('waits for the browser and for the end of what the student does', async () => {
  // The win of the return has to outlast both waits, first for the browser's event and then for
  // the timer.
  const { install, pass, timerActive } = await startOnSecondDay();
  await pass(10);
  expect(install.open()).toBe(false);
  timerActive.set(true);
  offer('dismissed');
  await pass(10);
  expect(install.open()).toBe(false);
  timerActive.set(false);
  await pass(4);
  expect([install.open(), install.streakLine()]).toEqual([
    true,
    '۴ روز پیاپی خواندی؛ نگذار زنجیره پاره شود.',
  ]);

  await install.accept(); // and then the browser's own question is dismissed
  // Lets the dismissed choice travel through `dialogDeclined` to the scheduler, which stores it.
  await pass(0);
  expect(localStorage.getItem('ketavo_install_later')).toBe('1');
});

it('comes up on Home only, and stays there', async () => {
  const { install, pass, goTo } = await startOnSecondDay(IPHONE);
  // Leaves Home before any time has passed, so the offer can't have been made yet. No browser
  // event is needed on an iPhone.
  await goTo('/activity');
  await pass(10);
  expect(install.open()).toBe(false);
  // Going elsewhere only hides the offer; back on Home it shows again without a new win.
  for (const [address, isOpen] of [
    ['/home', true],
    ['/tavik', false],
    ['/home', true],
  ] as const) {
    await goTo(address);
    await pass(10);
    expect(install.open(), address).toBe(isOpen);
  }
});

it('hears of what is declined in another tab, which may still be writing it down', async () => {
  const { install } = await startOnSecondDay();
  // Only the count is written, as if the other tab were halfway through its two writes. The
  // scheduler must just read here: storing its own state would fill in the second key.
  localStorage.setItem('ketavo_install_later', '3');
  dispatchEvent(new StorageEvent('storage'));
  expect(install.headerButton()).toBe(false);
  expect(localStorage.getItem('ketavo_install_snoozed_until')).toBeNull();
});

it('leads to the guide on an iPhone, and rests then', async () => {
  const { install, pass, events } = await startOnSecondDay(IPHONE);
  await pass(10);
  expect(install.open()).toBe(true);
  await install.accept();
  // No "later" event is among them, although accepting the guide also counts as a refusal for the
  // snooze.
  expect(events.map(([name]) => name)).toEqual(['install_prompt_shown', 'install_guide_opened']);
  expect(Number(localStorage.getItem('ketavo_install_snoozed_until'))).toBe(Date.now() + 7 * DAY);
});

it('has nothing to offer in the phone app', async () => {
  const { install, pass } = await startOnSecondDay(CHROME, () => phoneFrom(null));
  offer('accepted');
  await pass(30);
  // The button doesn't depend on `watch`, so it is checked separately from the offer.
  expect([install.open(), install.headerButton()]).toEqual([false, false]);
});
