import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { PromptGate, type PromptKind } from './prompt-gate';

const HOUR = 3_600_000;
const NOW = 1_800_000_000_000;
const kinds: PromptKind[] = ['install', 'push', 'widget', 'rating'];
const allowed = (gate: PromptGate, now = NOW) => kinds.filter(kind => gate.canShow(kind, now));
const newGate = () => TestBed.runInInjectionContext(() => new PromptGate());
beforeEach(() => localStorage.clear());

test('who is about to ask holds back only those after it, for a minute', () => {
  const gate = newGate();
  gate.queue('push', NOW);
  expect(allowed(gate)).toEqual(['install', 'push']);
  expect(allowed(gate, NOW + 60_000)).toEqual(kinds);
});

test('one prompt in a run of the page, and none for a day in the next ones', () => {
  const gate = newGate();
  gate.markShown('widget', NOW);
  expect(allowed(gate, NOW + 25 * HOUR)).toEqual([]);

  const next = newGate();
  next.restore(NOW + 23 * HOUR);
  expect(allowed(next, NOW + 23 * HOUR)).toEqual([]);
  expect(allowed(next, NOW + 24 * HOUR)).toEqual(kinds);
});

test('a sign-out keeps the rest, clearing it does not', () => {
  const gate = newGate();
  gate.markShown('push', NOW);
  gate.reset();
  expect(allowed(gate, NOW + HOUR)).toEqual([]);
  gate.clearRest();
  expect(allowed(gate, NOW + HOUR)).toEqual(kinds);
});

test('nothing comes up while the screen is taken', () => {
  const gate = newGate();
  let isTaken = true;
  const free = gate.addBlocker(() => isTaken);
  expect(allowed(gate)).toEqual([]);
  isTaken = false;
  expect(allowed(gate)).toEqual(kinds);
  isTaken = true;
  free();
  expect(allowed(gate)).toEqual(kinds);
});

test('nothing comes up before its code is here, and then only if the screen is still free', async () => {
  const gate = newGate();
  let arrive = () => {};
  gate.needs('push', () => new Promise<void>(done => (arrive = done)));
  expect(gate.canShow('push', NOW)).toBe(false);
  let isTaken = false;
  gate.addBlocker(() => isTaken);
  arrive();
  await gate.load('push');
  isTaken = true;
  expect(gate.canShow('push', NOW)).toBe(false);
  isTaken = false;
  expect(gate.canShow('push', NOW)).toBe(true);
});

test('a question with a time of its own waits for the first free moment', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const gate = newGate();
  let isTaken = true;
  gate.addBlocker(() => isTaken);
  const [asked, withdrawn] = [vi.fn(), vi.fn()];
  gate.whenFree(asked);
  gate.whenFree(withdrawn)();
  vi.advanceTimersByTime(60_000);
  expect(asked).not.toHaveBeenCalled();
  isTaken = false;
  vi.advanceTimersByTime(60_000);
  expect([asked.mock.calls.length, withdrawn.mock.calls.length]).toEqual([1, 0]);
});
