/*
 * Counts whole seconds of a StudyRun, which keeps the exact milliseconds; elapsed moves only when
 * sync, halt or clear is called.
 */
import { signal } from '@angular/core';
import { StudyRun } from './study-run';

export class Stopwatch {
  readonly elapsed = signal(0);
  readonly running = signal(false);
  readonly subject = signal('');
  run = new StudyRun();

  start(now: number) {
    // A run halted after 400 ms shows 0 elapsed but still holds those milliseconds, so it is
    // emptied first.
    if (!this.running() && this.elapsed() === 0) this.clear(); // or else another tab has started it
    this.resume(now);
  }

  resume(now: number) {
    if (this.running()) return;
    this.run.open(now);
    this.running.set(true);
  }

  sync(now: number) {
    this.elapsed.set(Math.floor(this.run.elapsedMs(now) / 1000));
  }

  halt(now: number) {
    this.run.close(now);
    this.running.set(false);
    this.sync(now);
  }

  clear() {
    this.run.clear();
    this.running.set(false);
    this.elapsed.set(0);
  }
}
