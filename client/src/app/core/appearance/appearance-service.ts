import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, defer, EMPTY, finalize, type Observable, tap } from 'rxjs';
import type { AppearanceEndpoints, AppearancePreferences } from '#contract/appearance';
import { toTextSize } from '#contract/rules/text-size';
import { AnalyticsEvent } from '../tracking/analytics-event';
import { AnalyticsService } from '../tracking/analytics-service';
import { AnalyticsTag } from '../tracking/analytics-tag';
import { errorStatusOf } from '../api/error-message';
import { serverApi } from '../api/server-api';
import { AuthSessionService } from '../session/auth-session-service';
import { SignOutHooks } from '../session/sign-out-hooks';
import { storage } from '../storage';
import { defaultTheme, knownThemes } from './known-themes';
import { type Look, applyLook, toCssText, toLook } from './look';
import { themeCssVariables } from './theme-palette';

export type ThemeMode = AppearancePreferences['themeMode'];

const keys = {
  themeId: 'ketavo_theme',
  mode: 'ketavo_theme_mode',
  fontScale: 'ketavo_font_scale',
  reduceMotion: 'ketavo_reduce_motion',
};
/** Read by the start page, which dresses itself before any of the app has loaded. */
const looksKey = 'ketavo_looks';

const unsavedKey = 'ketavo_appearance_unsaved';

const askBrowser = (query: string) => (typeof matchMedia === 'function' ? matchMedia(query) : undefined);

/** The choices as the device has them. */
const kept = {
  themeId: () => storage.read(keys.themeId) ?? defaultTheme.id,
  mode: () => (storage.read(keys.mode) ?? 'light') as ThemeMode,
  fontScale: () => Number(storage.read(keys.fontScale)) || 100,
  reduceMotion: () => {
    const stored = storage.read(keys.reduceMotion);
    return stored === null
      ? (askBrowser('(prefers-reduced-motion: reduce)')?.matches ?? false)
      : stored === '1';
  },
};

/** How the app looks: kept on the device, mirrored to the user's record, and written to the page's root. */
@Injectable({ providedIn: 'root' })
export class AppearanceService {
  private readonly ask = serverApi<AppearanceEndpoints>();
  private readonly session = inject(AuthSessionService);
  private readonly analytics = inject(AnalyticsService);

  private readonly _themeId = signal(kept.themeId());
  private readonly _mode = signal(kept.mode());
  private readonly _fontScale = signal(kept.fontScale());
  private readonly _reduceMotion = signal(kept.reduceMotion());
  private readonly prefersDark = signal(false);

  readonly themeId = this._themeId.asReadonly();
  readonly mode = this._mode.asReadonly();
  /** In per cent. */
  readonly fontScale = this._fontScale.asReadonly();
  readonly reduceMotion = this._reduceMotion.asReadonly();
  readonly theme = computed(() => knownThemes().find(({ id }) => id === this.themeId()) ?? defaultTheme);
  readonly isDark = computed(
    () =>
      this.theme().group === 'scene' ||
      this.mode() === 'dark' ||
      (this.mode() === 'system' && this.prefersDark()),
  );

  /** Rises with every choice, and outdates what was asked for before. */
  private choices = 0;
  private saving = false;
  /** Of which choices the server still has to learn; kept, as the page may be left before it does. */
  private unsaved = storage.read(unsavedKey)?.split(',') ?? [];

  /** The last question about that brought no answer. */
  wasLost = false;

  constructor() {
    const darkness = askBrowser('(prefers-color-scheme: dark)');
    this.prefersDark.set(darkness?.matches ?? false);
    darkness?.addEventListener('change', ({ matches }) => {
      this.prefersDark.set(matches);
      if (this.mode() === 'system') this.apply();
    });
    inject(SignOutHooks).register(() => {
      this.choices++;
      this.setUnsaved([]);
    });
    addEventListener('storage', ({ key }) => key === looksKey && this.takeFromOtherTab());
    this.apply();
  }

  setTheme(id: string) {
    if (!knownThemes().some(theme => theme.id === id)) return this.withOtherThemes(() => this.setTheme(id));
    this.keepTheme(id);
    this.choose('themeId');
    this.analytics.track(AnalyticsEvent.ThemeChanged, { [AnalyticsTag.Source]: 'palette' });
  }

  setMode(mode: ThemeMode) {
    this.keepMode(mode);
    this.choose('themeMode');
    this.analytics.track(AnalyticsEvent.ThemeChanged, { [AnalyticsTag.Source]: 'mode' });
  }

  setFontScale(percent: number) {
    this.keepFontScale(toTextSize(percent));
    this.choose('fontScale');
  }

  setReduceMotion(on: boolean) {
    this.keepReduceMotion(on);
    this.choose('reduceMotion');
  }

