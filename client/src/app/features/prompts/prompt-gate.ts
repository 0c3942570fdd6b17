import { inject, Injectable } from '@angular/core';
import { DAY_MS } from '#contract/rules/tehran-day';
import { storage } from '#app/core/storage';
import { ModalCounter } from '#app/shared/modals/modal-counter';

/** The first goes first. */
const order = ['install', 'push', 'widget', 'rating'] as const;
export type PromptKind = (typeof order)[number];

export interface PromptGateState {
  /** What has been shown in this run of the page. */
  shown: PromptKind | null;
  /** Who is about to show something, and until when that counts (epoch ms). */
  queued: Partial<Record<PromptKind, number>>;
  restUntil: number;
}

const KEY = 'ketavo_prompt_last_shown';
const REST = DAY_MS;
const HOLD = 60_000;
/** How long every automatic prompt leaves the student alone at first. */
export const promptMinDelayMs = 4000;

/** Lets at most one prompt through that nobody asked for, at a good moment, and then none for a day. */
@Injectable({ providedIn: 'root' })
export class PromptGate {
  private readonly modals = inject(ModalCounter);
  private readonly blockers = new Set<() => boolean>();
  private state: PromptGateState = { shown: null, queued: {}, restUntil: 0 };

  restore(now = Date.now()) {
    const last = Number(storage.read(KEY));
    const end = Number.isFinite(last) && last > 0 ? last + REST : 0;
    this.state = { ...this.state, restUntil: end > now ? end : 0 };
  }

  /** While one of these is true, the screen must stay free. Returns what takes it back. */
  addBlocker(test: () => boolean): () => void {
    const blocker = () => test();
    this.blockers.add(blocker);
    return () => void this.blockers.delete(blocker);
  }

  queue(kind: PromptKind, now = Date.now()) {
    if (!this.state.shown) this.state.queued[kind] = now + HOLD;
  }

  unqueue(kind: PromptKind) {
    delete this.state.queued[kind];
  }

  canShow(kind: PromptKind, now = Date.now()): boolean {
    return promptGateAllows(kind, this.state, now) && !this.screenTaken();
  }

  markShown(kind: PromptKind, now = Date.now()) {
    this.state = { shown: kind, queued: {}, restUntil: now + REST };
    storage.write(KEY, String(now));
  }

  shown(): PromptKind | null {
    return this.state.shown;
  }

  reset() {
    this.state = { ...this.state, shown: null, queued: {} };
  }

  clearRest() {
    this.state = { shown: null, queued: {}, restUntil: 0 };
    storage.remove(KEY);
  }

  screenTaken(): boolean {
    return this.modals.open() || [...this.blockers].some(isTaken => isTaken());
  }
}

export function promptGateAllows(
  kind: PromptKind,
  { shown, restUntil, queued }: PromptGateState,
  now: number,
): boolean {
  if (shown || restUntil > now) return false;
  return !order.slice(0, order.indexOf(kind)).some(before => (queued[before] ?? 0) > now);
}
