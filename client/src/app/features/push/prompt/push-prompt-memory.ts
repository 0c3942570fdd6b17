/*
 * Keeps the answers about push prompts as numbers in device storage, one key for each field of the
 * state, so that the pauses outlast a reload.
 */
import { storage } from '#app/core/storage';
import type { PushPromptState } from './push-rules';

/** The prefix of all storage keys about push messages. */
export const pushKeys = 'ketavo_push_';
const keys = {
  snoozedUntil: 'ketavo_push_snoozed_until',
  notNowCount: 'ketavo_push_not_now',
  nudgeSnoozedUntil: 'ketavo_push_nudge_snoozed_until',
  nudgeClosedCount: 'ketavo_push_nudge_closed',
} satisfies Record<keyof PushPromptState, string>;

export function readPushPromptState(): PushPromptState {
  const read = (key: string) => {
    const value = Number(storage.read(key));
    // A missing, damaged or negative entry counts as 0, which means no pause and no answer yet:
    // "abc" gives NaN and so 0, "2.7" gives 2.
    return Number.isFinite(value) && value > 0 ? Math.floor(value) : 0;
  };
  return {
    snoozedUntil: read(keys.snoozedUntil),
    notNowCount: read(keys.notNowCount),
    nudgeSnoozedUntil: read(keys.nudgeSnoozedUntil),
    nudgeClosedCount: read(keys.nudgeClosedCount),
  };
}

export function writePushPromptState(state: PushPromptState) {
  // Goes by the key table, so a new field needs only its key there.
  for (const [field, key] of Object.entries(keys)) {
    storage.write(key, String(state[field as keyof PushPromptState]));
  }
}

export const freshPushPromptState = (): PushPromptState => ({
  snoozedUntil: 0,
  notNowCount: 0,
  nudgeSnoozedUntil: 0,
  nudgeClosedCount: 0,
});
