import { computed, signal } from '@angular/core';
import { lengthOf, runsWithin } from '#contract/rules/timer-runs';
import { randomId } from '#app/core/api/new-id';
import { type ActivityFields, withoutDetails } from '#app/features/study/activity-record';
import { creditedMinutes, earlierBy, type FinishedBlock } from './finished-block';

/** How long finished study can be logged, and how old a timer may be that goes on after a restart. */
export const KEPT_MS = 12 * 3_600_000;

/**
 * Finished blocks that wait until the server has them, oldest first. The student is asked about those with the subject
 * of the first together, and what is told of them goes with the first.
 */
export class WaitingBlocks {
  readonly all = signal<FinishedBlock[]>([]);
  /** Ids of what is no longer wanted as it was sent. The server may have it. */
  readonly unwanted = signal<string[]>([]);
  /** What the student wants saved, while the form shows what becomes of it. */
  private readonly shown = signal<string[]>([]);
  readonly hasExpired = signal(false);

  readonly aside = computed(() =>
    this.all().filter(({ id, isAside }) => isAside && !this.shown().includes(id)),
  );
  /** What the form is about. */
  readonly pending = computed(() => {
    const shown = this.all().filter(({ id }) => this.shown().includes(id));
    if (shown.length) return shown;
    const asked = this.all().filter(({ isAside }) => !isAside);
    return asked.filter(({ subject }) => subject === asked[0]!.subject);
  });
  /** Both timers may have measured the same time. */
  readonly pendingMinutes = computed(() => {
    const runs = this.pending().flatMap(block => block.runs);
    const twice = lengthOf(runs) - lengthOf(runsWithin(runs, { start: -Infinity, end: Infinity }));
    return this.pending().reduce((sum, { minutes }) => sum + minutes, 0) - creditedMinutes(twice);
  });

  add(block: FinishedBlock) {
    this.all.update(all => [...all, block]);
  }

  /** The server has it. */
  settle(id: string) {
    this.all.update(all => all.filter(block => block.id !== id));
  }

  /** The server doesn't have it any more. */
  forgetUnwanted(id: string) {
    this.unwanted.update(ids => ids.filter(other => other !== id));
  }

  tell(told: ActivityFields) {
    const pending = this.pending();
    if (!pending[0] || JSON.stringify(pending[0].told) === JSON.stringify(told)) return;
    this.change(pending, (block, i) => ({ ...block, ...(i === 0 && { told }), isAside: false }));
  }

  /** What is pending is to be saved. What was told anew since it was sent takes the place of that. */
  submit(told: ActivityFields) {
    this.tell(told);
    const pending = this.pending();
    const later = withoutDetails(told);
    this.takeBack(pending.filter(({ isAside }) => !isAside));
    const ids = pending.map(({ id, isTried, isAside }) => (isTried && !isAside ? randomId() : id));
    this.change(pending, (block, i) => ({
      ...block,
      id: ids[i]!,
      told: i ? later : told,
      isAside: true,
      isTried: true,
    }));
    this.show(ids);
  }

  /** The form shows these, or nothing more of what is to be saved. */
  show(ids: string[]) {
    this.shown.set(ids);
  }

  /** The student doesn't want these. What was told of them is about the rest of what is pending, too. */
  drop(dropped: readonly FinishedBlock[]) {
    const rest = this.pending().filter(block => !dropped.includes(block));
    this.takeBack(dropped);
    this.all.update(all => all.filter(block => !dropped.includes(block)));
    if (rest.length && dropped[0]?.told) this.tell(dropped[0].told);
  }

  /** The clock was set back. */
  moveBack(ms: number) {
    this.all.update(all =>
      all.map(({ aheadMs, ...block }) => ({
        ...earlierBy(ms)(block),
        runs: block.runs.map(earlierBy(ms)),
        ...(aheadMs !== undefined && { aheadMs: aheadMs - ms }),
      })),
    );
  }

  /** By how much the clock is ahead of the server's, for what was measured before that was known. */
  setAhead(aheadMs: number) {
    const isUnknown = (block: FinishedBlock) => block.aheadMs === undefined;
    this.change(this.all().filter(isUnknown), block => ({ ...block, aheadMs }));
  }

  /** Returns whether anything waited for too long. What the student has told of is kept. */
  dropExpired(now: number): boolean {
    const fresh = this.all().filter(({ told, end }) => told || now - end <= KEPT_MS);
    const isExpired = fresh.length < this.all().length;
    if (isExpired) {
      this.all.set(fresh);
      this.hasExpired.set(true);
    }
    return isExpired;
  }

  private takeBack(blocks: readonly FinishedBlock[]) {
    const tried = blocks.filter(({ isTried }) => isTried).map(({ id }) => id);
    if (tried.length) this.unwanted.update(ids => [...ids, ...tried]);
  }

  private change(
    blocks: readonly FinishedBlock[],
    change: (block: FinishedBlock, i: number) => FinishedBlock,
  ) {
    if (!blocks.length) return;
    this.all.update(all =>
      all.map(block => (blocks.includes(block) ? change(block, blocks.indexOf(block)) : block)),
    );
  }
}
