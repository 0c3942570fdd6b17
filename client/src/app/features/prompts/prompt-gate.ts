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
const POLL_MS = 3000;
const HOLD = 60_000;
/** How long every automatic prompt leaves the student alone at first. */
export const promptMinDelayMs = 4000;

interface Part {
  load: () => Promise<unknown>;
  isLoaded: boolean;
  loading?: Promise<void>;
}

/** Lets at most one prompt through that nobody asked for, at a good moment, and then none for a day. */
@Injectable({ providedIn: 'root' })
export class PromptGate {
  private readonly modals = inject(ModalCounter);
  private readonly blockers = new Set<() => boolean>();
  private readonly parts = new Map<PromptKind, Part>();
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

  /** Names the code that shows a kind of prompt. None comes up before it is here, or it would be too late to ask. */
  needs(kind: PromptKind, load: () => Promise<unknown>) {
    if (!this.parts.has(kind)) this.parts.set(kind, { load, isLoaded: false });
  }

  /** A failure is no matter: whoever asks next tries again. */
  load(kind: PromptKind): Promise<void> {
    const part = this.parts.get(kind);
    if (!part || part.isLoaded) return Promise.resolve();
    return (part.loading ??= part
      .load()
      .then(
        () => void (part.isLoaded = true),
        () => undefined,
      )
      .finally(() => delete part.loading));
  }

  queue(kind: PromptKind, now = Date.now()) {
    if (!this.state.shown) this.state.queued[kind] = now + HOLD;
  }

  unqueue(kind: PromptKind) {
    delete this.state.queued[kind];
  }

  /** Asked at the very moment of showing. Begins to load the prompt if that is all it lacks. */
  canShow(kind: PromptKind, now = Date.now()): boolean {
    if (!promptGateAllows(kind, this.state, now) || this.screenTaken()) return false;
    if (this.parts.get(kind)?.isLoaded !== false) return true;
    void this.load(kind);
    return false;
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

  /**
   * For a question that has its own time: calls back at the first moment from then on when it disturbs nobody.
   * Returns what takes it back.
   */
  whenFree(act: () => void): () => void {
    const look = () => {
      if (!this.screenTaken()) return (stop(), act());
    };
    const timer = setInterval(look, POLL_MS);
    const stop = () => clearInterval(timer);
    look();
    return stop;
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
