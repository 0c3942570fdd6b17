/*
 * Runs `PromptGate` on a fake clock to check order, rest, blockers and loading of prompts. The
 * gate looks for a free moment at intervals, so the tests offer something, move the clock and then
 * see what was shown. Gates made within one test share `localStorage` and the injected services,
 * but each has its own memory of what it has shown.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PromptGate, type PromptKind } from './prompt-gate';
import { startRun } from './testing/prompt-fixture';

const HOUR = 3_600_000;
const NOW = 1_800_000_000_000;
const kinds: PromptKind[] = ['install', 'push', 'widget', 'rating'];
const allowed = (gate: PromptGate, now = NOW) => kinds.filter(kind => gate.canShow(kind, now));
/**
 * Built by hand instead of injected, so that each call gives a new gate, like a new run of the
 * page or another tab.
 */
const newGate = () => TestBed.runInInjectionContext(() => new PromptGate());

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: NOW });
});
afterEach(() => void vi.useRealTimers());

/** Lets every kind that is named ask when it may, and tells which one did. */
function offerAll(gate: PromptGate, due: PromptKind[]) {
  const shown: PromptKind[] = [];
  // The outer function says that the prompt is due, the inner one shows it.
  for (const kind of due) gate.offer(kind, () => () => shown.push(kind));
  return shown;
}

test('of all that is due only the first in order comes, as soon as the screen is free', () => {
  const gate = newGate();
  let isTaken = true;
  gate.addBlocker(() => isTaken);
  // 'install' is first in order but has no reason to come, so the turn passes to 'push'.
  gate.offer('install', () => null);
  const shown = offerAll(gate, ['rating', 'widget', 'push']);
  vi.advanceTimersByTime(10 * HOUR);
  expect(shown).toEqual([]);
  isTaken = false;
  vi.advanceTimersByTime(10 * HOUR);
  expect(shown).toEqual(['push']);
});

test('nothing comes up over a timer that has run since before the page was loaded', () => {
  const { timerActive } = startRun();
  timerActive.set(true);
  const show = vi.fn();
  // The gate tries at once when the first callback is added, so the timer must already be active
  // here.
  newGate().whenFree(show);
  vi.advanceTimersByTime(HOUR);
  expect(show).not.toHaveBeenCalled();
  timerActive.set(false);
  vi.advanceTimersByTime(1000);
  expect(show).toHaveBeenCalledOnce();
});

test('one prompt in a run of the page, and none for a day in the next ones and in other tabs', () => {
  const [gate, otherTab] = [newGate(), newGate()];
  gate.markShown('widget', NOW);
  // This gate remembers its own prompt, so it stays shut even after the day is over.
  expect(allowed(gate, NOW + 25 * HOUR)).toEqual([]);
  for (const next of [otherTab, newGate()]) {
    expect(allowed(next, NOW + 23 * HOUR)).toEqual([]);
    // The rest ends at exactly 24 hours, not a moment after.
    expect(allowed(next, NOW + 24 * HOUR)).toEqual(kinds);
  }
});

test('a sign-out keeps the rest, clearing it does not', () => {
  const gate = newGate();
  gate.markShown('push', NOW);
  // Forgets what was shown in this run, but neither the end of the rest nor the stored time.
  gate.reset();
  expect(allowed(gate, NOW + HOUR)).toEqual([]);
  gate.clearRest();
  expect(allowed(gate, NOW + HOUR)).toEqual(kinds);
});

test('nothing comes up before its code is here, and what is lost for good holds back nobody', async () => {
  const gate = newGate();
  let arrive = () => {};
  // The first look starts this load and waits; once it has failed, later looks go on to the next
  // kind.
  gate.needs('install', async () => Promise.reject(new Error('lost')));
  // Still pending, so 'push' keeps its place and 'rating' may not overtake it.
  gate.needs('push', () => new Promise<void>(done => (arrive = done)));
  const shown = offerAll(gate, ['install', 'push', 'rating']);
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(shown).toEqual([]);
  arrive();
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(shown).toEqual(['push']);
});

test('what has its own time waits for the first free moment, and comes before the prompts, one at a time', () => {
  const gate = newGate();
  let isTaken = true;
  gate.addBlocker(() => isTaken);
  const shown: string[] = offerAll(gate, ['push']);
  const show = (name: string) => () => {
    shown.push(name);
    // What is shown takes the screen, so the next one has to wait until the loop frees it.
    isTaken = true;
  };
  gate.whenFree(show('update'));
  // The second pair of brackets calls the returned function, which withdraws the callback at once.
  gate.whenFree(show('withdrawn'))();
  gate.whenFree(show('result'));
  vi.advanceTimersByTime(60_000);
  expect(shown).toEqual([]);
  for (const all of [['update'], ['update', 'result'], ['update', 'result', 'push']]) {
    isTaken = false;
    vi.advanceTimersByTime(60_000);
    expect(shown).toEqual(all);
  }
});
