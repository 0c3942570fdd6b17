import type { ActivityTimerService } from '../engine/activity-timer-service';
import type { WidgetTimerState } from './widget-timer';

type Timer = Pick<
  ActivityTimerService,
  'pomRunning' | 'pomPhase' | 'pomPhaseTotal' | 'pomSecondsLeft' | 'liveRunning' | 'liveElapsed'
>;

/** What the widget should tell of the timers. A running pomodoro comes before the stopwatch, a paused one after it. */
export function readTimer(timer: Timer, now: number): WidgetTimerState {
  const left = timer.pomSecondsLeft();
  const worked = Math.max(0, timer.pomPhaseTotal() - left);
  const isWork = timer.pomPhase() === 'work';
  const elapsed = timer.liveElapsed();
  if (timer.pomRunning()) {
    const endsAt = now + left * 1000;
    return isWork
      ? { mode: 'focus', kind: 'running', startedAt: now - worked * 1000, endsAt }
      : { mode: 'focus', kind: 'break', endsAt };
  }
  if (timer.liveRunning()) return { mode: 'live', kind: 'running', startedAt: now - elapsed * 1000 };
  if (elapsed > 0) return { mode: 'live', kind: 'paused', frozenSeconds: elapsed };
  if (!isPausedMidway(timer)) return { mode: 'none' };
  return isWork
    ? { mode: 'focus', kind: 'paused', frozenSeconds: worked }
    : { mode: 'focus', kind: 'breakPaused', frozenSeconds: left };
}

/** Changes when the widget has something new to tell, but not while a timer merely counts. */
export function timerSignature(timer: Timer): string {
  return [
    timer.pomRunning(),
    timer.liveRunning(),
    timer.pomPhase(),
    isPausedMidway(timer),
    !timer.liveRunning() && timer.liveElapsed() > 0,
  ].join();
}

const isPausedMidway = (timer: Timer) =>
  !timer.pomRunning() && timer.pomSecondsLeft() > 0 && timer.pomSecondsLeft() < timer.pomPhaseTotal();
