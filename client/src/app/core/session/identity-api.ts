import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { from, type Observable, of, switchMap, tap } from 'rxjs';
import type { CodePurpose, RegistrationReceipt, SessionPayload, UserRecord } from '#contract/identity';
import { digitsOnly } from '#contract/rules/digits';
import { normalizeMobile } from '#contract/rules/mobile';
import type { ResponseEnvelope } from '../api/envelope';
import { environment } from '../environment';
import { takeFirstRefresh } from './first-refresh';
import { TOKEN_STORE } from './token-store';

const cookie = { headers: { 'X-Auth-Mode': 'cookie' }, withCredentials: true };

/** The requests of the sign-in session. */
@Injectable({ providedIn: 'root' })
export class IdentityApi {
  private readonly http = inject(HttpClient);
  private readonly withCookie = inject(TOKEN_STORE).mode === 'cookie';
  /** In browsers a cookie holds it. */
  private receipt?: string;

  login(phone: string, password: string) {
    return this.open<SessionPayload>('login', { phone: normalizeMobile(phone, false), password });
  }

  verifyOtp(phone: string, code: string) {
    return this.open<SessionPayload>('otp/verify', { ...codeEntry(phone, code), receipt: this.receipt });
  }

  register(firstName: string, lastName: string, phone: string, password: string) {
    return this.open<RegistrationReceipt | null>('register', {
      firstName: firstName.trim(),
      lastName: lastName.trim(),
      phone: normalizeMobile(phone, false),
      password,
    }).pipe(tap(({ data }) => (this.receipt = data?.receipt)));
  }

  /** Without a token the cookie speaks. */
  refresh(token: string | null) {
    if (token || !this.withCookie) return this.open<SessionPayload>('refresh', token ? { token } : {});
    return from(takeFirstRefresh()).pipe(
      switchMap(first => (first ? of(first) : this.open<SessionPayload>('refresh', {}))),
    );
  }

  sendOtp(phone: string, purpose: CodePurpose) {
    return this.post('otp/send', { phone: normalizeMobile(phone, false), purpose });
  }

  checkOtp(phone: string, code: string) {
    return this.post('otp/check', codeEntry(phone, code));
  }

  forgotPassword(phone: string, code: string, newPassword: string) {
    return this.post('forgot-password', { ...codeEntry(phone, code), newPassword });
  }

  setUsername(username: string) {
    return this.post<UserRecord>('username', { username });
  }

  loadCurrentUser() {
    return this.http.get<ResponseEnvelope<UserRecord>>(`${environment.apiUrl}/identity/me`);
  }

  logoutByCookie() {
    return this.post('logout', null, { withCredentials: true });
  }

  logoutByToken(refreshToken: string, accessToken: string | null) {
    const headers: Record<string, string> = accessToken ? { Authorization: `Bearer ${accessToken}` } : {};
    return this.post('logout', { refreshToken }, { headers });
  }

  /** For requests after which the server may set the cookie. */
  private open<T>(path: string, body: object): Observable<ResponseEnvelope<T>> {
    return this.post<T>(path, body, this.withCookie ? cookie : {});
  }

  private post<T>(
    path: string,
    body: object | null,
    options: { headers?: Record<string, string>; withCredentials?: boolean } = {},
  ): Observable<ResponseEnvelope<T>> {
    return this.http.post<ResponseEnvelope<T>>(`${environment.apiUrl}/identity/${path}`, body, options);
  }
}

const codeEntry = (phone: string, code: string) => ({
  phone: normalizeMobile(phone, false),
  code: digitsOnly(code),
});
