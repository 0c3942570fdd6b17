/*
 * Keeps the current season as signals that the app can dress itself by, and asks the server anew
 * when that season may have changed. The copy in storage fills the record first; `watch` then
 * starts the requests, and each accepted answer replaces the record and the copy. After an answer
 * or a failure one timer is set for the next announced change, reckoned by the server's clock.
 * Switching the effects off hides the record from the derived signals but does not stop the
 * requests.
 */
import { HttpClient, HttpErrorResponse, type HttpResponse } from '@angular/common/http';
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { SeasonAsset, SeasonalTheme } from '#contract/season';
import type { ResponseEnvelope } from '../api/envelope';
import { AppearanceService } from '../appearance/appearance-service';
import { environment } from '../environment';
import { NetworkHealth } from '../phone/network-health';
import { PhoneBridge } from '../phone/phone-bridge';
import type { AppPlugin } from '../phone/phone-plugins';
import { storage } from '../storage';
import { whenPageVisible } from '../when-page-visible';
import { parseSeasonalTheme } from './parse-seasonal-theme';
import { occasionBadges } from './season-assets';
import { seasonPalettes, seasonVars } from './season-palettes';

const CACHE_KEY = 'ketavo_season_theme';
const SWITCH_KEY = 'ketavo_season_fx';
const PAUSE_MS = 5_000;
const GRACE_MS = 500;
/**
 * Used when the announced change is already past. Asking again at once would become a tight loop
 * for as long as the server keeps naming that moment.
 */
const OVERDUE_MS = 30_000;
/**
 * The largest delay that `setTimeout` can hold, 2^31 - 1 ms or about 24.8 days; a longer one would
 * fire at once. For a later change the timer just asks early and is then set again.
 */
const LONGEST_TIMER = 2_147_483_647;

/** What the app wears: the season that the server announces, from the last copy at once, and changed on time. */
@Injectable({ providedIn: 'root' })
export class SeasonalThemeService {
  private readonly http = inject(HttpClient);
  private readonly appearance = inject(AppearanceService);
  private readonly bridge = inject(PhoneBridge);
  private readonly network = inject(NetworkHealth);
  private readonly destroy = inject(DestroyRef);

  private readonly origin = new URL(environment.apiUrl, location.href).origin;
  private readonly preview = readPreview();
  private readonly record = signal<SeasonalTheme | null>(null);
  private readonly _enabled = signal(storage.read(SWITCH_KEY) !== '0');

  readonly enabled = this._enabled.asReadonly();
  readonly season = computed(() => (this.enabled() ? (this.record()?.theme ?? null) : null));
  readonly dark = this.appearance.isDark;
  readonly motionAllowed = computed(() => !this.appearance.reduceMotion());
  readonly vars = computed(() => {
    const season = this.season();
    return season && seasonVars(season, this.dark());
  });
  private readonly assets = computed(() => (this.season() ? (this.record()?.assets ?? {}) : {}));
  /** The badge of today's occasion, with its picture. */
  readonly occasion = computed(() => {
    const occasion = occasionBadges.find(({ key }) => this.asset(key));
    return occasion ? { occasion, file: this.asset(occasion.key)! } : null;
  });

