import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, concatMap, defer, firstValueFrom, type Observable, of, switchMap, tap } from 'rxjs';
import type { CodePurpose, SessionPayload, UserRecord } from '#contract/identity';
import { AnalyticsEvent } from '../tracking/analytics-event';
import { AnalyticsService } from '../tracking/analytics-service';
import { AnalyticsTag } from '../tracking/analytics-tag';
import { RunningEdits } from '../api/running-edits';
import { storage, tabStorage } from '../storage';
import { within } from '../within';
import { type AuthMessage, AuthTabSignal } from './auth-tab-signal';
import { withTabLock } from './tab-lock';
import { IdentityApi } from './identity-api';
import { CurrentSession } from './current-session';
import { KeptUser } from './kept-user';
import { legacyTokens } from './legacy-tokens';
import { UnconfirmedSignOut } from './unconfirmed-sign-out';
import { type RefreshOutcome, refreshOutcomeOf } from './refresh-outcome';
import { RELOAD_PAGE } from './reload-page';
import { SignOutHooks } from './sign-out-hooks';
import { legacyTokenKeys, perUserStorageKeys, starterSuggestionsKey, userStorageKeys } from './storage-keys';
import { TOKEN_STORE } from './token-store';

export type { RefreshOutcome };
export type AuthState = 'signedOut' | 'offline' | 'signedIn';
export type SessionEndReason = 'expired' | 'suspended' | 'deleted';

const STALE_MARGIN = 120_000; // a token about to expire might do so on its way
const LIFETIME = 1_200_000;
const START_TIMEOUT_MS = 6000;

/**
 * Who is signed in. The access token lives in memory only, and is renewed by a refresh token that the phone's
 * secure store or a cookie keeps. Losing the network never ends a session; only the server or the user does.
 */
@Injectable({ providedIn: 'root' })
export class AuthSessionService {
  private readonly api = inject(IdentityApi);
  private readonly store = inject(TOKEN_STORE);
  private readonly hooks = inject(SignOutHooks);
  /** What was asked for before its end is not applied after. */
  private readonly current = inject(CurrentSession);
  private readonly edits = inject(RunningEdits);
  private readonly analytics = inject(AnalyticsService);
  private readonly router = inject(Router);
  private readonly reloadPage = inject(RELOAD_PAGE);
  private readonly unconfirmedSignOut = new UnconfirmedSignOut();
  private readonly destroyed = new AbortController();

  private readonly kept = new KeptUser();
  private readonly _state = signal<AuthState>(this.kept.record() ? 'offline' : 'signedOut');
  private readonly _endedBecause = signal<SessionEndReason | null>(null);

  readonly state = this._state.asReadonly();
  readonly user = this.kept.record;
  /** Whether the full record has come from the server. */
  readonly profileLoaded = this.kept.isComplete;
  /** Also true offline, with the user that this device remembers. */
  readonly isAuthenticated = computed(() => this.state() !== 'signedOut');
  /** Why the server ended the last session. */
  readonly endedBecause = this._endedBecause.asReadonly();

