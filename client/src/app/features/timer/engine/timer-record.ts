import type { TimerRun } from '#contract/rules/day-pieces';
import type { ActivityFields } from '#app/features/study/activity-record';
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
  workTaken: TimerRun[];
  liveTaken: TimerRun[];
  /** Grows with every change but not with the passing of time: the higher one holds among several tabs. */
  revision: number;
  /** The id of the student. */
  owner: string | null;
}

export interface PendingBlock extends Omit<FinishedBlock, 'start' | 'end' | 'minutes' | 'pieces'> {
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

export function readPending({ pending, morePending, pendingBlock }: StoredRecord): PendingBlock[] {
  const first =
    readBlock(pending) ??
    (isObject(pendingBlock) ? readBlock({ ...pendingBlock, pieces: [pendingBlock] }) : null);
  return [first, ...list(morePending).map(readBlock)].filter(block => block !== null);
}

function readBlock(value: unknown): PendingBlock | null {
  if (!isObject(value) || !Array.isArray(value['pieces'])) return null;
  const { mode, subject, endedAt, told, isAside, isServerTime } = value;
  const pieces = list(value['pieces']).flatMap(({ start, end, minutes }) =>
    isNumber(start) && isNumber(end) && start < end && isMinutesOfDay(minutes)
      ? [{ start, end, minutes }]
      : [],
  );
  const last = pieces.at(-1);
  if (!last || (mode !== 'focus' && mode !== 'live')) return null;
  return {
    mode,
    subject: typeof subject === 'string' ? subject : '',
    pieces,
    endedAt: isNumber(endedAt) ? endedAt : last.end,
    runs: readRuns(value['runs']),
    ...(isObject(told) && { told: told as unknown as ActivityFields, isAside: isAside === true }),
    isServerTime: isServerTime === true,
  };
}

const isMinutesOfDay = (value: unknown): value is number =>
  isNumber(value) && Number.isInteger(value) && value >= 1 && value <= 1440;

function list(value: unknown): Record<string, unknown>[] {
  return Array.isArray(value) ? value.filter(isObject) : [];
}
