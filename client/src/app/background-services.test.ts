import { createEnvironmentInjector, EnvironmentInjector, type Injector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EMPTY } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startBackgroundServices } from './background-services';
import { AppearanceService } from './core/appearance/appearance-service';
import { installOffer } from './core/install/install-offer';
import type { ScriptedPhone } from './core/phone/testing/scripted-phone';
import { CurrentSession } from './core/session/current-session';
import { SeasonalThemeService } from './core/season/seasonal-theme-service';
import { LocalData } from './features/device/local-data';
import { EngagementTracker } from './features/engagement/engagement-tracker';
import { InstallPromptScheduler } from './features/install/install-prompt-scheduler';
import { PromptGate } from './features/prompts/prompt-gate';
import { phoneFrom, startRun } from './features/prompts/testing/prompt-fixture';
import { PushPromptScheduler } from './features/push/prompt/push-prompt-scheduler';
import { PushService } from './features/push/push-service';
import { StoreRatingPromptService } from './features/rating/store-rating-prompt-service';
import { FinishedStudy } from './features/timer/saving/finished-study';
import { HomeWidgetSync } from './features/timer/widget/home-widget-sync';
import { WidgetPromoService } from './features/timer/widget/widget-promo-service';
import { AppUpdateService } from './layout/updates/app-update-service';
import { ModalCounter } from './shared/modals/modal-counter';

const DAY = 24 * 3_600_000;
/**
 * One element serves all tests and is put in and taken out around each. The form test hangs its
 * field below it, so that the field's `input` events bubble up through it.
 */
const shell = document.createElement('app-shell');

