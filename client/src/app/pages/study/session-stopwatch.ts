import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { timeSince } from '#app/core/time-since';

/** Also a page that was asleep shows the right time when it wakes. */
@Injectable()
export class SessionStopwatch {
  private readonly destroy = inject(DestroyRef);
  private readonly _elapsedSeconds = signal(0);
  private readonly _running = signal(false);
  readonly elapsedSeconds = this._elapsedSeconds.asReadonly();
  readonly running = this._running.asReadonly();

  private runMs = () => 0;
  private accumulatedMs = 0;
  private timer?: ReturnType<typeof setInterval>;

  constructor() {
    this.destroy.onDestroy(() => this.stop());
  }

  start(seconds = 0) {
    this.accumulatedMs = Math.max(0, seconds) * 1000;
    this.run();
    this.tick();
  }

  pause() {
    if (!this.running()) return;
    this.accumulatedMs += this.runMs();
    this.stop();
    this.tick();
  }

  resume() {
    if (!this.running()) this.run();
  }

  reset() {
    this.stop();
    this.accumulatedMs = 0;
    this._elapsedSeconds.set(0);
  }

  tick() {
    const current = this.running() ? this.runMs() : 0;
    this._elapsedSeconds.set(Math.floor((this.accumulatedMs + current) / 1000));
  }

  private run() {
    if (this.destroy.destroyed) return; // the server's answer came after the page was left
    clearInterval(this.timer);
    this.runMs = timeSince();
    this._running.set(true);
    this.timer = setInterval(() => this.tick(), 1000);
  }

  private stop() {
    clearInterval(this.timer);
    this._running.set(false);
  }
}
