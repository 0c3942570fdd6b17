import type { TimerRun } from '#contract/rules/day-pieces';
import { earlierBy } from './finished-block';

/** When one timer ran since it was started. Pauses are in none of its runs. */
export class StudyRun {
  startedAt?: number;
  /** The start of the stretch that is running now. */
  segmentStart?: number;
  accumMs = 0;
  runs: TimerRun[] = [];

  open(now: number) {
    this.startedAt ??= now - this.accumMs;
    this.segmentStart = now;
  }

  close(end: number) {
    const start = this.segmentStart;
    delete this.segmentStart;
    if (start === undefined || end <= start) return;
    this.accumMs += end - start;
    this.runs.push({ start, end });
  }

  elapsedMs(now: number): number {
    return this.accumMs + Math.max(0, now - (this.segmentStart ?? now));
  }

  /** No later than what ran since allows, even where the clock was changed a little. */
  beganAt(end: number): number {
    return Math.min(this.startedAt ?? end, end - this.accumMs);
  }

  /** The clock was set back by so much: what ran keeps its length and its distance from now. */
  moveBack(ms: number) {
    if (this.startedAt !== undefined) this.startedAt -= ms;
    if (this.segmentStart !== undefined) this.segmentStart -= ms;
    this.runs = this.runs.map(earlierBy(ms));
  }

  clear() {
    delete this.startedAt;
    delete this.segmentStart;
    this.accumMs = 0;
    this.runs = [];
  }
}
