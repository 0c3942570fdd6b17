/*
 * Plays whole runs of the app with fake timers and a fake phone, and watches when the rating
 * prompt opens and what it does next. Most tests call start, which primes the usage counts, waits
 * for the store to be known and goes to a page where the prompt is allowed. Recording an activity
 * then supplies the good moment, and pass moves the clock on. What one run leaves in localStorage
 * is there for the next within a test, and beforeEach clears it between tests.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { EngagementTracker } from '../engagement/engagement-tracker';
import { phoneFrom, startRun } from '../prompts/testing/prompt-fixture';
import { StorePageService } from '../store/store-page-service';
import { DebugPrimeService } from './debug-prime-service';
import { ratingUsageLine } from './rating-rules';
import { StoreRatingPromptService } from './store-rating-prompt-service';

const DAY = 24 * 3_600_000;

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: new Date(2026, 2, 7, 12) });
});
afterEach(() => void vi.useRealTimers());

/** On the next day of a student who is one activity short of being asked. */
async function start(phone = phoneFrom('myket'), { isPrimed = true } = {}) {
  const run = startRun({ phone });
  const rating = TestBed.inject(StoreRatingPromptService);
  const engagement = TestBed.inject(EngagementTracker);
  if (isPrimed) engagement.primeForTesting();
  await rating.watch();
  // The query is part of the case: the path has to match the allowed pages without it.
  await run.goTo('/home?from=start');
  return { ...run, rating, engagement, store: TestBed.inject(StorePageService) };
}

it('asks two seconds after something went well, and again a week later at the earliest, three times in all', async () => {
  const asked: boolean[] = [];
  // Days since the run before. The first prompt comes on day 0; day 6 is within the seven days of
  // rest, day 7 is past it, and day 14 brings the third. Days 21 and 51 stay silent, as maxShown
  // is 3.
  for (const days of [0, 6, 1, 7, 7, 30]) {
    vi.setSystemTime(Date.now() + days * DAY);
    const { pass, engagement, rating } = await start(undefined, { isPrimed: days === 0 });
    engagement.record('task');
    // Just short of momentDelayMs, which is 2000; the next 0.2 seconds go past it.
    await pass(1.9);
    expect(rating.open()).toBe(false);
    await pass(0.2);
    asked.push(rating.open());
    rating.later();
  }
  expect(asked).toEqual([true, false, true, true, false, false]);
});

it('waits for the end of a timer and for a quiet screen, but not for long', async () => {
  const { pass, engagement, rating, timerActive, goTo } = await start();
  // This page is not among those where the prompt may come. Then the timer holds it back, and when
  // that stops the moment is about 13 seconds old, still inside the window of 20.
  await goTo('/activity');
  engagement.record('study');
  await pass(5);
  await goTo('/home');
  timerActive.set(true);
  await pass(8);
  expect(rating.open()).toBe(false);
  timerActive.set(false);
  await pass(2);
  expect(rating.open()).toBe(true);

  // Otherwise the prompt just shown would start the week of rest, and that would keep the second
  // one away instead of the age of the moment.
  localStorage.clear();
  const next = await start();
  next.timerActive.set(true);
  next.engagement.record('study');
  // Past momentWindowMs, so the moment is too old by the time the timer stops.
  await next.pass(22);
  next.timerActive.set(false);
  await next.pass(30);
  expect(next.rating.open()).toBe(false);
});

it.each([
  ['بازار', 'cafebazaar', 'ثبت نظر: متنت کپی شد؛ در بازار بچسبان.', true],
  ['مایکت', 'myket', 'ثبت نظر: متنت کپی نشد؛ در مایکت دوباره بنویس.', false],
])(
  'takes the user to %s with the comment on the clipboard, and never asks again',
  async (_, channel, toast, copies) => {
    const writeText = vi.fn(async () => (copies ? undefined : Promise.reject(new Error('refused'))));
    // Only the clipboard is replaced; other properties are still found on the real navigator
    // through the prototype.
    vi.stubGlobal('navigator', Object.create(navigator, { clipboard: { value: { writeText } } }));
    const { rating, toasts, engagement, pass } = await start(phoneFrom(channel));
    rating.openFromSettings();
    // 2.5 is not a whole number of stars, so submit returns before doing anything.
    await rating.submit(2.5, '');
    expect(rating.open()).toBe(true);
    await rating.submit(5, `  ${'x'.repeat(600)}`);
    // The spaces are trimmed before the cut, so they take none of the 500 characters.
    expect(writeText).toHaveBeenCalledExactlyOnceWith('x'.repeat(500));
    expect([rating.open(), ...toasts]).toEqual([false, toast]);
    vi.unstubAllGlobals();

    // Far beyond the week of rest, and opening from the settings added nothing to shownCount, so
    // only the done mark can keep the prompt closed.
    vi.setSystemTime(Date.now() + 60 * DAY);
    const later = await start(phoneFrom(channel), { isPrimed: false });
    engagement.record('task');
    later.engagement.record('study');
    await pass(10);
    expect(later.rating.open()).toBe(false);
  },
);

