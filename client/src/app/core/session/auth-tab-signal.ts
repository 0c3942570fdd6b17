import { storage } from '../storage';

export type AuthMessage = 'signin' | 'logout';

const CHANNEL = 'ketavo-auth';
const KEY = 'ketavo_auth_signal';

/** Tells the other tabs of this browser that this one signed in or out. */
export class AuthTabSignal {
  private readonly channel = 'BroadcastChannel' in window ? new BroadcastChannel(CHANNEL) : null;
  private readonly ended = new AbortController();

  constructor(private readonly listener: (message: AuthMessage) => void) {
    const { signal } = this.ended;
    if (this.channel) {
      this.channel.addEventListener('message', ({ data }) => this.hear(data), { signal });
    } else {
      const hearStorage = ({ key, newValue }: StorageEvent) => {
        if (key === KEY && newValue) this.hear(newValue.split(':', 1)[0]);
      };
      addEventListener('storage', hearStorage, { signal });
    }
  }

  post(message: AuthMessage) {
    if (this.channel) return this.channel.postMessage(message);
    // Only a changed value is heard, so no two are equal.
    storage.write(KEY, `${message}:${Date.now()}:${Math.random().toString(36).slice(2)}`);
  }

  close() {
    this.ended.abort();
    this.channel?.close();
  }

  private hear(message: unknown) {
    if (message === 'signin' || message === 'logout') this.listener(message);
  }
}
