import { HttpClient } from '@angular/common/http';
import { computed, inject, Injectable, signal } from '@angular/core';
import { firstValueFrom, type Observable, tap } from 'rxjs';
import type { Session, User } from '#contract/identity';
import type { ResponseEnvelope } from '../api/envelope';
import { environment } from '../environment';

const MARGIN = 120_000; // a token about to expire might do so on its way

/** Who is signed in. The access token lives in memory only; a cookie that no script can read renews it. */
@Injectable({ providedIn: 'root' })
export class AuthSessionService {
  private readonly http = inject(HttpClient);
  private readonly _user = signal<User | null>(null);
  readonly user = this._user.asReadonly();
  readonly isAuthenticated = computed(() => this.user() !== null);

  private token = '';
  private expiresAt = 0;
  private renewal?: Promise<boolean>;

  async initialize() {
    await this.renew();
  }

  login(phone: string, password: string): Observable<ResponseEnvelope<Session>> {
    return this.post<Session>('login', { phone, password }).pipe(tap(reply => this.begin(reply)));
  }

  register(firstName: string, lastName: string, phone: string, password: string) {
    return this.post<null>('register', { firstName, lastName, phone, password });
  }

  async signOut() {
    this.post('logout').subscribe({ error: () => undefined });
    this.end();
  }

  /** A token that is good now, or an empty text. All who ask while it is being renewed share the answer. */
  async accessTokenFresh(): Promise<string> {
    if (Date.now() > this.expiresAt - MARGIN) await (this.renewal ??= this.renew());
    return this.token;
  }

  private async renew(): Promise<boolean> {
    try {
      this.begin(await firstValueFrom(this.post<Session>('refresh')));
      return true;
    } catch {
      return false;
    } finally {
      delete this.renewal;
    }
  }

  private post<T>(path: string, body: object = {}) {
    return this.http.post<ResponseEnvelope<T>>(`${environment.apiUrl}/identity/${path}`, body);
  }

  private begin({ data }: ResponseEnvelope<Session>) {
    if (!data) return;
    this.token = data.accessToken;
    this.expiresAt = Date.now() + data.expiresIn * 1000;
    this._user.set(data.user);
  }

  private end() {
    this.token = '';
    this.expiresAt = 0;
    this._user.set(null);
  }
}
