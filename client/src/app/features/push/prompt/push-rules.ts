/*
 * Holds the pure rules for asking about push: two decide from a context whether the dialog or the
 * nudge may show, two work out the state after a refusal. They read no clock and no storage; the
 * caller passes the time and saves the new state.
 */
import { DAY_MS } from '#contract/rules/tehran-day';
import { no, type PromptDecision } from '#app/features/prompts/prompt-decision';
import { promptMinDelayMs } from '#app/features/prompts/prompt-gate';
import type { PushPermission } from '../push-device';

const notNowDays = [1, 3, 7, 30];
const closedDays = [0, 2, 4, 7];
/**
 * Past the end of the list the last pause repeats: with notNowDays, count 1 gives 3 days and count
 * 9 gives 30.
 */
const stepOf = (days: number[], count: number) => days[Math.min(count, days.length - 1)]! * DAY_MS;

/** What the student has answered so far, kept on the device. */
export interface PushPromptState {
  snoozedUntil: number;
  notNowCount: number;
  nudgeSnoozedUntil: number;
  nudgeClosedCount: number;
}

export type PushNudgeKind = 'ask' | 'blocked' | 'ios' | 'hint';

export interface PushPromptContext {
  now: number;
  quietSince: number;
  askedThisRun: boolean;
  nudgedThisRun: boolean;
  state: PushPromptState;
  permission: PushPermission;
  subscribed: boolean;
  needsHomeScreen: boolean;
  busyWith: string | null;
}

export function pushAskRule(context: PushPromptContext): PromptDecision {
  const { now, quietSince, state, permission, subscribed, needsHomeScreen } = context;
  // The order of the checks decides which reason is reported, and "busy" comes last, so it means
  // that nothing else stands in the way.
  if (subscribed || needsHomeScreen || permission !== 'prompt') return no('not-askable');
  if (context.askedThisRun) return no('already-asked');
  if (now - quietSince < promptMinDelayMs) return no('too-early');
  // A pause that ends exactly now is over.
  if (state.snoozedUntil > now) return no('snoozed');
  return context.busyWith ? no('busy') : { ok: true };
}

export function pushNudgeRule(context: PushPromptContext): PromptDecision<{ kind: PushNudgeKind }> {
  const { now, quietSince, state, permission, subscribed, needsHomeScreen } = context;
  // Unlike the ask rule, this lets "denied" and a missing home screen through, since the nudge can
  // explain them.
  if (subscribed || permission === 'granted' || permission === 'unsupported') return no('not-askable');
  // Looks at its own flag only, so a question already asked in this run doesn't hold the nudge
  // back.
  if (context.nudgedThisRun) return no('already-shown');
  if (now - quietSince < promptMinDelayMs) return no('too-early');
  if (state.nudgeSnoozedUntil > now) return no('snoozed');
  if (context.busyWith) return no('busy');
  return { ok: true, kind: needsHomeScreen ? 'ios' : permission === 'denied' ? 'blocked' : 'ask' };
}

export function pushNudgeCloseStep(
  state: PushPromptState,
  now: number,
  kind: PushNudgeKind,
): PushPromptState {
  const { nudgeClosedCount: closed } = state;
  // The count rises for each kind, so closing a "blocked" nudge also lengthens the next "ask"
  // pause.
  const pause = kind === 'ask' ? stepOf(closedDays, closed) : 7 * DAY_MS;
  return { ...state, nudgeClosedCount: closed + 1, nudgeSnoozedUntil: now + pause };
}

/** A declined dialog counts as a closed nudge, too. */
export function pushNotNowStep(state: PushPromptState, now: number): PushPromptState {
  const { notNowCount } = state;
  return {
    ...pushNudgeCloseStep(state, now, 'ask'),
    notNowCount: notNowCount + 1,
    snoozedUntil: now + stepOf(notNowDays, notNowCount),
  };
}
