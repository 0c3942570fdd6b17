/*
 * Pins down how the pauses grow with each refusal and which reason each rule gives when it holds
 * back. The cases change one field of a context in which both rules say yes, so each result comes
 * from that field alone.
 */
import { expect, test } from 'vitest';
import { freshPushPromptState } from './push-prompt-memory';
import { pushAskRule, pushNotNowStep, pushNudgeCloseStep, pushNudgeRule } from './push-rules';

const DAY = 86_400_000;
const NOW = 1_800_000_000_000;
const free = {
  now: NOW,
  quietSince: NOW - 4000,
  askedThisRun: false,
  nudgedThisRun: false,
  state: freshPushPromptState(),
  permission: 'prompt',
  subscribed: false,
  needsHomeScreen: false,
  busyWith: null,
} as const;

test('asks less and less often', () => {
  let state = freshPushPromptState();
  const days = Array.from({ length: 5 }, () => {
    state = pushNotNowStep(state, NOW);
    // The time stands still, so each pair is the length of the new pauses in days: dialog first,
    // nudge second.
    return [(state.snoozedUntil - NOW) / DAY, (state.nudgeSnoozedUntil - NOW) / DAY];
  });
  expect(days).toEqual([
    [1, 0],
    [3, 2],
    [7, 4],
    [30, 7],
    [30, 7],
  ]);
  // A nudge other than "ask" pauses for 7 days from the first closing on.
  expect(pushNudgeCloseStep(freshPushPromptState(), NOW, 'blocked').nudgeSnoozedUntil).toBe(NOW + 7 * DAY);
});

test.each([
  [{}, undefined, 'ask'],
  [{ quietSince: NOW - 3999 }, 'too-early', 'too-early'],
  [{ permission: 'denied' }, 'not-askable', 'blocked'],
  [{ needsHomeScreen: true }, 'not-askable', 'ios'],
  [{ permission: 'unsupported' }, 'not-askable', 'not-askable'],
  [{ busyWith: 'timer' }, 'busy', 'busy'],
  [{ askedThisRun: true }, 'already-asked', 'ask'],
] as const)('with %o', (change, ask, nudge) => {
  const context = { ...free, ...change };
  const asked = pushAskRule(context);
  expect(asked.ok ? undefined : asked.why).toBe(ask);
  const nudged = pushNudgeRule(context);
  expect(nudged.ok ? nudged.kind : nudged.why).toBe(nudge);
});
