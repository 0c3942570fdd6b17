import { DestroyRef, inject, Injectable } from '@angular/core';
import { DAY_MS } from '#contract/rules/tehran-day';
import { storage } from '#app/core/storage';
import { ModalCounter } from '#app/shared/modals/modal-counter';
import { BusyState } from './busy-state';

/** The first goes first. */
const order = ['install', 'push', 'widget', 'rating'] as const;
export type PromptKind = (typeof order)[number];

const KEY = 'ketavo_prompt_last_shown';
const REST = DAY_MS;
const LOOK_MS = 1000;
/** How long every automatic prompt leaves the student alone at first. */
export const promptMinDelayMs = 4000;

interface Part {
  load: () => Promise<unknown>;
  isLoaded: boolean;
  wasLost?: boolean;
  loading?: Promise<void>;
}

/**
 * The one line in which everything waits that comes up without having been asked for. At a quiet moment it lets one
 * through. Of the prompts that is at most one in a run of the page, and then none for a day.
 */
@Injectable({ providedIn: 'root' })
export class PromptGate {
  private readonly modals = inject(ModalCounter);
  private readonly busyState = inject(BusyState);
  private readonly blockers = new Set<() => boolean>();
  private readonly parts = new Map<PromptKind, Part>();
  private readonly offers = new Map<PromptKind, () => (() => void) | null>();
  private readonly waiting = new Set<() => void>();
  /** What has been shown in this run of the page. */
  private last: PromptKind | null = null;
  private restUntil = 0;
  private timer?: ReturnType<typeof setInterval>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.timer));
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

  /** A failure is no matter: the next look tries again. */
  load(kind: PromptKind): Promise<void> {
    const part = this.parts.get(kind);
    if (!part || part.isLoaded) return Promise.resolve();
    return (part.loading ??= part
      .load()
      .then(
        () => void (part.isLoaded = true),
        () => void (part.wasLost = true),
      )
      .finally(() => delete part.loading));
  }

  /** `due` is asked at every quiet moment: it returns what shows the prompt, or null while there is no reason to. */
  offer(kind: PromptKind, due: () => (() => void) | null) {
    this.offers.set(kind, due);
    this.watch();
  }

  /** Another tab may have shown something, too. */
  canShow(kind: PromptKind, now = Date.now()): boolean {
    return this.mayPrompt(now) && !this.screenTaken() && this.parts.get(kind)?.isLoaded !== false;
  }

  markShown(kind: PromptKind, now = Date.now()) {
    this.last = kind;
    this.restUntil = now + REST;
    storage.write(KEY, String(now));
  }

  shown(): PromptKind | null {
    return this.last;
  }

  reset() {
    this.last = null;
  }

  clearRest() {
    this.last = null;
    this.restUntil = 0;
    storage.remove(KEY);
  }

  /**
   * For what has its own time, such as the result of something put away: calls back at the first moment from then on
   * when it disturbs nobody. Returns what takes it back.
   */
  whenFree(act: () => void): () => void {
    const waiting = () => act();
    this.waiting.add(waiting);
    this.watch();
    if (this.waiting.size === 1) this.look();
    return () => void this.waiting.delete(waiting);
  }

  screenTaken(): boolean {
    const isBusy = ![null, 'outside'].includes(this.busyState.busyWith());
    return document.hidden || this.modals.open() || isBusy || [...this.blockers].some(isTaken => isTaken());
  }

  private watch() {
    this.timer ??= setInterval(() => this.look(), LOOK_MS);
  }

  private look() {
    const [next] = this.waiting;
    if ((!next && !this.mayPrompt(Date.now())) || this.screenTaken()) return;
    if (next) {
      this.waiting.delete(next);
      return next();
    }
    for (const kind of order) {
      const show = this.offers.get(kind)?.();
      if (!show) continue;
      if (this.canShow(kind)) {
        this.markShown(kind);
        return show();
      }
      void this.load(kind);
      if (!this.parts.get(kind)?.wasLost) return; // it goes first as soon as it is here
    }
  }

  private mayPrompt(now: number): boolean {
    const last = Number(storage.read(KEY));
    return !this.last && Math.max(this.restUntil, last > 0 ? last + REST : 0) <= now;
  }
}
