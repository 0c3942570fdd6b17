import { inject, Injectable, signal } from '@angular/core';
import { storage } from '#app/core/storage';
import { EngagementTracker } from '../engagement/engagement-tracker';
import { PromptGate } from '../prompts/prompt-gate';
import { StorePageService } from '../store/store-page-service';
import { StoreRatingPromptService } from './store-rating-prompt-service';

/** Set by a tester before the start: "1", or "moment" to see the prompt at once. */
const KEY = 'ketavo_debug_prime';

/** Lets testers of debug builds see the rating prompt without weeks of use. */
@Injectable({ providedIn: 'root' })
export class DebugPrimeService {
  private readonly store = inject(StorePageService);
  private readonly engagement = inject(EngagementTracker);
  private readonly gate = inject(PromptGate);
  private readonly rating = inject(StoreRatingPromptService);
  private readonly _enabled = signal(false);
  readonly enabled = this._enabled.asReadonly();

  /** Called once, when the app starts. */
  async init() {
    if (!(await this.store.isDebugBuild())) return;
    this._enabled.set(true);
    await this.rating.watch(); // or it would read its old state afterwards
    const asked = storage.read(KEY);
    if (asked === null) return;
    storage.remove(KEY);
    if (asked === '1' || asked === 'moment') this.prime(asked === 'moment');
  }

  /** Brings the prompt within one activity, or with a moment has that as well. */
  prime(withMoment = false) {
    if (!this.enabled()) return;
    this.engagement.primeForTesting();
    this.gate.clearRest();
    this.rating.resetForTesting();
    if (withMoment) this.engagement.record('task');
  }
}
