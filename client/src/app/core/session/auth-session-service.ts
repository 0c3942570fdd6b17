import { HttpClient } from '@angular/common/http';
import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, firstValueFrom, type Observable, of, tap } from 'rxjs';
import type { CodePurpose, SessionPayload, UserRecord } from '#contract/identity';
import { digitsOnly } from '#contract/rules/digits';
import { normalizeMobile } from '#contract/rules/mobile';
import type { ResponseEnvelope } from '../api/envelope';
import { environment } from '../environment';
import { SignOutHooks } from './sign-out-hooks';
import { TOKEN_STORE } from './token-store';

export type AuthState = 'signedOut' | 'offline' | 'signedIn';
export type SessionEnd = 'expired' | 'suspended' | 'deleted';
export type RefreshOutcome = 'ok' | 'network' | 'unauthorized' | 'suspended' | 'deleted';

const STALE_MARGIN = 120_000; // a token about to expire might do so on its way
const LIFETIME = 1_200_000;

/** Who is signed in. The access token lives in memory only. */
@Injectable({ providedIn: 'root' })
export class AuthSessionService {
  private readonly http = inject(HttpClient);
  private readonly router = inject(Router);
  private readonly hooks = inject(SignOutHooks);
  private readonly store = inject(TOKEN_STORE);

  private readonly _state = signal<AuthState>('signedOut');
  private readonly _user = signal<UserRecord | null>(null);
  private readonly _profileLoaded = signal(false);
  private readonly _endedBecause = signal<SessionEnd | null>(null);

  readonly state = this._state.asReadonly();
  readonly user = this._user.asReadonly();
  /** Whether the full record has come from the server. */
  readonly profileLoaded = this._profileLoaded.asReadonly();
  /** Also true offline, with the user that this device remembers. */
  readonly isAuthenticated = computed(() => this.state() !== 'signedOut');
  /** Why the server ended the last session. */
  readonly endedBecause = this._endedBecause.asReadonly();

  private accessToken: string | null = null;
  private expiresAt = 0;
  private inFlight?: Promise<RefreshOutcome>;

  async initialize() {
    await this.refreshOutcome();
  }

  login(phone: string, password: string): Observable<ResponseEnvelope<SessionPayload>> {
    return this.post<SessionPayload>('login', { phone: normalizeMobile(phone, false), password }).pipe(
      tap(reply => this.startSession(reply)),
    );
  }

  sendOtp(phone: string, purpose: CodePurpose = 'Login'): Observable<ResponseEnvelope> {
    return this.post('otp/send', { phone: normalizeMobile(phone, false), purpose });
  }

  verifyOtp(phone: string, code: string): Observable<ResponseEnvelope<SessionPayload>> {
    return this.post<SessionPayload>('otp/verify', codeEntry(phone, code)).pipe(
      tap(reply => this.startSession(reply)),
    );
  }

  /** Starts no session: the code sent by SMS does. */
  register(
    firstName: string,
    lastName: string,
    phone: string,
    password: string,
  ): Observable<ResponseEnvelope> {
    return this.post('register', {
      firstName: firstName.trim(),
      lastName: lastName.trim(),
      phone: normalizeMobile(phone, false),
      password,
    });
  }

  checkOtp(phone: string, code: string): Observable<ResponseEnvelope> {
    return this.post('otp/check', codeEntry(phone, code));
  }

  forgotPassword(phone: string, code: string, newPassword: string): Observable<ResponseEnvelope> {
    return this.post('forgot-password', { ...codeEntry(phone, code), newPassword });
  }

  setUsername(username: string): Observable<ResponseEnvelope<UserRecord>> {
    return this.post<UserRecord>('username', { username }).pipe(
      tap(({ success, data }) => success && data && this.updateUserCache(data)),
    );
  }

  /** The full record of the user from the server, or null when the request fails. */
  loadCurrentUser(): Observable<ResponseEnvelope<UserRecord> | null> {
    return this.http.get<ResponseEnvelope<UserRecord>>(`${environment.apiUrl}/identity/me`).pipe(
      tap(({ success, data }) => success && data && this.updateUserCache(data)),
      catchError(() => of(null)),
    );
  }

  getAccessToken(): string | null {
    return this.accessToken;
  }

  /** False when there is no good token to be had now. Does nothing while nobody is signed in. */
  async ensureFreshToken(): Promise<boolean> {
    if (!this.isAuthenticated() || this.expiresAt - Date.now() > STALE_MARGIN) return true;
    return (await this.refreshOutcome()) === 'ok';
  }

  /** For live connections: a token that is good now, or an empty text. */
  async accessTokenFresh(): Promise<string> {
    await this.ensureFreshToken();
    return this.accessToken ?? '';
  }

  /** Renews the session. All who ask while it is being renewed share the answer. */
  refreshOutcome(): Promise<RefreshOutcome> {
    return (this.inFlight ??= this.refresh());
  }

  /** Ends the session and opens the sign-in page. */
  signOut(): Promise<boolean> {
    this.logout();
    return this.router.navigateByUrl('/auth/login', { replaceUrl: true });
  }

  /** Ends the session on this device, on the server and in other tabs. */
  logout() {
    this.hooks.run();
    this.post('logout').subscribe({ error: () => undefined });
    this.accessToken = null;
    this.expiresAt = 0;
    this._user.set(null);
    this._profileLoaded.set(false);
    this._state.set('signedOut');
  }

  /** For every reply that brings the user's record anew. */
  updateUserCache(user: UserRecord) {
    if (!this.isAuthenticated()) return;
    this._user.set(user);
    if (user.createdAt) this._profileLoaded.set(true);
  }

  private async refresh(): Promise<RefreshOutcome> {
    try {
      const reply = await firstValueFrom(this.post<SessionPayload>('refresh'));
      this.startSession(reply);
      return reply.success ? 'ok' : 'unauthorized';
    } catch {
      return 'unauthorized';
    } finally {
      delete this.inFlight;
    }
  }

  private startSession({ success, data }: ResponseEnvelope<SessionPayload>) {
    if (!success || !data) return;
    this.accessToken = data.accessToken;
    this.expiresAt = Date.now() + LIFETIME;
    this._user.set(data.user);
    this._profileLoaded.set(true);
    this._endedBecause.set(null);
    this._state.set('signedIn');
  }

  private post<T = unknown>(path: string, body: object = {}) {
    const cookies = this.store.mode === 'cookie';
    return this.http.post<ResponseEnvelope<T>>(`${environment.apiUrl}/identity/${path}`, body, {
      ...(cookies && { headers: { 'X-Auth-Mode': 'cookie' }, withCredentials: true }),
    });
  }
}

const codeEntry = (phone: string, code: string) => ({
  phone: normalizeMobile(phone, false),
  code: digitsOnly(code),
});
