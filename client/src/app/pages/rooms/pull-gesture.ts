import { computed, signal } from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { mainContentOf } from '#app/shared/motion/scrolling';

const MAX_PULL_PX = 96;
const REFRESH_PULL_PX = 72;
/** Out of sight above the page, in px. */
const AT_REST = -44;
const WHILE_REFRESHING = 8;

/** Follows a finger that pulls the page down from its top. It never holds back the page's own scrolling. */
export class PullGesture {
  private readonly _pull = signal(0);
  private readonly _dragging = signal(false);
  /** How far the page is pulled, in px. */
  readonly pull = this._pull.asReadonly();
  readonly dragging = this._dragging.asReadonly();
  private start: number | null = null;

  constructor(
    private readonly page: HTMLElement,
    private readonly refreshing: () => boolean,
    private readonly refresh: () => void,
  ) {}

  /** Of the sign that comes down with the finger. */
  readonly offset = computed(() => (this.refreshing() ? WHILE_REFRESHING : this.pull() + AT_REST));
  readonly opacity = computed(() => (this.refreshing() ? 1 : Math.min(1, this.pull() / REFRESH_PULL_PX)));
  /** In degrees. */
  readonly turn = computed(() => (this.refreshing() ? 0 : Math.round(this.pull() * 3)));

  /** Returns what ends it. */
  listen(): () => void {
    const listening = new AbortController();
    const options = { passive: true, signal: listening.signal };
    this.page.addEventListener('touchstart', touch => this.begin(touch.touches[0]!.clientY), options);
    this.page.addEventListener('touchmove', touch => this.move(touch.touches[0]!.clientY), options);
    this.page.addEventListener('touchend', () => this.end(), options);
    this.page.addEventListener('touchcancel', () => this.end(), options);
    return () => listening.abort();
  }

  private begin(y: number) {
    const follows = this.isAtTop() && !this.refreshing();
    this.start = follows ? y : null;
    this._dragging.set(follows);
  }

  private move(y: number) {
    if (this.start === null) return;
    if (this.isAtTop()) this._pull.set(clamp((y - this.start) / 2, 0, MAX_PULL_PX));
    else this.release();
  }

  private end() {
    const isEnough = this.pull() >= REFRESH_PULL_PX;
    this.release();
    if (isEnough) this.refresh();
  }

  private release() {
    this.start = null;
    this._pull.set(0);
    this._dragging.set(false);
  }

  private isAtTop(): boolean {
    return (mainContentOf(this.page)?.scrollTop ?? 0) <= 0;
  }
}