  private etag: string | null = null;
  /** Something on the way may refuse requests with a tag. */
  private sendsEtag = true;
  private isAsking = false;
  /**
   * Lets the first request through even when it is not forced.
   */
  private askedAt = -Infinity;
  /** How far the server's clock is ahead of this one, in ms. */
  private skew = 0;
  private isWatching = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    const kept = storage.readJson(CACHE_KEY) as { etag?: unknown; theme?: unknown } | null | undefined;
    // The stored copy passes through the same parser as an answer, so a damaged one is not taken
    // on trust.
    this.record.set(parseSeasonalTheme(kept?.theme, this.origin));
    if (typeof kept?.etag === 'string') this.etag = kept.etag;
  }

  asset(key: string): SeasonAsset | null {
    // `hasOwn` keeps inherited names such as `toString` from passing for a picture.
    const assets = this.assets();
    return Object.hasOwn(assets, key) ? assets[key]! : null;
  }

  setEnabled(on: boolean) {
    this._enabled.set(on);
    storage.write(SWITCH_KEY, on ? '1' : '0');
  }

  watch() {
    if (this.isWatching || typeof document === 'undefined') return;
    this.isWatching = true;
    whenPageVisible(this.destroy, () => this.refresh());
    const lineBack = this.network.back.subscribe(() => this.refresh(true));
    const resumed = this.bridge.isNative
      ? this.bridge
          .plugin<AppPlugin>('App')
          .addListener('appStateChange', ({ isActive }) => isActive && this.refresh())
          .catch(() => null)
      : null;
    this.destroy.onDestroy(() => {
      this.isWatching = false;
      clearTimeout(this.timer);
      lineBack.unsubscribe();
      // The listener is registered asynchronously and may arrive after the destruction, so its
      // removal waits for the promise.
      void resumed?.then(listener => listener?.remove());
    });
    this.schedule();
    this.refresh(true);
  }

  /**
   * One request runs at a time, and one that is not forced is dropped within five seconds of the
   * last. `performance.now()` keeps that pause right when the device's clock is changed.
   */
  private refresh(force = false) {
    const now = performance.now();
    if (this.isAsking || (!force && now - this.askedAt < PAUSE_MS)) return;
    this.isAsking = true;
    this.askedAt = now;
    // The tag belongs to the ordinary theme; a preview is read from another address and goes
    // without.
    const tag = this.sendsEtag && !this.preview ? this.etag : null;
    this.http
      .get<ResponseEnvelope<unknown>>(
        `${environment.apiUrl}/app/${this.preview ? `themes/${this.preview}` : 'theme'}`,
        { observe: 'response', ...(tag && { headers: { 'If-None-Match': tag } }) },
      )
      .subscribe({
        next: response => {
          this.isAsking = false;
          this.take(response);
          this.schedule();
        },
        error: (failure: unknown) => {
          this.isAsking = false;
          // Status 0 means that no readable response came. The retry carries no tag, so a second
          // failure cannot lead here again.
          if (tag && failure instanceof HttpErrorResponse && failure.status === 0) {
            this.sendsEtag = false;
            return this.refresh(true);
          }
          // HttpClient reports a 304 as an error, but its `Date` header is as good as that of a
          // full answer.
          if (failure instanceof HttpErrorResponse) this.learnClock(failure);
          this.schedule(); // 304 among them: what we have is still right
        },
      });
  }

  private take(response: HttpResponse<ResponseEnvelope<unknown>>) {
    this.learnClock(response);
    const theme = response.body?.success ? parseSeasonalTheme(response.body.data, this.origin) : null;
    if (!theme) return;
    this.record.set(theme);
    if (this.preview) return;
    this.etag = response.headers.get('ETag');
    // Tag and theme are stored together, so that a later 304 speaks of the very theme in the copy.
    storage.write(CACHE_KEY, JSON.stringify({ etag: this.etag, theme }));
  }

  private learnClock({ headers }: HttpResponse<unknown> | HttpErrorResponse) {
    // Without a readable `Date` header the parse gives NaN and the last known skew stays.
    const time = Date.parse(headers.get('Date') ?? '');
    if (!Number.isNaN(time)) this.skew = time - Date.now();
  }

  /** Asks again when the next change is due. */
  private schedule() {
    clearTimeout(this.timer);
    const change = Date.parse(this.record()?.nextChangeAtUtc ?? '');
    if (this.preview || !this.isWatching || Number.isNaN(change)) return;
    // With the device 120 s ahead, the skew of -120000 takes those two minutes off again, and a
    // change in ten minutes gives 600000 ms.
    const delay = change - (Date.now() + this.skew);
    this.timer = setTimeout(
      () => this.refresh(true),
      delay > 0 ? Math.min(delay + GRACE_MS, LONGEST_TIMER) : OVERDUE_MS,
    );
  }
}

/** Builds that are not for users may look at any season: ?theme=winter */
function readPreview(): string | null {
  if (environment.production) return null;
  const wanted = new URLSearchParams(location.search).get('theme') ?? '';
  return Object.hasOwn(seasonPalettes, wanted) ? wanted : null;
}
