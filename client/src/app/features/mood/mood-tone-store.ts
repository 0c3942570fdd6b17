import { computed, inject, Injectable } from '@angular/core';
import type { MoodEntry } from '#contract/mood';
import { loading } from '#app/core/api/loading';
import { dailyLineIndex } from './daily-line-index';
import { MoodApiService } from './mood-api-service';
import { moodLines, type MoodLineContext } from './mood-lines';
import { moodToneOf } from './mood-tone';

/** How the student feels today, and what the app says to that. */
@Injectable({ providedIn: 'root' })
export class MoodToneStore {
  private readonly api = inject(MoodApiService);
  private readonly today = loading({ lazy: true, ask: () => this.api.getTodayMood() });
  readonly entry = computed(() => this.today.data() ?? null);
  readonly loaded = computed(() => this.today.data() !== undefined);
  readonly tone = computed(() => moodToneOf(this.entry()));

  /** Asks the server once; a student who signs in later is asked for anew. */
  load() {
    if (!this.loaded() && !this.today.busy()) this.today.reload();
  }

  /** Takes what the student has just told. */
  adopt(entry: MoodEntry | null) {
    this.today.set(entry);
  }

  /** A line for this place in today's tone. It stays the same all day. */
  line(context: MoodLineContext): string {
    const lines = moodLines[context][this.tone()];
    return lines[dailyLineIndex(context) % lines.length]!;
  }
}
