/*
 * Supplies the questions for an empty chat, kept separately for each user. `load` first puts the
 * list stored on the device in place, then asks the server, whose answer replaces and overwrites
 * it. `chips` turns the list into what is shown and falls back to the built-in questions when
 * there is no list and the request failed. As the service outlives a sign-in, `owner` and `asking`
 * tie the list and each request to one user.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { TavikSuggestion } from '#contract/tavik';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { errorCodeOf } from '#app/core/api/error-message';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { starterSuggestionsKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';
import { cleanTavikSuggestions } from '#app/features/tavik/clean-suggestions';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';

export interface StarterChip {
  key: string;
  text: string;
  /** Null for one that the app brings along. */
  suggestion: TavikSuggestion | null;
}

const builtInStarters = [
  'امروز از کدام درس شروع کنم؟',
  'چرا تمرکزم بعد از یک ساعت می‌پرد؟',
  'برای امتحان هفته‌ی بعد چطور برنامه بریزم؟',
];
const FRESH_MS = 60_000;
/** Of what is kept on the device. */
const VERSION = 1;

/** The questions that an empty chat offers: the last ones of this user at once, then the server's. */
@Injectable({ providedIn: 'root' })
export class TavikStarterSuggestions {
  private readonly api = inject(TavikApiService);
  private readonly analytics = inject(AnalyticsService);
  private readonly session = inject(AuthSessionService);

  private readonly _list = signal<TavikSuggestion[] | null>(null);
  private readonly _phase = signal<'idle' | 'loading' | 'ready' | 'unavailable'>('idle');
  readonly list = this._list.asReadonly();
  readonly phase = this._phase.asReadonly();
  /**
   * A stored list is shown while the server is asked, so this is true only when there is nothing
   * to show yet.
   */
  readonly loading = computed(() => this.list() === null && this.phase() === 'loading');
  readonly chips = computed((): StarterChip[] => {
    const list = this.list();
    // An empty list counts as a list: it gives no chips, not the built-in ones.
    if (list) return list.map(suggestion => ({ key: suggestion.id, text: suggestion.text, suggestion }));
    if (this.phase() !== 'unavailable') return [];
    return builtInStarters.map((text, i) => ({ key: `local-${i}`, text, suggestion: null }));
  });

  private owner: string | null = null;
  private fetchedAt = 0;
  /** Each request belongs to the owner for whom it was sent. */
  private asking: object | null = null;

  constructor() {
    inject(SignOutHooks).register(() => this.forget());
  }

  load() {
    const userId = this.session.user()?.id;
    if (!userId) return;
    if (userId !== this.owner) this.start(userId);
    // One request at a time, and none within a minute of the last success. A stored list leaves
    // `fetchedAt` at 0, so it is shown but still refreshed.
    if (this.asking || (this.list() && Date.now() - this.fetchedAt < FRESH_MS)) return;
    if (!this.list()) this._phase.set('loading');
    // A new object for each request serves as its token. If the user signs out meanwhile, `reset`
    // clears `asking`, the tokens differ, and the late response is ignored instead of landing in
    // another user's list.
    const asking = (this.asking = {});
    const isCurrent = () => {
      if (this.asking !== asking) return false;
      this.asking = null;
      return true;
    };
    this.api.suggestions().subscribe({
      next: list => isCurrent() && this.take(list),
      error: (failure: unknown) => isCurrent() && this.fail(errorCodeOf(failure)),
    });
  }

  forget() {
    // If `load` hasn't run yet there is no owner, so the signed-in user's stored list is removed.
    const userId = this.owner ?? this.session.user()?.id;
    if (userId) storage.remove(starterSuggestionsKey + userId);
    this.reset(null);
  }

  private start(userId: string) {
    this.reset(userId);
    const kept = storage.readJson(starterSuggestionsKey + userId) as
      { v?: unknown; items?: unknown } | null | undefined;
    // What was stored under another version is ignored. The items are of unknown shape and pass
    // through the cleaning before use.
    if (kept?.v === VERSION) this._list.set(cleanTavikSuggestions(kept.items));
  }

  private reset(owner: string | null) {
    this.owner = owner;
    this.asking = null;
    this.fetchedAt = 0;
    this._list.set(null);
    this._phase.set('idle');
  }

  private take(items: TavikSuggestion[]) {
    this.fetchedAt = Date.now();
    this._list.set(items);
    this._phase.set('ready');
    storage.write(starterSuggestionsKey + this.owner, JSON.stringify({ v: VERSION, items }));
    if (!items.length) this.report('empty');
  }

  private fail(code: string | null) {
    // Here the empty list is set on purpose: the built-in questions would be offered for a coach
    // that can't answer them yet.
    if (code === 'Tavik.NotLaunched') {
      this._list.set([]);
      this._phase.set('ready');
      return this.report('not_launched');
    }
    // A list that is already shown stays after a failed refresh. `fetchedAt` is left alone, so the
    // next `load` may ask again.
    if (!this.list()) this._phase.set('unavailable');
    this.report('error');
  }

  private report(result: string) {
    this.analytics.track(AnalyticsEvent.TavikSuggestionsUnavailable, { result });
  }
}
