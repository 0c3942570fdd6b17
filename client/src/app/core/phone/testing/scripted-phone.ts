import { type Call, forward, type Platform, PhoneBridge } from '../phone-bridge';

type Plugin = Record<string, (...given: never[]) => unknown>;

/**
 * A phone for tests: `TestBed.configureTestingModule({ providers: [phone.provider] })`. It raises what a phone
 * raises, notes what it is asked, and stands for any plugin:
 * `new ScriptedPhone('android', { SecureToken: { get: async () => ({ token: 'abc' }) } })`
 */
export class ScriptedPhone {
  readonly isNative = true;
  readonly provider = { provide: PhoneBridge, useValue: this };
  /** What was asked of the phone, as `['App.exitApp']` or `['StatusBar.setStyle', { style: 'LIGHT' }]`. */
  readonly calls: [name: string, ...given: unknown[]][] = [];
  connected = true;
  launchUrl?: string;

  private readonly listeners = new Map<string, Set<(event: unknown) => void>>();
  private readonly known: Record<string, Plugin> = {
    App: { getLaunchUrl: async () => this.launchUrl && { url: this.launchUrl } },
    Network: { getStatus: async () => ({ connected: this.connected }) },
  };

  /** A plugin given as null is missing on this phone. */
  constructor(
    readonly platform: Platform = 'android',
    private readonly plugins: Record<string, Plugin | null> = {},
  ) {}

  plugin<T extends object>(name: string): T {
    return forward(call => this.answer(name, call)) as T;
  }

  /** Tells the listeners of a plugin's event. */
  raise(name: string, event?: unknown) {
    for (const listener of this.listeners.get(name) ?? []) listener(event);
  }

  pressBack(canGoBack = true) {
    this.raise('App.backButton', { canGoBack });
  }

  openLink(url: string) {
    this.raise('App.appUrlOpen', { url });
  }

  connect(connected: boolean) {
    this.connected = connected;
    this.raise('Network.networkStatusChange', { connected });
  }

  resume() {
    this.raise('App.resume');
    this.raise('App.appStateChange', { isActive: true });
  }

  pause() {
    this.raise('App.pause');
    this.raise('App.appStateChange', { isActive: false });
  }

  private async answer(name: string, [method, given]: Call): Promise<unknown> {
    if (this.plugins[name] === null) throw new Error(`"${name}" plugin is not implemented`);
    if (method === 'addListener') return this.listen(name, ...(given as [string, () => void]));
    this.calls.push([`${name}.${method}`, ...given]);
    return (this.plugins[name]?.[method] ?? this.known[name]?.[method])?.(...(given as never[]));
  }

  private listen(name: string, event: string, listener: (event: unknown) => void) {
    const key = `${name}.${event}`;
    const listeners = this.listeners.get(key) ?? new Set();
    this.listeners.set(key, listeners.add(listener));
    return { remove: async () => void listeners.delete(listener) };
  }
}
