import { computed, signal } from '@angular/core';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import type { ActivityFields } from '#app/features/study/activity-record';
import { movedBack, type FinishedBlock } from './finished-block';

/** How long finished study can be logged, and how old a timer may be that goes on after a restart. */
export const KEPT_MS = 12 * 3_600_000;
/** Less may be the time that an answer took on a bad line. */
const MIN_WRONG_MS = 30_000;
/** The server takes what ends this much later than now. */
const REFUSED_AHEAD_MS = 60_000;

/**
 * Finished blocks that wait to be logged, oldest first. Those with the subject of the first are pending together;
 * the others have their turn when these are logged or dropped, so that each keeps its subject. What the student has
 * put aside is not pending, as it is sent by itself.
 */
export class WaitingBlocks {
  private readonly group = signal('');
  readonly all = signal<FinishedBlock[]>([]);
  readonly aside = computed(() => this.all().filter(block => block.isAside));
  readonly pending = computed(() => joined(this.all().filter(block => this.isPending(block))));
  readonly pieces = computed(() => this.pending()?.pieces ?? []);
  /** What is pending, until somebody has taken it up. */
  readonly unopened = signal<FinishedBlock | null>(null);
  readonly hasExpired = signal(false);

  add(block: FinishedBlock) {
    this.set([...this.all(), block]);
  }

  /** What was told goes with the first stored piece, but for the subject and the kind of study. */
  settle(piece: ActivityPiece) {
    const blocks = this.all().map(block => {
      const pieces = block.pieces.filter(other => !isSamePiece(piece, other));
      if (pieces.length === block.pieces.length) return block;
      return { ...withPieces(block, pieces), ...(block.told && { told: withoutDetails(block.told) }) };
    });
    this.set(blocks.filter(block => block.pieces.length > 0));
  }

  /** Forgets what is pending. */
  drop() {
    this.set(this.all().filter(block => !this.isPending(block)));
  }

  /** What is pending will be sent by itself, as one block. */
  putAside(told: ActivityFields) {
    const pending = this.pending();
    if (!pending) return;
    const others = this.all().filter(block => !this.isPending(block));
    this.set([...others, { ...pending, subject: told.subjectName ?? '', told, isAside: true }].sort(byStart));
  }

  /** Makes the block with this piece pending again, and no other of those that were put aside. */
  reopen(piece: ActivityPiece) {
    const isIn = (block: FinishedBlock) => block.pieces.some(other => isSamePiece(piece, other));
    this.all.update(blocks =>
      blocks.map(block => (block.told ? { ...block, isAside: !isIn(block) } : block)),
    );
    this.group.set(TOLD);
    if (!this.pending()) this.choosePending();
    this.unopened.set(this.pending());
  }

  /** The clock was set back. */
  moveBack(ms: number) {
    this.set(this.all().map(block => (block.isServerTime ? block : movedBack(block, ms))));
  }

  /** Before anything is sent by a device whose clock is so much ahead of the server's, or behind it (below 0). */
  convertToServerTime(aheadMs: number, now: number) {
    const fresh = Math.abs(aheadMs) < MIN_WRONG_MS ? 0 : aheadMs;
    this.set(
      this.all().map(block => {
        if (!block.isServerTime) return { ...movedBack(block, fresh), isServerTime: true };
        // What is still to come was never stored: nobody knew the server's time when it was turned.
        const early = block.end.getTime() - (now - aheadMs);
        return early > REFUSED_AHEAD_MS ? movedBack(block, early) : block;
      }),
    );
  }

  /**
   * Returns whether anything waited for too long. Nothing of another subject is pending in its place yet. What only
   * waits for the server is kept.
   */
  dropExpired(now: number): boolean {
    const fresh = this.all().filter(block => block.told || now - block.end.getTime() <= KEPT_MS);
    const expired = fresh.length < this.all().length;
    if (expired) {
      this.all.set(fresh);
      this.hasExpired.set(true);
    }
    return expired;
  }

  choosePending() {
    const next = this.all().find(block => !block.isAside);
    this.group.set(next ? groupOf(next) : '');
  }

  /** Brings up what is pending when a change has added to it. */
  noticeNewPending(change: () => void) {
    const before = this.pieces();
    change();
    const isNew = this.pieces().some(piece => !before.some(other => isSamePiece(piece, other)));
    if (isNew || this.unopened()) this.unopened.set(this.pending());
  }

  private set(blocks: FinishedBlock[]) {
    this.all.set(blocks);
    if (!this.pending()) this.choosePending();
  }

  private isPending(block: FinishedBlock) {
    return !block.isAside && groupOf(block) === this.group();
  }
}

/** The group of the one block that was put aside and is pending again. */
const TOLD = 'told';
const groupOf = ({ subject, told }: FinishedBlock) => (told ? TOLD : `subject ${subject}`);

const byStart = (a: FinishedBlock, b: FinishedBlock) => a.start.getTime() - b.start.getTime();

function isSamePiece(a: ActivityPiece, b: ActivityPiece): boolean {
  return a.start.getTime() === b.start.getTime() && a.end.getTime() === b.end.getTime();
}

export const withoutDetails = ({ subjectName, activityType }: ActivityFields): ActivityFields => ({
  ...(subjectName && { subjectName }),
  activityType,
});

function withPieces(block: FinishedBlock, pieces: ActivityPiece[]): FinishedBlock {
  return { ...block, pieces, minutes: pieces.reduce((minutes, piece) => minutes + piece.minutes, 0) };
}

function joined(blocks: FinishedBlock[]): FinishedBlock | null {
  const [first, last] = [blocks[0], blocks.at(-1)];
  if (!first || !last) return null;
  const pieces = blocks.flatMap(block => block.pieces);
  return withPieces({ ...last, start: first.start, runs: blocks.flatMap(block => block.runs) }, pieces);
}