it('opens from the settings even before the phone has named its store', async () => {
  startRun({ phone: phoneFrom('myket') });
  const rating = TestBed.inject(StoreRatingPromptService);
  // The store is still unknown, so this starts the watch and tries again after it. That
  // continuation was attached before the test's own await, so it has run by the time of the check.
  rating.openFromSettings();
  await rating.watch();
  expect(rating.open()).toBe(true);
});

it('closes when the session ends', async () => {
  const { rating } = await start();
  rating.openFromSettings();
  await TestBed.inject(SignOutHooks).run();
  expect(rating.open()).toBe(false);
});

it('stays open when the store does not', async () => {
  const closed = async () => Promise.reject(new Error('no store'));
  const { rating, store, toasts } = await start(
    phoneFrom('myket', { openReviewPage: closed, openAppPage: closed }),
  );
  rating.openFromSettings();
  await rating.submit(4, '');
  expect([rating.open(), rating.sending(), rating.error()]).toEqual([
    true,
    false,
    'صفحه‌ی مایکت باز نشد. لطفاً کمی بعد دوباره امتحان کنید.',
  ]);
  // The same failure twice: quiet leaves out the toast, and without it the user is told.
  expect(await store.openAppDetails('update', { quiet: true })).toBeNull();
  expect(toasts).toEqual([]);
  expect(await store.openAppDetails('settings')).toBeNull();
  expect(toasts).toEqual(['مارکت: مارکت باز نشد؛ دوباره امتحان کن.']);
});

it.each([['direct'], [null]])('has nothing to ask in an app that came by %s', async channel => {
  const phone = phoneFrom(channel);
  const { rating, store, engagement, pass, events } = await start(phone);
  engagement.record('task');
  rating.openFromSettings();
  await pass(10);
  expect([rating.open(), store.available(), await store.openAppDetails('settings')]).toEqual([
    false,
    false,
    null,
  ]);
  expect([await store.channel(), events]).toEqual([channel, []]);
  // The prompt and the store page both need the channel, yet the phone is asked for it once.
  expect(phone.calls.filter(([name]) => name === 'StoreRating.installChannel')).toHaveLength(1);
});

// A debug build uses the flag up whatever its text, but "other" primes nothing. A release build
// doesn't touch it.
it.each([
  [true, 'moment', null, true],
  [true, 'other', null, false],
  [false, 'moment', 'moment', false],
])('in a debug build (%s), the flag "%s" shows the prompt at once', async (debug, flag, left, isShown) => {
  localStorage.setItem('ketavo_debug_prime', flag);
  const phone = phoneFrom('myket', { isDebugBuild: async () => ({ debug }) });
  const { rating, pass } = await start(phone, { isPrimed: false });
  await TestBed.inject(DebugPrimeService).init();
  await pass(3);
  expect([localStorage.getItem('ketavo_debug_prime'), rating.open()]).toEqual([left, isShown]);
});

// 119.9 is rounded down to 119 and so stays in minutes, 150 gives two whole hours, and no use at
// all is told as one activity.
test.each([
  [150, 30, '۲ ساعت با کتاوو خواندی.'],
  [119.9, 30, '۱۱۹ دقیقه با کتاوو خواندی.'],
  [0, 0, '۱ کار با کتاوو انجام دادی.'],
])('%d minutes and %d activities are told as "%s"', (minutes, activities, line) => {
  expect(ratingUsageLine(minutes, activities)).toBe(`${line} تجربه‌ات برای ما و بقیه دانش‌آموزها مهم است.`);
});
