import { DAY_MS } from '#contract/rules/tehran-day';
import type { InstallEnv } from '#app/core/install/install-platform';
import { storage } from '#app/core/storage';
import { no, type PromptDecision } from '../prompts/prompt-decision';
import { promptMinDelayMs } from '../prompts/prompt-gate';

const NEVER = Number.MAX_SAFE_INTEGER;
const MAX_DECLINED = 3;
const keys = { laterCount: 'ketavo_install_later', snoozedUntil: 'ketavo_install_snoozed_until' };
const FIRST_SEEN_KEY = 'ketavo_first_seen';

/** How often the offer was declined on this device, and until when (epoch ms) it therefore rests. */
export interface InstallPromptState {
  laterCount: number;
  snoozedUntil: number;
}

/** What has just gone well: a good moment for the offer. */
export type InstallWin = 'session' | 'goal' | 'return';

export interface InstallPromptContext {
  now: number;
  createdAt: number;
  env: InstallEnv;
  canPrompt: boolean;
  win: InstallWin | null;
  firstSeen: number | null;
  state: InstallPromptState | null;
  busyWith: string | null;
}

export function installPromptRule(context: InstallPromptContext): PromptDecision {
  const { now, env, firstSeen, state } = context;
  if (env !== 'ios-safari' && !(env === 'chromium' && context.canPrompt)) return no('not-offerable');
  if (!state || firstSeen === null) return no('no-storage');
  if (!isEarlierDay(firstSeen, now)) return no('first-day');
  if (!context.win) return no('no-win');
  if (now - context.createdAt < promptMinDelayMs) return no('too-early');
  if (!isStillOffered(state)) return no('declined');
  if (state.snoozedUntil > now) return no('snoozed');
  return context.busyWith ? no('busy') : { ok: true };
}

export const isStillOffered = (state: InstallPromptState | null) =>
  state !== null && state.laterCount < MAX_DECLINED;

export function isEarlierDay(time: number, than: number): boolean {
  return new Date(time).setHours(0, 0, 0, 0) < new Date(than).setHours(0, 0, 0, 0);
}

export function declined({ laterCount }: InstallPromptState, now: number): InstallPromptState {
  const times = laterCount + 1;
  const snoozedUntil = times >= MAX_DECLINED ? NEVER : now + (times === 1 ? 7 : 30) * DAY_MS;
  return { laterCount: times, snoozedUntil };
}

/** Null where the device keeps nothing: a declined offer would come again and again. */
export function readInstallState(): InstallPromptState | null {
  const read = (key: string) => {
    const value = Number(storage.read(key));
    return Number.isFinite(value) && value > 0 ? Math.floor(value) : 0;
  };
  const isKept = storage.read(keys.laterCount) !== null || storage.write(keys.laterCount, '0');
  return isKept ? { laterCount: read(keys.laterCount), snoozedUntil: read(keys.snoozedUntil) } : null;
}

/** Gives the state back, or null when the device has not kept it. */
export function keepInstallState(state: InstallPromptState): InstallPromptState | null {
  const isKept =
    storage.write(keys.laterCount, String(state.laterCount)) &&
    storage.write(keys.snoozedUntil, String(state.snoozedUntil));
  return isKept ? state : null;
}

/** When somebody first signed in on this device (epoch ms). Null where that can't be kept. */
export function readFirstSeen(now: number): number | null {
  if (!storage.read(FIRST_SEEN_KEY)) storage.write(FIRST_SEEN_KEY, String(now));
  const time = Number(storage.read(FIRST_SEEN_KEY));
  return Number.isFinite(time) && time > 0 ? time : null;
}
