import { computed, signal } from '@angular/core';
import type { ActivityPiece, TimerRun } from '#contract/rules/day-pieces';
import type { FinishedBlock } from './finished-block';
import { cutAround } from './studied-stretches';

/** How long finished study can be logged, and how old a timer may be that goes on after a restart. */
export const KEPT_MS = 12 * 3_600_000;

/**
 * Finished blocks that wait to be logged, oldest first. Those with the subject of the first are offered together;
 * the others have their turn when these are logged or dropped, so that each keeps its subject.
 */
export class WaitingBlocks {
  private readonly subject = signal('');
  readonly all = signal<FinishedBlock[]>([]);
  readonly offered = computed(() => joined(this.all().filter(block => block.subject === this.subject())));
  readonly pieces = computed(() => this.offered()?.pieces ?? []);
  /** What is offered, until somebody has taken it up. */
  readonly untaken = signal<FinishedBlock | null>(null);
  readonly hasExpired = signal(false);

  add(block: FinishedBlock) {
    this.all.update(blocks => [...blocks, block]);
    if (!this.offered()) this.offerNext();
  }

  settle(piece: ActivityPiece) {
    this.all.update(blocks =>
      blocks
        .map(block =>
          withPieces(
            block,
            block.pieces.filter(other => !isSamePiece(piece, other)),
          ),
        )
        .filter(block => block.pieces.length > 0),
    );
    if (!this.offered()) this.offerNext();
  }

  /** Leaves out the pauses of a piece in which other study is logged. Returns whether that makes any of it free. */
  cutAround(piece: ActivityPiece, others: readonly TimerRun[]): boolean {
    let isCut = false;
    const cut = (own: ActivityPiece, runs: TimerRun[]) => {
      const parts = isSamePiece(piece, own) ? cutAround(own, runs, others) : null;
      isCut ||= parts !== null;
      return parts ?? [own];
    };
    this.all.update(blocks =>
      blocks.map(block => ({ ...block, pieces: block.pieces.flatMap(own => cut(own, block.runs)) })),
    );
    return isCut;
  }

  /** Forgets what is offered. */
  drop() {
    this.all.update(blocks => blocks.filter(block => block.subject !== this.subject()));
    this.offerNext();
  }

  /** Returns whether anything waited for too long. Nothing of another subject is offered in its place yet. */
  dropExpired(now: number): boolean {
    const fresh = this.all().filter(block => now - block.end.getTime() <= KEPT_MS);
    const expired = fresh.length < this.all().length;
    if (expired) {
      this.all.set(fresh);
      this.hasExpired.set(true);
    }
    return expired;
  }

  offerNext() {
    this.subject.set(this.all()[0]?.subject ?? '');
  }

  /** Offers what comes to the offered pieces by a change. */
  offerNew(change: () => void) {
    const before = this.pieces();
    change();
    const isNew = this.pieces().some(piece => !before.some(other => isSamePiece(piece, other)));
    if (isNew || this.untaken()) this.untaken.set(this.offered());
  }
}

function isSamePiece(a: ActivityPiece, b: ActivityPiece): boolean {
  return a.start.getTime() === b.start.getTime() && a.end.getTime() === b.end.getTime();
}

function withPieces(block: FinishedBlock, pieces: ActivityPiece[]): FinishedBlock {
  return { ...block, pieces, minutes: pieces.reduce((minutes, piece) => minutes + piece.minutes, 0) };
}

function joined(blocks: FinishedBlock[]): FinishedBlock | null {
  const [first, last] = [blocks[0], blocks.at(-1)];
  if (!first || !last) return null;
  const pieces = blocks.flatMap(block => block.pieces);
  return withPieces({ ...last, start: first.start }, pieces);
}
