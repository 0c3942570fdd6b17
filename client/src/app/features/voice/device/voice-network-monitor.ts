/*
 * Holds the latest known state of the network in a signal, which assumes a working connection
 * until the first reading. Starting takes a reading and then follows changes, from the native
 * plugin on the phone or from the window's online and offline events in a browser. Stopping undoes
 * whichever listening was begun.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { browserNetwork, IS_NATIVE_VOICE, VOICE_NATIVE, type VoiceNetworkState } from './voice-plugin';

/** Follows the device's network during a call. */
@Injectable({ providedIn: 'root' })
export class VoiceNetworkMonitor {
  private readonly isNative = inject(IS_NATIVE_VOICE);
  private readonly native = inject(VOICE_NATIVE);
  private readonly _state = signal<VoiceNetworkState>({
    connected: true,
    transport: 'other',
    metered: false,
    validated: true,
    quality: 'unknown',
    downstreamKbps: 0,
    upstreamKbps: 0,
  });
  readonly state = this._state.asReadonly();
  readonly online = computed(() => this.state().connected);
  /** The server chooses the way of the sound. */
  readonly preferredScope = null;

  /** Ends the listening that goes on, once it has begun. */
  private listening?: Promise<() => unknown>;

  constructor() {
    inject(DestroyRef).onDestroy(() => void this.stop());
  }

  async start() {
    // Several starts share one promise, so listeners are added once.
    this.listening ??= this.listen();
    try {
      await this.listening;
    } catch (failure) {
      // Without this the failed promise would be kept, and later starts would fail with it.
      delete this.listening;
      throw failure;
    }
  }

  async stop() {
    // A start may still be under way: its promise is taken out first, then awaited, so that a
    // listener added late is removed as well. A failed start leaves nothing to end.
    const { listening } = this;
    delete this.listening;
    const end = await listening?.catch(() => undefined);
    await end?.();
  }

  async refresh() {
    this._state.set(await this.native.getNetworkState());
  }

  private async listen(): Promise<() => unknown> {
    if (this.isNative) {
      await this.refresh();
      const listener = await this.native.addListener('networkChanged', state => this._state.set(state));
      return () => listener.remove();
    }
    const look = () => {
      const { connected, validated, transport } = browserNetwork();
      // The other fields keep their values, as a browser's events say nothing about them.
      this._state.update(state => ({ ...state, connected, validated, transport }));
    };
    const events = ['online', 'offline'];
    look();
    for (const event of events) window.addEventListener(event, look);
    return () => {
      for (const event of events) window.removeEventListener(event, look);
    };
  }
}
