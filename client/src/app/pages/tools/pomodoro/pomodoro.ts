import { computed, signal } from '@angular/core';
import { clockText } from '#contract/rules/digits';
import { EverySecond } from '../frame/every-second';

export type PomodoroMode = 'work' | 'short' | 'long';

const LENGTH: Record<PomodoroMode, number> = { work: 1500, short: 300, long: 900 };
export const ROUNDS = 4;

/** Work and breaks in turns. It counts seconds as they come, apart from the study timer, and logs nothing. */
export class Pomodoro {
  private readonly ticks = new EverySecond(() => this.tick());
  readonly mode = signal<PomodoroMode>('work');
  readonly running = signal(false);
  /** Left of this phase. */
  readonly seconds = signal(LENGTH.work);
  /** Finished phases of work, skipped ones included. */
  readonly session = signal(0);
  readonly display = computed(() => clockText(Math.floor(this.seconds() / 60), this.seconds() % 60));
  readonly share = computed(() => this.seconds() / LENGTH[this.mode()]);

  toggle() {
    if (this.running()) return this.pause();
    this.running.set(true);
    this.ticks.start();
  }

  pause() {
    this.running.set(false);
    this.ticks.stop();
  }

  reset() {
    this.setMode(this.mode());
  }

  skip() {
    this.complete();
  }

  /** From its full length, paused. */
  setMode(mode: PomodoroMode) {
    this.pause();
    this.mode.set(mode);
    this.seconds.set(LENGTH[mode]);
  }

  close() {
    this.pause();
  }

  private tick() {
    if (this.seconds() <= 1) this.complete();
    else this.seconds.update(seconds => seconds - 1);
  }

  private complete() {
    if (this.mode() !== 'work') return this.setMode('work');
    this.session.update(count => count + 1);
    this.setMode(this.session() % ROUNDS ? 'short' : 'long');
  }
}
