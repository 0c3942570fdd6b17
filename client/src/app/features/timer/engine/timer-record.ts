import type { TimerRun } from '#contract/rules/day-pieces';
import { runsWithin } from '#contract/rules/timer-runs';
import { randomId } from '#app/core/api/new-id';
import { type ActivityFields, withoutDetails } from '#app/features/study/activity-record';
import type { FinishedBlock } from './finished-block';
import type { PomodoroPhase } from './phases';

/** What stands on the device, so that a timer outlives its page. Instants are in epoch milliseconds. */
export interface TimerSnapshot {
  savedAt: number;
  workMins: number;
  shortMins: number;
  longMins: number;
  phase: PomodoroPhase;
  session: number;
  secondsLeft: number;
  pomRunning: boolean;
  pomSubject: string;
  completed: number;
  pomDeadline: number | null;
  workStartedAt: number | null;
  workAccumMs: number;
  workSegmentStart: number | null;
  workRuns: TimerRun[];
  liveRunning: boolean;
  liveSubject: string;
  liveStartedAt: number | null;
  liveAccumMs: number;
  liveSegmentStart: number | null;
  liveRuns: TimerRun[];
  /** With `morePending` all finished blocks that wait, also those that were put aside. */
  pending: PendingBlock | null;
  /** Blocks that ended after the first. */
  morePending: PendingBlock[];
  /** Ids of what the server may have though it isn't wanted any more. */
  unwanted: string[];
  /** Grows with every change but not with the passing of time: the higher one holds among several tabs. */
  revision: number;
  /** The id of the student. */
  owner: string | null;
}

/** Older versions of the app, which may be open in another tab, know its times by `pieces` and `endedAt`. */
export interface PendingBlock extends FinishedBlock {
  pieces: { start: number; end: number; minutes: number }[];
  endedAt: number;
}

/** A stored record whose fields may be missing or of any type. */
export type StoredRecord = Partial<Record<keyof TimerSnapshot | 'pendingBlock', unknown>>;

export function parseRecord(text: string | null): StoredRecord | null {
  try {
    const value: unknown = JSON.parse(text ?? '');
    return isObject(value) && isNumber(value['savedAt']) ? value : null;
  } catch {
    return null;
  }
}

export const isNumber = (value: unknown): value is number => Number.isFinite(value);

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function readRuns(value: unknown): TimerRun[] {
  return list(value).flatMap(({ start, end }) =>
    isNumber(start) && isNumber(end) && start < end ? [{ start, end }] : [],
  );
}

export function storedBlock(block: FinishedBlock): PendingBlock {
  const { start, end, minutes } = block;
  return { ...block, pieces: [{ start, end, minutes }], endedAt: end };
}

/** `isOld`: some blocks had no id yet. */
export function readWaiting({ pending, morePending, pendingBlock, unwanted }: StoredRecord) {
  const first = readBlock(pending);
  const oldest = isObject(pendingBlock) ? { ...pendingBlock, pieces: [pendingBlock] } : null;
  const blocks = [...(first.length ? first : readBlock(oldest)), ...list(morePending).flatMap(readBlock)];
  return {
    blocks: blocks.map((block): FinishedBlock => ({ ...block, id: block.id || randomId() })),
    unwanted: Array.isArray(unwanted) ? unwanted.filter(id => typeof id === 'string') : [],
    isOld: blocks.some(({ id }) => !id),
  };
}

/** An older version has cut it at midnight. What was told of it goes with the first piece. */
function readBlock(value: unknown): FinishedBlock[] {
  if (!isObject(value)) return [];
  const { id, mode, subject, isAside, isTried, aheadMs, isServerTime } = value;
  const told = isObject(value['told']) ? (value['told'] as unknown as ActivityFields) : null;
  if (mode !== 'focus' && mode !== 'live') return [];
  const runs = readRuns(value['runs']);
  const pieces = list(value['pieces']);
  return pieces.flatMap(({ start, end, minutes }, i) => {
    if (!isNumber(start) || !isNumber(end) || start >= end || !isMinutes(minutes)) return [];
    const ahead = isServerTime === true ? 0 : aheadMs;
    return {
      id: pieces.length === 1 && typeof id === 'string' ? id : '',
      mode,
      subject: typeof subject === 'string' ? subject : '',
      minutes,
      start,
      end,
      runs: runsWithin(runs, { start, end }),
      ...(isNumber(ahead) && { aheadMs: ahead }),
      ...(told && { told: i ? withoutDetails(told) : told }),
      ...(isAside === true && { isAside }),
      ...((isTried === true || isServerTime === true) && { isTried: true }),
    };
  });
}

const isMinutes = (value: unknown): value is number =>
  isNumber(value) && Number.isInteger(value) && value >= 1;

function list(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isObject) : [];
}
