import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, of } from 'rxjs';
import type { MoodEntry } from '#contract/mood';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { dailyLineIndex } from './daily-line-index';
import { MoodApiService } from './mood-api-service';
import { moodLines, type MoodLineContext } from './mood-lines';
import { moodToneOf } from './mood-tone';

/** How the student feels today, and what the app says to that. */
@Injectable({ providedIn: 'root' })
export class MoodToneStore {
  private readonly api = inject(MoodApiService);
  private readonly _entry = signal<MoodEntry | null>(null);
  private readonly _loaded = signal(false);
  readonly entry = this._entry.asReadonly();
  readonly loaded = this._loaded.asReadonly();
  readonly tone = computed(() => moodToneOf(this.entry()));

  /** The request on its way. An answer to any other one is too late. */
  private loading?: object;

  constructor() {
    inject(SignOutHooks).register(() => {
      delete this.loading;
      this._entry.set(null);
      this._loaded.set(false);
    });
  }

  /** Asks the server once; a student who signs in later is asked for anew. */
  load() {
    if (this.loaded() || this.loading) return;
    const loading = (this.loading = {});
    this.api
      .getTodayMood()
      .pipe(catchError(() => of(null)))
      .subscribe(reply => {
        if (loading === this.loading) this.adopt(reply?.success ? reply.data : null);
      });
  }

  /** Takes what the student has just told. */
  adopt(entry: MoodEntry | null) {
    delete this.loading;
    this._entry.set(entry);
    this._loaded.set(true);
  }

  /** A line for this place in today's tone. It stays the same all day. */
  line(context: MoodLineContext): string {
    const lines = moodLines[context][this.tone()];
    return lines[dailyLineIndex(context) % lines.length]!;
  }
}
