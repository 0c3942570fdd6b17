/*
 * Builds the identity requests and hands them to one typed caller, returning observables for the
 * session code. Phone numbers and codes are normalized on the way, so callers can pass them as
 * typed. The token store's mode, read once at creation, decides whether requests that may set the
 * cookie carry the cookie options. The only state that changes between calls is the receipt, which
 * a registration leaves for the code verification after it.
 */
import { inject, Injectable } from '@angular/core';
import { from, type Observable, switchMap, tap, timeout } from 'rxjs';
import type { CodePurpose, IdentityEndpoints, SessionPayload } from '#contract/identity';
import { digitsOnly } from '#contract/rules/digits';
import { normalizeMobile } from '#contract/rules/mobile';
import { openEnvelope, serverApi } from '../api/server-api';
import { takeFirstRefresh } from './first-refresh';
import { TOKEN_STORE } from './token-store';

const cookie = { headers: { 'X-Auth-Mode': 'cookie' }, withCredentials: true };
const REFRESH_TIMEOUT_MS = 30_000; // all tabs wait for it

/** The requests of the sign-in session. */
@Injectable({ providedIn: 'root' })
export class IdentityApi {
  private readonly ask = serverApi<IdentityEndpoints>();
  private readonly withCookie = inject(TOKEN_STORE).mode === 'cookie';
  /** For requests after which the server may set the cookie. */
  private readonly options = this.withCookie ? cookie : {};
  /** In browsers a cookie holds it. */
  private receipt?: string;

  login(phone: string, password: string) {
    const body = { phone: normalizeMobile(phone, false), password };
    return this.ask('POST /identity/login', { ...this.options, body });
  }

  verifyOtp(phone: string, code: string) {
    // Undefined when no registration here has returned a receipt; JSON then leaves the field out
    // of the body.
    const body = { ...codeEntry(phone, code), receipt: this.receipt };
    return this.ask('POST /identity/otp/verify', { ...this.options, body });
  }

  register(firstName: string, lastName: string, phone: string, password: string) {
    const body = {
      firstName: firstName.trim(),
      lastName: lastName.trim(),
      phone: normalizeMobile(phone, false),
      password,
    };
    return this.ask('POST /identity/register', { ...this.options, body }).pipe(
      tap(answer => (this.receipt = answer?.receipt)),
    );
  }

  /** Without a token the cookie speaks. */
  refresh(token: string | null): Observable<SessionPayload> {
    const body = token ? { token } : {};
    const request = this.ask('POST /identity/refresh', {
      ...this.options,
      body,
      timeout: REFRESH_TIMEOUT_MS,
    });
    // Only a cookie refresh without a token may use the start page's answer. An early 401 counts
    // as an answer too, so the request is used only when there is none to rely on. The outer
    // timeout is needed because the request's own limit does not cover the wait for the early
    // answer. Its error is no HttpErrorResponse, so refreshOutcomeOf reads it as "network".
    if (token || !this.withCookie) return request;
    return from(takeFirstRefresh()).pipe(
      switchMap(first => (first ? openEnvelope<SessionPayload>(first) : request)),
      timeout(REFRESH_TIMEOUT_MS),
    );
  }

  sendOtp(phone: string, purpose: CodePurpose) {
    return this.ask('POST /identity/otp/send', { body: { phone: normalizeMobile(phone, false), purpose } });
  }

  checkOtp(phone: string, code: string) {
    return this.ask('POST /identity/otp/check', { body: codeEntry(phone, code) });
  }

  forgotPassword(phone: string, code: string, newPassword: string) {
    return this.ask('POST /identity/forgot-password', { body: { ...codeEntry(phone, code), newPassword } });
  }

  setUsername(username: string) {
    return this.ask('POST /identity/username', { body: { username } });
  }

  loadCurrentUser() {
    return this.ask('GET /identity/me');
  }

  logoutByCookie(forgetDevice: boolean) {
    // With false no body is sent at all, as spreading undefined adds nothing.
    const body = forgetDevice ? { forgetDevice } : undefined;
    return this.ask('POST /identity/logout', { withCredentials: true, ...(body && { body }) });
  }

  logoutByToken(refreshToken: string, accessToken: string | null) {
    // Without an access token the header is left out, and the refresh token in the body stands
    // alone.
    const headers = accessToken ? { headers: { Authorization: `Bearer ${accessToken}` } } : {};
    return this.ask('POST /identity/logout', { ...headers, body: { refreshToken } });
  }
}

const codeEntry = (phone: string, code: string) => ({
  phone: normalizeMobile(phone, false),
  code: digitsOnly(code),
});