  private accessToken: string | null = null;
  private expiresAt = 0;
  private inFlight: Promise<RefreshOutcome> | null = null;
  private awaitingSignupVerification = false;
  private tabs?: AuthTabSignal;
  private started = false;
  /** Counts how often the user's record was replaced. */
  private changes = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.destroyed.abort();
      this.tabs?.close();
    });
  }

  /** Finds out who is signed in, before the first screen is chosen. A later answer still counts. */
  async initialize() {
    this.tabs = new AuthTabSignal(message => void this.hear(message));
    const { signal } = this.destroyed;
    const comeBack = () => this.comeBack();
    addEventListener('online', comeBack, { signal });
    document.addEventListener('visibilitychange', () => document.hidden || comeBack(), { signal });

    await within(this.resume(), START_TIMEOUT_MS, undefined);
    this.started = true;
  }

  login(phone: string, password: string): Observable<SessionPayload> {
    return this.api.login(phone, password).pipe(
      concatMap(payload => this.startSession(payload)),
      tap(() => this.analytics.track(AnalyticsEvent.LoggedInPassword)),
    );
  }

  verifyOtp(phone: string, code: string): Observable<SessionPayload> {
    return this.api.verifyOtp(phone, code).pipe(
      concatMap(payload => this.startSession(payload)),
      tap(() => {
        this.analytics.track(
          this.awaitingSignupVerification ? AnalyticsEvent.SignUpVerified : AnalyticsEvent.LoggedInOtp,
        );
        this.awaitingSignupVerification = false;
      }),
    );
  }

  /** Starts no session: the code sent by text message does. */
  register(firstName: string, lastName: string, phone: string, password: string): Observable<unknown> {
    return this.api.register(firstName, lastName, phone, password).pipe(
      tap(() => {
        this.awaitingSignupVerification = true;
        this.analytics.track(AnalyticsEvent.SignUpSubmitted);
      }),
    );
  }

  sendOtp(phone: string, purpose: CodePurpose = 'Login'): Observable<void> {
    const tags = { [AnalyticsTag.Source]: purpose };
    return this.api
      .sendOtp(phone, purpose)
      .pipe(tap(() => this.analytics.track(AnalyticsEvent.OtpRequested, tags)));
  }

  checkOtp(phone: string, code: string): Observable<void> {
    return this.api.checkOtp(phone, code);
  }

  forgotPassword(phone: string, code: string, newPassword: string): Observable<void> {
    return this.api
      .forgotPassword(phone, code, newPassword)
      .pipe(tap(() => this.analytics.track(AnalyticsEvent.PasswordReset)));
  }

  setUsername(username: string): Observable<UserRecord> {
    return this.api.setUsername(username).pipe(tap(user => this.updateUserCache(user)));
  }

  /** The full record from the server, or null when the request fails. */
  loadCurrentUser(): Observable<UserRecord | null> {
    const question = defer(() => {
      const { changes } = this;
      return this.api.loadCurrentUser().pipe(
        switchMap(user => {
          if (changes !== this.changes) return this.loadCurrentUser(); // this answer may be older than the change
          this.updateUserCache(user);
          return of(user);
        }),
      );
    });
    return this.edits.askAfter(question).pipe(catchError(() => of(null)));
  }

  getAccessToken(): string | null {
    return this.accessToken;
  }

  /** Never while nobody is signed in. */
  needsRefresh(): boolean {
    return this.isAuthenticated() && (!this.accessToken || this.expiresAt - Date.now() <= STALE_MARGIN);
  }

  /** False when there is no good token to be had now. */
  async ensureFreshToken(): Promise<boolean> {
    return !this.needsRefresh() || (await this.refreshOutcome()) === 'ok';
  }

  /** For live connections: a token that is good now, or an empty text. */
  async accessTokenFresh(): Promise<string> {
    const { signal } = this.current;
    await this.ensureFreshToken();
    return (!signal.aborted && this.accessToken) || '';
  }

  /**
   * Renews the session. All who ask while it is being renewed share the answer. Nobody waits any longer once the
   * session is over: a late answer says nothing about the next one.
   */
  refreshOutcome(): Promise<RefreshOutcome> {
    if (this.inFlight) return this.inFlight;
    const { signal } = this.current; // as of now: the lock may be long in coming
    const refresh = new Promise<RefreshOutcome>(resolve => {
      signal.addEventListener('abort', () => resolve('network'), { once: true });
      const request = () => this.requestRefresh(signal).catch(refreshOutcomeOf);
      void withTabLock('ketavo-auth-refresh', request).then(resolve);
    }).finally(() => {
      if (this.inFlight === refresh) this.inFlight = null;
    });
    return (this.inFlight = refresh);
  }

  /** Ends the session and opens the sign-in page. */
  signOut(): Promise<boolean> {
    void this.logout();
    return this.openSignIn();
  }

  /**
   * Ends the session on this device, on the server and in the other tabs. Gives when the server has answered and
   * all that belonged to the user is dropped; hardly anybody needs to wait for it. `forgetDevice` leaves no trace.
   */
  async logout(forgetDevice = false): Promise<void> {
    const dropped = this.hooks.run();
    if (this.user()) this.analytics.track(AnalyticsEvent.SignedOut);
    this.analytics.clearIdentity();
    const ended = this.endOnServer(forgetDevice);
    this.teardown();
    this.tabs?.post('logout');
    await Promise.all([dropped, ended]);
  }

  /** For every edit and every reply that brings the user's record anew. One that comes after a sign-out is too late. */
  updateUserCache(user: UserRecord) {
    this.changes++;
    if (user.id === this.user()?.id) this.kept.keep(user);
  }

  private async startSession(payload: SessionPayload) {
    this.clearOtherUser(payload.user);
    this.supersede();
    const { signal } = this.current;
    this.unconfirmedSignOut.confirm();
    legacyTokens.remove();
    await this.apply(payload);
    if (!signal.aborted) this.tabs?.post('signin');
    return payload;
  }

  private async apply({ accessToken, expiresAt, refreshToken, user }: SessionPayload) {
    this.accessToken = accessToken;
    this.expiresAt = Date.parse(expiresAt ?? '') || Date.now() + LIFETIME;
    this.kept.keep(user);
    this._endedBecause.set(null);
    this._state.set('signedIn');
    if (this.store.mode === 'body' && refreshToken) {
      await this.store.set(refreshToken).catch(() => undefined);
    }
  }

  /** Whether somebody else was there, whose things are gone now. */
  private clearOtherUser({ id }: UserRecord): boolean {
    const held = this.user();
    if (!held || held.id === id) return false;
    void this.hooks.run();
    this.teardown();
    return true;
  }

  private async requestRefresh(signal: AbortSignal): Promise<RefreshOutcome> {
    if (signal.aborted) return 'unauthorized';
    if (this.unconfirmedSignOut.isWaiting()) {
      // Nobody knows any more whether it was to leave a trace of the device.
      return (await this.logoutByCookie(true)) ? 'unauthorized' : 'network';
    }

    const legacy = legacyTokens.readRefreshToken();
    const token = legacy ?? (await this.store.get());
    if (signal.aborted || (!token && this.store.mode === 'body')) return 'unauthorized';

    const outcome = await firstValueFrom(this.api.refresh(token)).then(async payload => {
      if (signal.aborted) return 'unauthorized';
      const isOther = this.clearOtherUser(payload.user); // all tabs share one cookie
      await this.apply(payload);
      if (isOther && this.started) this.reloadPage(); // the screens still show the other's things
      return 'ok';
    }, refreshOutcomeOf);
    if (legacy && outcome !== 'network') this.finishMigration(outcome === 'ok' ? 'success' : 'failed');
    return outcome;
  }

  /** Shows what a refresh told that nobody else was waiting for. */
  private settle(outcome: RefreshOutcome) {
    if (outcome === 'ok' || !this.isAuthenticated()) return;
    if (outcome === 'network') {
      if (!this.accessToken) this._state.set('offline');
      return;
    }
    this._endedBecause.set(outcome === 'unauthorized' ? 'expired' : outcome);
    this.analytics.track(AnalyticsEvent.SessionEnded, { [AnalyticsTag.Result]: outcome });
    void this.hooks.run();
    this.teardown();
  }

  private async resume() {
    if (!legacyTokens.readRefreshToken()) {
      if (legacyTokens.isMigrated()) legacyTokens.remove();
      else this.finishMigration('not_needed');
    }
    this.settle(await this.refreshOutcome());
  }

  private comeBack() {
    const hasReason = this.state() === 'offline' || this.unconfirmedSignOut.isWaiting();
    if (hasReason && !this.inFlight) void this.refreshOutcome().then(outcome => this.settle(outcome));
  }

  private async hear(message: AuthMessage) {
    if (message === 'logout') {
      if (!this.isAuthenticated()) return;
      void this.hooks.run();
      this.teardown();
      await this.openSignIn();
    } else if (!this.isAuthenticated()) {
      this.supersede(); // a refresh from before knows nothing of the new session
      this.unconfirmedSignOut.confirm();
      const outcome = await this.refreshOutcome();
      this.settle(outcome);
      if (outcome === 'ok' && this.router.url.startsWith('/auth')) {
        await this.router.navigateByUrl('/home', { replaceUrl: true });
      }
    }
  }

  private async endOnServer(forgetDevice: boolean) {
    if (this.store.mode === 'cookie') return void (await this.logoutByCookie(forgetDevice));
    const { accessToken } = this;
    const refreshToken = await this.store.take();
    if (refreshToken) {
      await firstValueFrom(this.api.logoutByToken(refreshToken, accessToken)).catch(() => undefined);
    }
  }

  /** Whether the server has confirmed it; if not, it stays owed. */
  private async logoutByCookie(forgetDevice: boolean): Promise<boolean> {
    const settle = this.unconfirmedSignOut.begin();
    const isOut = await firstValueFrom(this.api.logoutByCookie(forgetDevice)).then(
      () => true,
      () => false,
    );
    if (isOut) settle();
    return isOut;
  }

  private teardown() {
    this.supersede();
    this.accessToken = null;
    this.expiresAt = 0;
    this.awaitingSignupVerification = false;
    for (const key of [...userStorageKeys, ...perUserStorageKeys, ...legacyTokenKeys]) storage.remove(key);
    storage.removeAll(starterSuggestionsKey);
    tabStorage.clear();
    this.kept.forget();
    this._state.set('signedOut');
  }

  private supersede() {
    this.inFlight = null;
    this.current.replace();
  }

  private finishMigration(result: 'success' | 'failed' | 'not_needed') {
    legacyTokens.remove();
    legacyTokens.markMigrated();
    this.analytics.track(AnalyticsEvent.TokenMigration, { [AnalyticsTag.Result]: result });
  }

  private openSignIn(): Promise<boolean> {
    return this.router.navigateByUrl('/auth/login', { replaceUrl: true });
  }
}
