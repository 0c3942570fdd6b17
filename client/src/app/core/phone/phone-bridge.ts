import { Injectable } from '@angular/core';

export type Platform = 'android' | 'ios' | 'web';

/** The phone around the web view, and the plugins it offers by name. A `ScriptedPhone` takes its place in tests. */
@Injectable({ providedIn: 'root' })
export class PhoneBridge {
  readonly platform = detectPlatform();
  readonly isNative = this.platform !== 'web';
  private readonly plugins = new Map<string, object>();
  private readonly registered = new Map<string, RegisteredPlugin>();

  /** Nothing is loaded before the first call. A call that the phone can't answer fails; on the web all do. */
  plugin<Plugin extends object>(name: string): Plugin {
    const plugin = this.plugins.get(name) ?? forward(call => this.call(name, call));
    this.plugins.set(name, plugin);
    return plugin as Plugin;
  }

  private async call(name: string, [method, given]: Call): Promise<unknown> {
    if (!this.isNative) throw new Error(`${name} is there on the phone only`);
    const { registerPlugin } = await import('@capacitor/core');
    const plugin = this.registered.get(name) ?? registerPlugin<RegisteredPlugin>(name);
    this.registered.set(name, plugin);
    return plugin[method]!(...given);
  }
}

type RegisteredPlugin = Record<string, (...given: unknown[]) => unknown>;
export type Call = [method: string, given: unknown[]];

/** An object that answers to every method name. */
export function forward(answer: (call: Call) => unknown): object {
  return new Proxy(
    {},
    {
      get: (_, method) =>
        // Or a promise would take it for another promise.
        typeof method === 'symbol' || method === 'then'
          ? undefined
          : (...given: unknown[]) => answer([method, given]),
    },
  );
}

function detectPlatform(): Platform {
  const { androidBridge, webkit } = window as {
    androidBridge?: unknown;
    webkit?: { messageHandlers?: { bridge?: unknown } };
  };
  if (androidBridge) return 'android';
  return webkit?.messageHandlers?.bridge ? 'ios' : 'web';
}
