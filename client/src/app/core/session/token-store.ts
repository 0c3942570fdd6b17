import { InjectionToken } from '@angular/core';

/** Where the long-lived refresh token lives. */
export interface TokenStore {
  /** In "body" mode the token travels in request bodies; in "cookie" mode no script ever sees it. */
  readonly mode: 'body' | 'cookie';
  get(): Promise<string | null>;
  set(token: string): Promise<void>;
  /** Gives the token and removes it. */
  take(): Promise<string | null>;
  clear(): Promise<void>;
}

/** For browsers: the server keeps the token in a cookie, and nothing is left to do here. */
const cookieTokenStore: TokenStore = {
  mode: 'cookie',
  get: async () => null,
  set: async () => undefined,
  take: async () => null,
  clear: async () => undefined,
};

export const TOKEN_STORE = new InjectionToken<TokenStore>('TOKEN_STORE', {
  providedIn: 'root',
  factory: () => cookieTokenStore,
});