  resetToDefaults() {
    this.keepTheme(defaultTheme.id);
    this.keepMode('light');
    this.keepFontScale(100);
    this.keepReduceMotion(false);
    this.choose('themeId', 'themeMode', 'fontScale', 'reduceMotion');
  }

  /** Takes over what the user chose elsewhere, unless something newer has been chosen here. */
  loadFromServer(): Observable<AppearancePreferences | null> {
    return defer(() => {
      this.wasLost = false;
      const asked = this.choices;
      const isOutdated = this.unsaved.length > 0;
      if (isOutdated) this.save();
      return this.ask('GET /identity/preferences').pipe(
        tap(preferences => {
          if (preferences && !isOutdated && asked === this.choices) this.take(preferences);
        }),
        catchError(() => {
          this.wasLost = true;
          return EMPTY;
        }),
      );
    });
  }

  /** It has saved them as well. */
  private takeFromOtherTab() {
    this._themeId.set(kept.themeId());
    this._mode.set(kept.mode());
    this._fontScale.set(kept.fontScale());
    this._reduceMotion.set(kept.reduceMotion());
    this.apply();
  }

  private take({ themeId, themeMode, fontScale, reduceMotion }: Partial<AppearancePreferences>) {
    if (themeId) this.keepTheme(themeId);
    if (themeMode) this.keepMode(themeMode);
    if (fontScale) this.keepFontScale(fontScale);
    this.keepReduceMotion(reduceMotion ?? false);
    this.apply();
  }

  private keepTheme(id: string) {
    this._themeId.set(id);
    storage.write(keys.themeId, id);
  }

  private keepMode(mode: ThemeMode) {
    this._mode.set(mode);
    storage.write(keys.mode, mode);
  }

  private keepFontScale(percent: number) {
    this._fontScale.set(percent);
    storage.write(keys.fontScale, String(percent));
  }

  private keepReduceMotion(on: boolean) {
    this._reduceMotion.set(on);
    storage.write(keys.reduceMotion, on ? '1' : '0');
  }

  private choose(...fields: (keyof AppearancePreferences)[]) {
    this.choices++;
    this.apply();
    if (!this.session.isAuthenticated()) return;
    this.setUnsaved([...new Set([...this.unsaved, ...fields])]);
    this.save();
  }

  /**
   * One request at a time. What is chosen meanwhile follows in one more, as it then is. What wasn't chosen here stays as
   * another device may have it.
   */
  private save() {
    if (this.saving) return;
    this.saving = true;
    const sent = this.choices;
    const body = {
      themeId: this.themeId(),
      themeMode: this.mode(),
      fontScale: toTextSize(this.fontScale()),
      reduceMotion: this.reduceMotion(),
    };
    const before = Object.fromEntries(
      Object.entries(body).filter(([field]) => !this.unsaved.includes(field)),
    );
    this.ask('PUT /identity/preferences', { body, before })
      .pipe(
        finalize(() => {
          this.saving = false;
          if (this.unsaved.length && sent !== this.choices) this.save();
        }),
      )
      .subscribe({
        next: preferences => {
          if (sent !== this.choices) return; // something newer, or the user has signed out
          this.setUnsaved([]);
          this.take(preferences);
        },
        // What was refused would be refused again; what never arrived goes out at the next start.
        error: (error: unknown) =>
          errorStatusOf(error) === 400 && sent === this.choices && this.setUnsaved([]),
      });
  }

  private setUnsaved(fields: string[]) {
    this.unsaved = fields;
    if (fields.length) storage.write(unsavedKey, fields.join());
    else storage.remove(unsavedKey);
  }

  private apply() {
    if (typeof document === 'undefined') return;
    if (this.themeId() !== this.theme().id && knownThemes().length === 1) {
      return this.withOtherThemes(() => this.apply()); // until then the page keeps what it wore last
    }
    const look = this.toLook(this.isDark());
    applyLook(document.documentElement, look);
    const bar = document.querySelector('meta[name="theme-color"]');
    bar?.setAttribute('content', look.style[themeCssVariables.chrome]!);
    this.analytics.setTag(AnalyticsTag.Theme, look.data.theme);
    this.analytics.setTag(AnalyticsTag.Mode, look.data.mode);

    const followsSystem = this.mode() === 'system' && this.theme().group === 'color';
    const looks = followsSystem ? [this.toLook(false), this.toLook(true)] : [look];
    storage.write(
      looksKey,
      JSON.stringify(looks.map(({ data, style }) => ({ data, style: toCssText(style) }))),
    );
  }

  /** Fetches them and goes on, unless they are here already. */
  private withOtherThemes(goOn: () => void): void {
    if (knownThemes().length === 1) import('./themes').then(goOn, () => undefined);
  }

  private toLook(isDark: boolean): Look {
    const reader = { fontScale: this.fontScale(), reduceMotion: this.reduceMotion() };
    return toLook(this.theme(), isDark, reader);
  }
}