beforeEach(() => {
  localStorage.clear();
  document.body.append(shell);
  // Months count from 0, so this is 1 March, nine in the morning local time.
  vi.useFakeTimers({ now: new Date(2026, 2, 1, 9) });
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Linux; Android 14 Chrome/120.0 Mobile');
});
afterEach(() => {
  shell.remove();
  // The offer lives in its module and not in an injector, so it would outlast the test if it were
  // not cleared.
  installOffer.set(null);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The permission stays at `prompt` whatever is answered, so push remains something to ask for.
 * `enable` settles after 25 seconds of fake time: a test that wants the refusal has to pass more
 * than that.
 */
const push = {
  permission: () => 'prompt',
  subscribed: () => false,
  busy: () => false,
  needsHomeScreen: false,
  init: async () => undefined,
  /** Its service refuses, after a while. */
  enable: () => new Promise(done => setTimeout(() => done('failed'), 25_000)),
};

/**
 * Without a phone the key is left out altogether, and the widget's status is null. With one, the
 * status says that no widget has been placed yet.
 */
function open(phone?: ScriptedPhone, appearance: object = { wasLost: false }) {
  const run = startRun({
    ...(phone && { phone }),
    providers: [
      { provide: PushService, useValue: push },
      { provide: AppUpdateService, useValue: { available: signal(false), watch: vi.fn() } },
      { provide: AppearanceService, useValue: appearance },
      { provide: SeasonalThemeService, useValue: { watch: vi.fn() } },
      { provide: LocalData, useValue: { listen: vi.fn() } },
      { provide: FinishedStudy, useValue: { watch: vi.fn() } },
      {
        provide: HomeWidgetSync,
        useValue: { watch: vi.fn(), status: async () => (phone ? { placed: 0 } : null) },
      },
    ],
  });
  // The services call `inject` and create an effect, and both work only within an injection
  // context.
  TestBed.runInInjectionContext(startBackgroundServices);
  return run;
}

it('asks again for the looks that a bad line had lost before', () => {
  // `EMPTY` completes without a value, which is enough for the subscription. The call has to come
  // from the start itself, as no time passes here.
  const loadFromServer = vi.fn(() => EMPTY);
  open(undefined, { wasLost: true, loadFromServer });
  expect(loadFromServer).toHaveBeenCalledOnce();
});

/** The same page again, with what it keeps in its memory anew. */
function openSecondTab(): EnvironmentInjector {
  // Only these five are made anew. Whatever else the second tab injects comes from the TestBed, so
  // dialogs, toasts and the timer are the same for both tabs.
  const own = [
    PromptGate,
    PushPromptScheduler,
    InstallPromptScheduler,
    StoreRatingPromptService,
    WidgetPromoService,
  ];
  const tab = createEnvironmentInjector(own, TestBed.inject(EnvironmentInjector));
  tab.runInContext(startBackgroundServices);
  return tab;
}

/** What has come up by itself, and how it is declined. */
function readPrompt(tab: Injector): [kind: string, decline: () => void] | undefined {
  // Reports one prompt at a time. If two were open together, the second would be found a second
  // later and break the rule of one day between prompts.
  const [asked, install] = [tab.get(PushPromptScheduler), tab.get(InstallPromptScheduler)];
  const [rating, widget] = [tab.get(StoreRatingPromptService), tab.get(WidgetPromoService)];
  if (asked.panel()) return ['push', () => asked.notNow()];
  // A `hint` only tells where something is to be found and asks nothing, so it does not count as a
  // prompt.
  if (asked.nudge() && asked.nudge() !== 'hint') return ['nudge', () => asked.closeNudge()];
  if (install.open()) return ['install', () => install.dismiss()];
  if (rating.open()) return ['rating', () => rating.later()];
  return widget.open() ? ['widget', () => widget.notNow()] : undefined;
}

/**
 * The pauses are in order: push may return 1 day after its first showing, then 3, 7 and 30 days
 * after the one before. A showing beyond the list would be compared with undefined and fail, so
 * four pauses also mean five showings at most. The kinds are in alphabetical order, as the test
 * sorts what it saw.
 */
const inBrowser = {
  kinds: ['install', 'nudge', 'push'],
  leastDays: { install: [7, 30], push: [1, 3, 7, 30] },
};
const onPhone = {
  kinds: ['nudge', 'push', 'rating', 'widget'],
  leastDays: { rating: [7, 7], push: [1, 3, 7, 30] },
};

it.each([
  ['a browser', { ...inBrowser, busySeconds: 0 }],
  ['a browser, busy for more than a minute each time', { ...inBrowser, busySeconds: 75 }],
  ['a phone', { ...onPhone, busySeconds: 0, newPhone: () => phoneFrom('myket') }],
])('thirty days of a student who declines everything in two tabs of %s', async (_, student) => {
  const { kinds, leastDays, busySeconds } = student;
  const shown: { kind: string; at: number }[] = [];
  for (let visit = 0; visit < 60; visit++) {
    // The date drops its fraction, which makes two visits a day. Visit 3 gives day 2.5, so 2
    // March, at 20:21, and visit 59 falls on 30 March. The changing minutes keep the visits from
    // being exactly a day apart.
    vi.setSystemTime(new Date(2026, 2, 1 + visit / 2, visit % 2 ? 20 : 9, (visit * 7) % 60));
    const run = open('newPhone' in student ? student.newPhone() : undefined);
    const secondTab = openSecondTab();
    // The offer is set on a phone as well, where `install` is missing from the expected kinds:
    // there it must not come up in spite of it.
    installOffer.set({} as never);
    await run.goTo('/home');
    const modals = TestBed.inject(ModalCounter);

    for (let second = 0; second < 90; second++) {
      // Every now and then the student has a dialog open, or reads a toast.
      if (second % 20 === 0) modals.enter();
      // A dialog is open from second 0 to 6, 20 to 26 and so on. The last one, opened at 80, is
      // left at 87, so each visit ends with the counter balanced.
      if (second % 20 === 7) modals.leave();
      run.toast.set(second % 20 === 10 ? {} : null);
      run.timerActive.set(second < busySeconds);
      if (second === 45) run.endSession();
      if (second === 50) TestBed.inject(EngagementTracker).record('task');
      // Read before the clock moves, so it describes the second in which a prompt may come up.
      // What was found earlier has been declined already.
      const isTaken = modals.open() || !!run.toast() || run.timerActive();
      await run.pass(1);
      for (const tab of [TestBed.inject(EnvironmentInjector), secondTab]) {
        const prompt = readPrompt(tab);
        if (!prompt) continue;
        expect(isTaken).toBe(false);
        shown.push({ kind: prompt[0], at: Date.now() });
        prompt[1]();
      }
    }
    // Ends the effects of this tab, so that they do not run on into the next visit.
    secondTab.destroy();
  }

  // Turns n moments into the n − 1 pauses between them: days 0, 1.5 and 4.5 give 1.5 and 3.
  const days = (times: number[]) => times.slice(1).map((time, i) => (time - times[i]!) / DAY);
  // Counts all kinds and both tabs together. With nothing shown the minimum would be Infinity and
  // pass, which the check of the kinds below rules out.
  expect(Math.min(...days(shown.map(({ at }) => at)))).toBeGreaterThanOrEqual(1);
  expect([...new Set(shown.map(({ kind }) => kind))].sort()).toEqual(kinds);
  for (const [kind, pauses] of Object.entries(leastDays)) {
    const times = shown.filter(prompt => prompt.kind === kind).map(({ at }) => at);
    // A single showing has no pause, and the line below would then check nothing.
    expect(times.length).toBeGreaterThan(1);
    days(times).forEach((pause, i) => expect(pause).toBeGreaterThanOrEqual(pauses[i]!));
  }
});

it('tells who has put the question away of a refused push service at the next quiet moment, once', async () => {
  const { pass, timerActive } = open();
  const asked = TestBed.inject(PushPromptScheduler);
  await pass(10);
  expect(asked.panel()).toBe('ask');
  // Not awaited, as the answer takes 25 seconds that pass only further down. The panel is closed
  // before it arrives.
  void asked.accept();
  asked.close();
  // The refusal comes in during this minute, and has to wait because the timer is running.
  timerActive.set(true);
  await pass(60);
  expect(asked.panel()).toBeNull();
  timerActive.set(false);
  await pass(3);
  expect(asked.panel()).toBe('failed');
  asked.close();
  await pass(60);
  expect(asked.panel()).toBeNull();
});

it('lets what waits come up beside a strip that nobody closes', async () => {
  const { pass } = open();
  const asked = TestBed.inject(PushPromptScheduler);
  await pass(10);
  asked.notNow(); // and a strip says where to find it
  const show = vi.fn();
  // The hint is still up when this asks for its turn, and must not hold it back.
  TestBed.inject(PromptGate).whenFree(show);
  await pass(2);
  expect(asked.nudge()).toBe('hint');
  expect(show).toHaveBeenCalledOnce();
});

it('tells the next student nothing of it', async () => {
  const { pass, isAuthenticated } = open();
  const asked = TestBed.inject(PushPromptScheduler);
  await pass(10);
  void asked.accept();
  asked.close();
  isAuthenticated.set(false);
  TestBed.inject(CurrentSession).replace();
  // Only 5 of the 25 seconds are over when the next student signs in, so the refusal arrives
  // during that student's minute.
  await pass(5);
  isAuthenticated.set(true);
  await pass(60);
  expect(asked.panel()).toBeNull();
});

it('asks after an event with a reminder in its own words, as soon as its form is closed', async () => {
  const { pass } = open();
  const form = document.createElement('input');
  shell.append(form);
  form.dispatchEvent(new Event('input', { bubbles: true }));
  // Ten seconds bring up the question in the other tests. Here the form that is still open holds
  // it back.
  await pass(10);
  const asked = TestBed.inject(PushPromptScheduler);
  expect(asked.panel()).toBeNull();
  // Typing again just before the form goes shows that its closing frees the way, and not the time
  // since the last key.
  form.dispatchEvent(new Event('input', { bubbles: true }));
  form.remove();
  asked.offerInContext('calendar-reminder');
  await pass(2);
  expect([asked.panel(), asked.reason()]).toEqual(['ask', 'calendar-reminder']);
});

it('no longer speaks of an event that was made long before', async () => {
  const { pass, timerActive } = open();
  const asked = TestBed.inject(PushPromptScheduler);
  asked.offerInContext('calendar-reminder');
  timerActive.set(true);
  // After an hour the calendar's reason has lapsed, and the ordinary question with `welcome` comes
  // up in its place.
  await pass(3600);
  timerActive.set(false);
  await pass(2);
  expect([asked.panel(), asked.reason()]).toEqual(['ask', 'welcome']);
});
