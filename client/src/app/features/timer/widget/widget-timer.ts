import { atMost, wholeOr } from './whole-numbers';

/** What the focus timer is doing, as the home-screen widget sees it. Instants are in epoch milliseconds. */
export interface WidgetTimerState {
  mode: 'focus' | 'live' | 'none';
  kind?: 'running' | 'paused' | 'break' | 'breakPaused';
  startedAt?: number;
  endsAt?: number;
  frozenSeconds?: number;
}

/** Counted on by the widget itself from these instants, so that nothing needs to be sent while a timer runs. */
export interface WidgetTimer {
  /** 0 none, 1 pomodoro, 2 stopwatch. */
  timerMode: number;
  /** 0 none, 1 running, 2 paused, 3 break running, 4 break paused. */
  timerPhase: number;
  timerStartedAt: number;
  timerFrozenSeconds: number;
  timerEndsAt: number;
  timerUpdatedAt: number;
}

const MAX_FROZEN_SECONDS = 43_260;
const PHASES = { running: 1, paused: 2, break: 3, breakPaused: 4 };

export function buildWidgetTimer(state: WidgetTimerState, now: number): WidgetTimer {
  const { mode, kind = 'running' } = state;
  const timerUpdatedAt = Math.floor(now);
  const startedAt = wholeOr(0, state.startedAt);
  const endsAt = Math.max(0, wholeOr(0, state.endsAt));
  const isSound =
    mode !== 'none' &&
    (mode === 'focus' || kind === 'running' || kind === 'paused') &&
    (kind !== 'running' || (startedAt > 0 && startedAt <= timerUpdatedAt)) &&
    (kind !== 'break' || endsAt > 0);
  const isCounting = kind === 'running' || kind === 'break';
  return {
    timerMode: isSound ? (mode === 'live' ? 2 : 1) : 0,
    timerPhase: isSound ? PHASES[kind] : 0,
    timerStartedAt: isSound && kind === 'running' ? startedAt : 0,
    timerFrozenSeconds:
      isSound && !isCounting ? atMost(MAX_FROZEN_SECONDS, wholeOr(0, state.frozenSeconds)) : 0,
    timerEndsAt: isSound && isCounting && mode === 'focus' ? endsAt : 0,
    timerUpdatedAt,
  };
}

/** Instants reckoned from whole seconds move a little from one reading to the next. */
export function isSameTimer(before: WidgetTimer | undefined, after: WidgetTimer): boolean {
  return (
    before?.timerMode === after.timerMode &&
    before.timerPhase === after.timerPhase &&
    before.timerFrozenSeconds === after.timerFrozenSeconds &&
    Math.abs(before.timerStartedAt - after.timerStartedAt) < 1500 &&
    Math.abs(before.timerEndsAt - after.timerEndsAt) < 1500
  );
}
