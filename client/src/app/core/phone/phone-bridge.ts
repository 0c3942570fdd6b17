import { Injectable } from '@angular/core';

export type Platform = 'android' | 'ios' | 'web';

interface PhoneWindow {
  androidBridge?: unknown;
  webkit?: { messageHandlers?: { bridge?: unknown } };
  /** Stands for a phone in browser tests. */
  CapacitorCustomPlatform?: { name: Platform } | null;
}

/** The phone around the web view, and the plugins it offers by name. Tests put a `ScriptedPhone` in its place. */
@Injectable({ providedIn: 'root' })
export class PhoneBridge {
  readonly platform = detectPlatform(window as PhoneWindow);
  readonly isNative = this.platform !== 'web';
  private readonly plugins = new Map<string, object>();

  /** Nothing is loaded before the first call; on the web every call fails. */
  plugin<Plugin extends object>(name: string): Plugin {
    const known = this.plugins.get(name) ?? this.open(name);
    this.plugins.set(name, known);
    return known as Plugin;
  }

  private open(name: string): object {
    let registered: Promise<{ calls: Record<string, (...given: unknown[]) => unknown> }> | undefined;
    const call = async (method: string, given: unknown[]) => {
      if (!this.isNative) throw new Error(`${name} is there on the phone only`);
      // Wrapped, as a plugin answers to every name, also to the `then` that a promise looks for.
      registered ??= import('@capacitor/core').then(core => ({ calls: core.registerPlugin(name) }));
      return (await registered).calls[method]!(...given);
    };
    return new Proxy(
      {},
      {
        get: (_, method) =>
          typeof method === 'symbol' || method === 'then'
            ? undefined
            : (...given: unknown[]) => call(method, given),
      },
    );
  }
}

function detectPlatform(phone: PhoneWindow): Platform {
  if (phone.CapacitorCustomPlatform) return phone.CapacitorCustomPlatform.name;
  if (phone.androidBridge) return 'android';
  return phone.webkit?.messageHandlers?.bridge ? 'ios' : 'web';
}
