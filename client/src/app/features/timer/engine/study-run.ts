import type { TimerRun } from '#contract/rules/day-pieces';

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

  clear() {
    delete this.startedAt;
    delete this.segmentStart;
    this.accumMs = 0;
    this.runs = [];
  }
}
