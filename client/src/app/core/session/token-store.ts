import { inject, InjectionToken } from '@angular/core';
import { PhoneBridge } from '../phone/phone-bridge';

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

export const TOKEN_STORE = new InjectionToken<TokenStore>('TOKEN_STORE', {
  providedIn: 'root',
  factory: () => {
    const phone = inject(PhoneBridge);
    return phone.isNative ? new SecureTokenStore(phone.plugin('SecureToken')) : cookieTokenStore;
  },
});

/** For browsers: the server keeps the token in a cookie, and nothing is left to do here. */
const cookieTokenStore: TokenStore = {
  mode: 'cookie',
  get: async () => null,
  set: async () => undefined,
  take: async () => null,
  clear: async () => undefined,
};

/** The app's own plugin, which keeps the token where the phone keeps its secrets. */
export interface SecureTokenPlugin {
  get(): Promise<{ token?: string }>;
  set(options: { token: string }): Promise<void>;
  take(): Promise<{ token?: string }>;
  clear(): Promise<void>;
}

export class SecureTokenStore implements TokenStore {
  readonly mode = 'body';
  /** One call after the other, or a sign-out could pass a token that is still being stored. */
  private last: Promise<unknown> = Promise.resolve();

  constructor(private readonly plugin: SecureTokenPlugin) {}

  get = () => this.inTurn(() => this.plugin.get().then(tokenOf, () => null));
  set = (token: string) => this.inTurn(() => this.plugin.set({ token }));
  take = () => this.inTurn(() => this.plugin.take().then(tokenOf, () => null));
  clear = () => this.inTurn(() => this.plugin.clear().catch(() => undefined));

  private inTurn<T>(call: () => Promise<T>): Promise<T> {
    const result = this.last.then(call);
    this.last = result.catch(() => undefined);
    return result;
  }
}

const tokenOf = ({ token }: { token?: string }) => token || null;
